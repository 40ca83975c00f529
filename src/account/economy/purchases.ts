/*
 * Buys shop items and storage slots, and keeps track of whether payments with real money are
 * available. Guests have their purchase computed and stored locally, while accounts pay with bits
 * on the server or, for SKUs listed with a price in cents, in a checkout window. Successful
 * purchases are followed by a save, except for checkout, where only the window has been opened.
 * Failures are turned into shop or menu feedback and a result value. The payment state is shared:
 * loading it or a refused payment changes it, and the next checkout reads it.
 */
import type { CloudClient } from "../../cloud/client/cloud-client";
import { applyStoragePurchase, applyStoreSku, type SkuPurchaseResult } from "../../core/economy/store-items";
import { FAILURE_FEEDBACK_MS } from "../../core/presentation/screens";
import type { VPet } from "../../core/vpet";
import { type EconomyRecord, PRICE_CENTS } from "../../data/economy";
import { CodedError, errorCode, errorMessage, isRetryableFailure } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { CheckoutWindows } from "./checkout-window";
import type { EconomyState } from "./economy-state";

const POPUP_BLOCKED = "CHECKOUT_POPUP_BLOCKED";
const PAYMENTS_DISABLED = "PAYMENTS_DISABLED";
const POPUP_HINT_MS = 3000;
/** Stays until other feedback replaces it. */
const STORE_OFFLINE = { feedback: "STORE OFFLINE", feedbackUntil: 0, error: true };

/** Whether real-money payments are available. */
export interface PaymentState {
  /**
   * False until the first answer or failure. While it is false, a checkout is still attempted,
   * since being disabled isn't known yet.
   */
  loaded: boolean;
  enabled: boolean;
  mode: string | null;
}

export type StorageSlotPurchaseResult =
  { ok: true; economy: EconomyRecord } | { ok: false; reason: "NO_BITS" | "UNKNOWN_SKU" | "ERROR" };

export interface PurchaseDeps {
  cloudClient: Pick<
    CloudClient,
    "isAuthenticated" | "purchaseWithBits" | "checkout" | "buyStorageSlots" | "getPaymentConfiguration"
  >;
  state: { readonly pet: VPet | null };
  economy: Pick<EconomyState, "economy" | "setEconomyState" | "applyEconomy" | "storeGuestEconomy">;
  checkoutWindows: CheckoutWindows;
  saveGame(force: boolean): unknown;
  /** Redraws the shop. */
  refresh(): unknown;
  now(): number;
  logger: Logger;
}

