/*
 * Turns the query parameters left by a return from checkout into one dialog, then removes them
 * from the address. The outcome parameter picks the text, and only a success with a session id
 * asks the server what was paid. Failed lookups still end in a message, so the dialog and the
 * cleanup that follows it do not depend on the network.
 */
import type { CloudClient } from "../../cloud/client/cloud-client";
import { SKU } from "../../data/economy";
import type { Logger } from "../../shared/logger";
import { formatCount } from "../../shared/numbers";

export interface CheckoutResultDeps {
  cloudClient: Pick<CloudClient, "getCheckout">;
  dialog: { alert(notice: { title: string; message: string; confirmLabel: string }): Promise<unknown> };
  location: Pick<Location, "href">;
  history: Pick<History, "state" | "replaceState">;
  logger: Logger;
}

const CANCELLED = "Checkout canceled. No Bits were added.";
const BEING_CONFIRMED = "Payment received by Stripe. We are confirming it securely.";

/**
 * These texts need no amount from the server, so they take precedence over bitsAmount. Keys may be
 * undefined because the reply can lack a sku.
 */
const GOODS = new Map<string | undefined, string>([
  [SKU.REMOVE_ADS, "Ads were removed permanently and 5,000 Bits were added to your account."],
  [SKU.OMBRI_MEMORY_CARD, "A blank OmbriMemory card was added to your inventory."],
]);
const OUTCOMES = new Map<string | undefined, string>([
  ["refunded", "This payment was refunded and is under review."],
  ["disputed", "This payment is disputed and is under review."],
  ["expired", "This Checkout Session expired without granting Bits."],
]);

/** Shows the payment result when the player returns from checkout. */
export async function showCheckoutResult(deps: CheckoutResultDeps): Promise<void> {
  const { cloudClient, dialog, location, history, logger } = deps;
  const address = new URL(location.href);
  const outcome = address.searchParams.get("checkout") ?? "";
  // Other uses of the checkout parameter are left alone, with no dialog and no change to the
  // address.
  if (!outcome.startsWith("stripe_")) return;

  async function readMessage(): Promise<string> {
    const session = address.searchParams.get("session_id");
    if (outcome === "stripe_cancel") return CANCELLED;
    if (outcome !== "stripe_success" || !session) return BEING_CONFIRMED;
    try {
      const { status, sku, bitsAmount } = (await cloudClient.getCheckout(session)).checkout ?? {};
      if (status !== "paid") return OUTCOMES.get(status) ?? BEING_CONFIRMED;
      // A missing bitsAmount gives NaN here, but the check below then discards the text. With 1500
      // the message reads "1,500 Bits".
      const amount = formatCount(Number(bitsAmount));
      return GOODS.get(sku) ?? (bitsAmount ? `${amount} Bits were added to your account.` : BEING_CONFIRMED);
    } catch (error) {
      logger.warn("Checkout confirmation could not be loaded:", error);
      return BEING_CONFIRMED;
    }
  }

  await dialog.alert({ title: "Store purchase", message: await readMessage(), confirmLabel: "OK" });
  // This waits until the dialog is closed, so a reload before then shows the result again and a
  // later one does not. Other parameters stay: "?checkout=stripe_cancel&a=1" becomes "?a=1".
  for (const name of ["checkout", "session_id"]) address.searchParams.delete(name);
  history.replaceState(history.state, "", `${address.pathname}${address.search}${address.hash}`);
}
