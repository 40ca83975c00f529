/*
 * Opens Stripe checkout sessions for orders and turns Stripe's webhooks into changes to those
 * orders. The order's id goes out as client_reference_id and comes back in the session events,
 * while refunds and disputes are matched by the payment's id. The library is imported here for its
 * types only, and its code is loaded when a checkout or webhook first needs it.
 */
import type Stripe from "stripe";
import { CodedError, errorMessage } from "../../src/shared/errors";
import { lazy } from "../../src/shared/lazy";
import { type Order, type Orders, returnPaths } from "./orders";

/**
 * In lower case, as Stripe reports it, because the currency of a session is compared with this
 * exactly.
 */
const CURRENCY = "usd";

export interface StripeDeps {
  orders: Orders;
  siteUrl(): string;
  fetch: typeof fetch | undefined;
  log(text: string): void;
}

/** Takes payments through Stripe's hosted checkout. Only its signed webhooks settle an order. */
export function createStripeProvider(
  { key, webhookSecret }: { key: string; webhookSecret: string },
  { orders, siteUrl, fetch, log }: StripeDeps,
) {
  const loadClient = lazy(async () => {
    const { default: Client } = await import("stripe");
    return new Client(key, { httpClient: Client.createFetchHttpClient(fetch), telemetry: false });
  });

  function settle(session: Stripe.Checkout.Session): void {
    const order = orders.find(session.client_reference_id ?? "");
    // A completed session may still be unpaid if the payment method takes time. The later
    // async_payment_succeeded event then settles the order.
    if (!order || session.payment_status !== "paid") return;
    // Compares with the price stored in the order, not the current one, so a price change does not
    // affect a checkout that is already open.
    const matches =
      session.amount_total === order.priceCents &&
      session.currency === CURRENCY &&
      session.livemode === (order.mode === "live");
    if (matches) orders.settleOrder(order, paymentIdOf(session));
    else log(`Checkout ${session.id} does not match order ${order.id}, so nothing was granted`);
  }

  function handle({ type, data }: Stripe.Event): void {
    switch (type) {
      case "checkout.session.completed":
      case "checkout.session.async_payment_succeeded":
        settle(data.object);
        break;
      case "checkout.session.expired":
      case "checkout.session.async_payment_failed":
        orders.expire(data.object.client_reference_id ?? "");
        break;
      case "charge.refunded":
      case "charge.dispute.created": {
        const paymentId = paymentIdOf(data.object);
        // A charge without a payment intent cannot be tied to an order, so it is skipped.
        if (paymentId) orders.reverse(paymentId, type === "charge.refunded" ? "refunded" : "disputed");
      }
    }
  }

  return {
    mode: /^[a-z]+_test_/.test(key) ? ("test" as const) : ("live" as const),
    isLocal: false,

    async openCheckout(order: Order): Promise<string> {
      const { success, cancel } = returnPaths(order);
      const price = {
        currency: CURRENCY,
        unit_amount: order.priceCents,
        product_data: { name: order.good.name },
      };
      try {
        // The order's id is also the idempotency key, so a repeated request gets the same session
        // from Stripe and not a second one to pay.
        const { url } = await (await loadClient()).checkout.sessions.create(
          {
            mode: "payment",
            client_reference_id: order.id,
            line_items: [{ quantity: 1, price_data: price }],
            success_url: siteUrl() + success,
            cancel_url: siteUrl() + cancel,
          },
          { idempotencyKey: order.id },
        );
        if (!url) throw new Error("The session has no URL");
        return url;
      } catch (error) {
        // The key is cut out of the message before it is logged. The player gets only a general
        // error.
        log(`The checkout of order ${order.id} failed: ${errorMessage(error).replaceAll(key, "<key>")}`);
        throw new CodedError("The checkout could not be opened", { status: 502, code: "CHECKOUT_FAILED" });
      }
    },

    async receiveWebhook(body: Uint8Array, signature: string): Promise<void> {
      const { webhooks } = await loadClient();
      // The signature covers the exact bytes of the body, so they are checked as received. Parsing
      // and serializing the JSON first could change them.
      const event = await webhooks
        .constructEventAsync(Buffer.from(body), signature, webhookSecret)
        .catch(() => {
          throw new CodedError("The signature is not valid", { status: 400, code: "INVALID_SIGNATURE" });
        });
      handle(event);
    },
  };
}

/**
 * Stripe gives the payment as an id or, when expanded, as an object. Returns null if there is
 * none.
 */
function paymentIdOf({ payment_intent: payment }: { payment_intent: string | { id: string } | null }) {
  return typeof payment === "string" ? payment : (payment?.id ?? null);
}