/** Shop purchases. None of these reject; they return the outcome. */
export function createPurchases(deps: PurchaseDeps) {
  const { cloudClient, state, economy, checkoutWindows, now, logger } = deps;
  let payments: PaymentState = { loaded: false, enabled: false, mode: null };
  let hasOpenedCheckout = false;

  // Does nothing without a pet, as the popup's fields live on the pet.
  const updateShop = (fields: object) => void (state.pet && Object.assign(state.pet.bitsShopPopup, fields));

  function setPayments(next: PaymentState): void {
    payments = next;
    const { enabled: paymentsEnabled, mode: paymentMode } = next;
    // The offline message is merged in only when payments are off. When they are on, feedback
    // already showing is left alone.
    const offline = paymentsEnabled ? {} : STORE_OFFLINE;
    updateShop({ availabilityLoading: false, paymentsEnabled, paymentMode, ...offline });
  }

  async function payWithMoney(sku: string): Promise<void> {
    // Spares the player a blank window that closes at once.
    if (payments.loaded && !payments.enabled)
      throw new CodedError("Payments are turned off", { code: PAYMENTS_DISABLED });
    // Opened before the first await, because browsers tend to block windows that aren't opened
    // directly by a user's action. The address follows once the server has sent it.
    const checkoutWindow = checkoutWindows.openBlankCheckoutWindow();
    try {
      const { checkout } = await cloudClient.checkout(sku);
      if (!checkout?.checkoutUrl) throw new Error("Checkout URL unavailable");
      if (!checkoutWindows.navigateCheckoutWindow(checkoutWindow, checkout.checkoutUrl)) {
        throw new CodedError("Allow pop-ups to open Stripe Checkout", { code: POPUP_BLOCKED });
      }
    } catch (error) {
      // Removes the window that was opened in advance, then leaves the feedback to the caller.
      checkoutWindows.closeCheckoutWindow(checkoutWindow);
      throw error;
    }
  }

  /** Guest purchases are applied locally. */
  function buyAsGuest(result: SkuPurchaseResult): SkuPurchaseResult {
    // A refused purchase changes nothing, and its result still carries the reason for the caller.
    if (result.ok) {
      economy.setEconomyState(result.economy);
      economy.storeGuestEconomy();
    }
    return result;
  }

  /** The purchase may have gone through although its response was lost. A save brings the server's balance. */
  function checkOutcome(error: unknown): void {
    if (isRetryableFailure(error)) void deps.saveGame(true);
  }

  function reportFailure(error: unknown): void {
    if (errorCode(error) === PAYMENTS_DISABLED) {
      // Keeps the mode and marks the state as loaded, so the next attempt stops before a window is
      // opened.
      setPayments({ ...payments, loaded: true, enabled: false });
      state.pet?.showMenuFeedback(STORE_OFFLINE.feedback, FAILURE_FEEDBACK_MS);
      // Being switched off is an expected state: there is no warning to log and no purchase whose
      // outcome needs checking.
      return;
    }
    if (errorCode(error) === POPUP_BLOCKED) {
      // Shows the hint in the shop for three seconds; the general handling below still runs as
      // well.
      updateShop({ feedback: "ALLOW POPUPS", feedbackUntil: now() + POPUP_HINT_MS, error: true });
    }
    logger.warn("Economy purchase failed:", error);
    checkOutcome(error);
    const feedback = errorCode(error) === "ONLINE_REQUIRED" ? "ONLINE REQUIRED" : "SHOP_ERROR";
    state.pet?.showMenuFeedback(feedback, FAILURE_FEEDBACK_MS);
  }

  return {
    // A function rather than a value, so that callers see later changes of the flag.
    hasOpenedCheckout: () => hasOpenedCheckout,

    /** Returns true if the item was bought or checkout was opened. */
    async buyEconomySku(sku: string): Promise<boolean> {
      const isGuest = !cloudClient.isAuthenticated();
      try {
        if (!sku) return false;
        // Guests are handled before the price list is looked at, so they never reach checkout,
        // whatever the SKU.
        if (isGuest) {
          if (!buyAsGuest(applyStoreSku(economy.economy(), sku, now())).ok) return false;
        } else if (Object.hasOwn(PRICE_CENTS, sku)) {
          await payWithMoney(sku);
          hasOpenedCheckout = true;
          // Leaves before the save and the refresh, since opening the window hasn't changed the
          // economy.
          return true;
        } else economy.applyEconomy(await cloudClient.purchaseWithBits(sku));
        // The save isn't waited for, but the refresh is: the promise resolves after the shop has
        // been redrawn with the new balance.
        void deps.saveGame(true);
        await deps.refresh();
        return true;
      } catch (error) {
        reportFailure(error);
        return false;
      }
    },

    async purchaseStorageSlots(sku: string): Promise<StorageSlotPurchaseResult> {
      try {
        if (!cloudClient.isAuthenticated()) {
          const result = buyAsGuest(applyStoragePurchase(economy.economy(), sku, now()));
          // Passes on the reason from the local rules. On the account path, an empty SKU gets its
          // reason without a request.
          if (!result.ok) return { ok: false, reason: result.reason };
        } else if (sku) economy.applyEconomy(await cloudClient.buyStorageSlots(sku));
        else return { ok: false, reason: "UNKNOWN_SKU" };
        void deps.saveGame(true);
        return { ok: true, economy: economy.economy() };
      } catch (error) {
        logger.warn("Storage purchase failed:", error);
        checkOutcome(error);
        // The shortage of bits is recognised by the wording of the message, ignoring case, so a
        // message worded differently comes out as ERROR.
        const lacksBits = /not enough bits/i.test(errorMessage(error));
        return { ok: false, reason: lacksBits ? "NO_BITS" : "ERROR" };
      }
    },

    async loadPaymentAvailability(): Promise<PaymentState> {
      try {
        const { payments: known } = await cloudClient.getPaymentConfiguration();
        // Only a literal true enables payments; a missing configuration or another value counts as
        // disabled.
        setPayments({ loaded: true, enabled: known?.enabled === true, mode: known?.mode ?? null });
      } catch (error) {
        logger.warn("Payment availability could not be loaded:", error);
        setPayments({ loaded: true, enabled: false, mode: null });
      }
      // A closed shop needs no redraw, as its fields have already been updated.
      if (state.pet?.bitsShopPopup.open) await deps.refresh();
      return payments;
    },
  };
}
