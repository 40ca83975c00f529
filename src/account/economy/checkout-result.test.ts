/*
 * Runs the checkout return flow once per table row: a query string and a server reply go in, and
 * the alert text and the address left in the history come out. The row's reply answers every
 * request, so a 500 response exercises the path where the lookup fails.
 */
import { expect, it } from "vitest";
import { fakeServer, testClient } from "../../cloud/testing";
import { showCheckoutResult } from "./checkout-result";

/** Simulates returning from checkout with this query. Returns the message shown and the resulting URL. */
async function comeBack(query: string, response: object = {}) {
  const told: string[] = [];
  let address = `/play${query}#top`;
  const { fetch } = fakeServer(() => response);
  await showCheckoutResult({
    cloudClient: testClient({ fetch }),
    dialog: { alert: async ({ message }) => told.push(message) },
    location: { href: `http://localhost${address}` },
    history: {
      state: null,
      replaceState(_data, _title, url) {
        address = String(url);
      },
    },
    logger: { warn: () => {}, error: () => {} },
  });
  // Joining all messages also catches a repeated alert, which would put a comma between the two
  // texts. An empty string means that no dialog was shown.
  return [told.join(), address];
}

/**
 * Without bitsAmount the reply is paid but names no amount, so for a Bits pack the neutral
 * confirmation text is expected instead of a number.
 */
const paid = (sku: string, bitsAmount?: number) => ({ checkout: { status: "paid", sku, bitsAmount } });
const UNKNOWN = "Payment received by Stripe. We are confirming it securely.";

it.each([
  ["?checkout=other&session_id=s", {}, "", "/play?checkout=other&session_id=s#top"],
  ["?checkout=stripe_cancel&a=1", {}, "Checkout canceled. No Bits were added.", "/play?a=1#top"],
  ["?checkout=stripe_success", {}, UNKNOWN, "/play#top"],
  [
    "?checkout=stripe_success&session_id=s",
    paid("bits_pack", 1500),
    "1,500 Bits were added to your account.",
    "/play#top",
  ],
  ["?checkout=stripe_success&session_id=s", paid("bits_pack"), UNKNOWN, "/play#top"],
  [
    "?checkout=stripe_success&session_id=s",
    paid("remove_ads"),
    "Ads were removed permanently and 5,000 Bits were added to your account.",
    "/play#top",
  ],
  [
    "?checkout=stripe_success&session_id=s",
    { checkout: { status: "expired" } },
    "This Checkout Session expired without granting Bits.",
    "/play#top",
  ],
  ["?checkout=stripe_success&session_id=s", Response.json({}, { status: 500 }), UNKNOWN, "/play#top"],
])("%s with %j", async (query, response, message, address) => {
  expect(await comeBack(query, response)).toEqual([message, address]);
});
