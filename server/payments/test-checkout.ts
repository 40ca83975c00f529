/*
 * Renders the page on which an order is paid in test mode, with the good's name and the price
 * stored in the order. It only builds markup and changes no order.
 */
import { formatPrice } from "../../src/core/economy/store-items";
import { html } from "../../src/shared/markup";
import { type Order, returnPaths } from "./orders";

/** Stands in for the provider's checkout page. Pay posts back to the same URL. */
export function testCheckoutPage(order: Order): string {
  // The form names no action, so the browser keeps the order in the query string when it submits.
  // Cancel is a plain link, which leaves the order open.
  return String(html`<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="data:,">
<title>Test checkout</title>
<style>
  body { display: grid; min-height: 100dvh; margin: 0; place-items: center; color: #1c1731; background: #eef0f2; font: 16px/1.5 system-ui, sans-serif; }
  form { display: grid; width: min(20em, 76vw); gap: 12px; padding: 24px; border-radius: 12px; background: #fff; text-align: center; }
  h1, p { margin: 0; }
  button, a { padding: 12px; border: 0; border-radius: 8px; color: inherit; font: inherit; }
  button { color: #fff; background: #13864d; cursor: pointer; }
</style>
<form method="post">
  <p>Test checkout</p>
  <h1>${order.good.name}</h1>
  <p><b>${formatPrice(order.priceCents)}</b></p>
  <p>No money is taken</p>
  <button>Pay</button>
  <a href="${returnPaths(order).cancel}">Cancel</a>
</form>
</html>`);
}
