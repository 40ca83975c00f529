/*
 * Offers payments over HTTP through two routers built from the same dependencies: the API, and a
 * checkout page for a local provider. A checkout request opens an order and hands it to the
 * provider, which supplies the URL where the player pays. The outcome then arrives through the
 * webhook, or through a POST of the test page, which settles the order directly. The player learns
 * of it by loading the order again.
 */
import { Hono } from "hono";
import * as v from "valibot";
import { TEST_CHECKOUT_PAGE } from "../../src/shared/checkout-origin";
import { conflict } from "../errors";
import { localOnly } from "../local-only";
import { type Orders, returnPaths } from "../payments/orders";
import type { PaymentProvider } from "../payments/provider";
import { testCheckoutPage } from "../payments/test-checkout";
import { readBytes } from "../request-body";
import { type PlayerHandlers, readBody, validate } from "../requests";
import { Name } from "../schemas";
import { securityHeaders } from "../security-headers";

export interface PaymentDeps extends PlayerHandlers {
  orders: Orders;
  /**
   * Null while payments are off. The configuration and existing orders can still be read then.
   */
  paymentProvider: PaymentProvider | null;
}

/** The payment provider's reports are far smaller. */
const MAX_WEBHOOK_BYTES = 256 * 1024;

const Item = v.object({ sku: Name });
const RequestKey = v.optional(v.pipe(v.string(), v.maxLength(200)));

const disabledError = () => conflict("PAYMENTS_DISABLED", "Payments are not available on this server");

export function paymentRoutes({ orders, paymentProvider: provider, identify, query }: PaymentDeps): Hono {
  const routes = new Hono();
  // Hono runs middleware only for routes registered after it, so this has to precede the chain
  // below.
  if (provider?.isLocal) routes.use(localOnly);
  return routes
    .get("/payment-configuration", (c) =>
      c.json({ payments: { enabled: provider !== null, mode: provider?.mode ?? null } }),
    )
    .post("/checkout", async (c) => {
      const { accountId } = identify(c);
      if (!provider) throw disabledError();
      const { sku } = await readBody(c, Item);
      const key = validate(RequestKey, c.req.header("Idempotency-Key"));
      const order = orders.open({ accountId, sku, mode: provider.mode, key });
      return c.json({ checkout: { id: order.id, checkoutUrl: await provider.openCheckout(order) } });
    })
    .get(
      "/checkout/:id",
      query(({ accountId, path }) => {
        const { status, sku, good } = orders.load(path.param("id") ?? "", accountId);
        return { checkout: { status, sku, bitsAmount: good.bits ?? 0 } };
      }),
    )
    .post("/webhook", async (c) => {
      if (!provider?.receiveWebhook) throw disabledError();
      // The body stays raw bytes because a Stripe signature covers the exact payload, which
      // parsing and writing the JSON again could alter.
      const body = await readBytes(c, MAX_WEBHOOK_BYTES);
      await provider.receiveWebhook(body, c.req.header("Stripe-Signature") ?? "");
      return c.json({});
    });
}

/** The order's random id is the right to pay it, as on a real checkout page. */
export function testCheckoutRoutes({ orders, paymentProvider }: PaymentDeps): Hono {
  const routes = new Hono();
  // The empty router leaves the page's path to whatever is mounted after it.
  if (!paymentProvider?.isLocal) return routes;
  return routes.on(["GET", "POST"], TEST_CHECKOUT_PAGE, localOnly, securityHeaders, (c) => {
    const order = orders.load(c.req.query("order") ?? "");
    if (c.req.method !== "POST") return c.html(testCheckoutPage(order), 200, { "Cache-Control": "no-store" });
    orders.settleOrder(order);
    // A 303 makes the browser fetch the next page with GET, so reloading it does not repeat the
    // POST.
    return c.redirect(returnPaths(order).success, 303);
  });
}
