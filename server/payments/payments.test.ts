/*
 * Runs the store against a test server, from opening a checkout to the Bits or cards that the
 * account ends up with. For Stripe, a stubbed fetch records what the server sends, and the tests
 * then deliver webhooks that they sign themselves. The test mode is paid through the local page
 * instead. Each test starts its own server, and a shared hook closes it.
 */
import Stripe from "stripe";
import { afterEach, describe, expect, it } from "vitest";
import { readSettings } from "../settings";
import { rejectionOf, testServer } from "../testing";

const SECRET = "whsec_for_tests";
const STRIPE = {
  ZELVO_PAYMENTS: "stripe",
  ZELVO_STRIPE_KEY: "sk_test_for_tests",
  ZELVO_STRIPE_WEBHOOK_SECRET: SECRET,
  ZELVO_URL: "https://pets.example",
};

/**
 * Every test must assign this, even one that sends no request, because the hook closes it
 * afterwards.
 */
let server: ReturnType<typeof testServer>;
afterEach(() => server.close());

/**
 * Opens a checkout as a new player and returns what a test needs to report its payment and read
 * the result.
 */
async function stripeOrder(sku = "bits_pack_plus") {
  const sent: { form: URLSearchParams; key: string | null }[] = [];
  server = testServer({
    env: STRIPE,
    // Answers in place of Stripe. A URL is enough, as the provider reads nothing else from the
    // session.
    async fetch(_, init) {
      sent.push({
        form: new URLSearchParams(String(init?.body)),
        key: new Headers(init?.headers).get("Idempotency-Key"),
      });
      return Response.json({ url: "https://checkout.stripe.com/c/1" });
    },
  });
  const client = await server.player("mira");
  const { checkout } = await client.checkout(sku, "checkout:1");
  // The order's id is read from the form sent to Stripe, where it travels as client_reference_id.
  const id = sent[0]?.form.get("client_reference_id") ?? "";

  // Sends one signed webhook and returns the HTTP status. By default it describes a full payment
  // of 199 cents in test mode; the changes are spread last, so they override any of these fields.
  async function deliver(type: string, changes: object = {}, secret = SECRET): Promise<number> {
    // The same object stands for sessions and for charges. A refund or dispute finds the order
    // through payment_intent, which is the same in every event.
    const session = { client_reference_id: id, payment_intent: "pi_1", payment_status: "paid" };
    const object = { ...session, amount_total: 199, currency: "usd", livemode: false, ...changes };
    const body = JSON.stringify({ type, data: { object } });
    const headers = {
      "Stripe-Signature": Stripe.webhooks.generateTestHeaderString({ payload: body, secret }),
    };
    return (await server.request("/api/store/webhook", { method: "POST", body, headers })).status;
  }
  const outcome = async () => [
    (await client.getCheckout(id)).checkout?.status,
    Object((await client.getEconomy()).economy).bits,
  ];
  return { client, checkout, id, sent, deliver, outcome };
}

const [PAID, EXPIRED] = ["checkout.session.completed", "checkout.session.expired"];

describe("the hosted checkout", () => {
  it("adds one memory card, which the pet's state then shows", async () => {
    const { client, deliver } = await stripeOrder("ombrimemory_card");
    await deliver(PAID);
    // The repeated event must not add a second card, which would raise the capacity above 2.
    await deliver(PAID);
    expect((await server.give(client)).state).toMatchObject({ ombriMemoryInventory: { capacity: 2 } });
  });

  it("opens one order per key, at the server's price, readable only by its account", async () => {
    const { client, checkout, id, sent } = await stripeOrder();
    expect(checkout?.checkoutUrl).toBe("https://checkout.stripe.com/c/1");
    expect(Object.fromEntries(sent[0]?.form ?? [])).toMatchObject({
      "line_items[0][price_data][unit_amount]": "199",
      success_url: `https://pets.example/?checkout=stripe_success&session_id=${id}`,
    });
    // The same key leads to the same order, so Stripe is asked again with that order's id as its
    // idempotency key. Another SKU under this key is a conflict.
    await client.checkout("bits_pack_plus", "checkout:1");
    expect(sent.map(({ key }) => key)).toEqual([id, id]);
    expect(await rejectionOf(client.checkout("bits_pack", "checkout:1"))).toMatchObject({
      code: "IDEMPOTENCY_CONFLICT",
    });
    expect(await rejectionOf(client.checkout("revive_backup"))).toMatchObject({ code: "UNKNOWN_SKU" });
    expect(await rejectionOf((await server.player("theo")).getCheckout(id))).toMatchObject({ status: 404 });
    // With Stripe as the provider the local test page must not exist, or its Pay button would
    // settle an order without money.
    const testPage = await server.request(`/custom-roster-test-checkout.html?order=${id}`, {
      method: "POST",
    });
    expect(testPage.status).toBe(404);
  });

  // Webhooks can be repeated or arrive out of order. The 1,500 Bits are granted once per order and
  // stay after a reversal. In the last case the dispute comes before the payment it concerns, yet
  // the order still ends as disputed.
  it.each([
    [[PAID, PAID, "checkout.session.async_payment_succeeded"], "paid", 1500],
    [[PAID, EXPIRED], "paid", 1500],
    [[EXPIRED, PAID], "paid", 1500],
    [[EXPIRED], "expired", 0],
    [[PAID, "charge.refunded", PAID], "refunded", 1500],
    [["charge.dispute.created", PAID, PAID], "disputed", 1500],
  ])("after %j an order is %s with %i Bits granted", async (events, status, bits) => {
    const { deliver, outcome } = await stripeOrder();
    // Each event is answered with 200, even if it changes nothing.
    for (const type of events) expect(await deliver(type)).toBe(200);
    expect(await outcome()).toEqual([status, bits]);
  });

  it("grants nothing for a bad signature or a payment that does not match", async () => {
    const { deliver, outcome } = await stripeOrder();
    expect(await deliver(PAID, {}, "whsec_guessed")).toBe(400);
    // Each entry breaks one condition and leaves the others intact, so every check is tested by
    // itself. For example, 99 cents is compared with the order's 199.
    const mismatches = [
      { payment_status: "unpaid" },
      { amount_total: 99 },
      { currency: "jpy" },
      { livemode: true },
    ];
    for (const changes of mismatches) await deliver(PAID, changes);
    expect(await outcome()).toEqual(["open", 0]);
  });
});

it("sells the removal of adverts once in test mode, and only to local requests", async () => {
  server = testServer({ env: { ZELVO_PAYMENTS: "test" } });
  const client = await server.player("mira");
  const page = (await client.checkout("remove_ads")).checkout?.checkoutUrl ?? "";
  const pay = async (url: string, headers = {}) =>
    (await server.request(url, { method: "POST", headers })).status;
  // A foreign host name and a forwarded address each mark a request as not local, and both are
  // refused before anything is granted.
  expect(await pay(`http://rebound.example${page}`)).toBe(404);
  expect(await pay(page, { "X-Forwarded-For": "203.0.113.9" })).toBe(404);
  expect(await client.getEconomy()).toMatchObject({ economy: { bits: 0, adFree: false } });

  // The second payment redirects like the first but grants nothing, so the balance is 5,000 Bits
  // and not 10,000.
  expect([await pay(page), await pay(page)]).toEqual([303, 303]);
  expect(await client.getEconomy()).toMatchObject({ economy: { bits: 5000, adFree: true } });
  expect(await rejectionOf(client.checkout("remove_ads"))).toMatchObject({ code: "ALREADY_OWNED" });
});

it("refuses settings that are half given or would give goods to strangers", () => {
  // Needed only so that the hook has a server to close.
  server = testServer();
  const cases = [
    [{ ZELVO_PAYMENTS: "test", ZELVO_HOST: "0.0.0.0" }, "gives goods away"],
    [{ ZELVO_ADS: "test", ZELVO_URL: "https://pets.example" }, "gives goods away"],
    [{ ...STRIPE, ZELVO_STRIPE_WEBHOOK_SECRET: "" }, "must be set together"],
    [{ ZELVO_SMTP: "smtp://mail.example" }, "must be set together"],
    [{ ZELVO_ADS: "no-such-file.json" }, "valid JSON file"],
  ] as const;
  for (const [env, message] of cases) expect(() => readSettings(env)).toThrow(message);
});
