import type { CloudClient } from "../../cloud/client/cloud-client";
import { applyStoragePurchase, applyStoreSku, type SkuPurchaseResult } from "../../core/economy/store-items";
import type { VPet } from "../../core/vpet";
import { type EconomyRecord, SKU } from "../../data/economy";
import { CodedError, errorCode, errorMessage } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { CheckoutWindows } from "./checkout-window";
import type { EconomyState } from "./economy-state";

/** Paid with money, on the pages of the payment vendor. */
const MONEY_SKUS: ReadonlySet<string> = new Set([
  SKU.BITS_PACK,
  SKU.BITS_PACK_PLUS,
  SKU.BITS_PACK_MAX,
  SKU.REMOVE_ADS,
  SKU.OMBRI_MEMORY_CARD,
]);
const POPUP_BLOCKED = "CHECKOUT_POPUP_BLOCKED";
const POPUP_HINT_MS = 3000;
/** Stays until the shop says something else. */
const STORE_OFFLINE = { feedback: "STORE OFFLINE", feedbackUntil: 0, error: true };

/** Whether anything can be paid with money. */
export interface PaymentState {
  loaded: boolean;
  enabled: boolean;
  mode: string | null;
}

export type StorageSlotPurchaseResult =
  { ok: true; economy: EconomyRecord } | { ok: false; reason: "NO_BITS" | "UNKNOWN_SKU" | "ERROR" };

export interface PurchaseDeps {
  client: Pick<
    CloudClient,
    "isAuthenticated" | "purchaseWithBits" | "checkout" | "buyStorageSlots" | "getPaymentConfiguration"
  >;
  play: { readonly pet: VPet | null };
  economy: Pick<EconomyState, "economy" | "setEconomyState" | "applyEconomy" | "storeGuestEconomy">;
  checkoutWindows: CheckoutWindows;
  saveGame(force: boolean): unknown;
  /** Brings up to date what the player sees. */
  refresh(): unknown;
  now(): number;
  logger: Logger;
}

/** What the player buys; none of these operations fails, they answer how it went. */
export function createPurchases(deps: PurchaseDeps) {
  const { client, play, economy, checkoutWindows, now, logger } = deps;
  let payments: PaymentState = { loaded: false, enabled: false, mode: null };

  const tellShop = (fields: object) => void (play.pet && Object.assign(play.pet.bitsShopPopup, fields));

  function setPayments(state: PaymentState): void {
    payments = state;
    const { enabled: paymentsEnabled, mode: paymentMode } = state;
    const offline = paymentsEnabled ? {} : STORE_OFFLINE;
    tellShop({ availabilityLoading: false, paymentsEnabled, paymentMode, ...offline });
  }

  async function payWithMoney(sku: string): Promise<void> {
    const checkoutWindow = checkoutWindows.openBlankCheckoutWindow();
    try {
      const { checkout } = await client.checkout(sku);
      if (!checkout?.checkoutUrl) throw new Error("Checkout URL unavailable");
      if (!checkoutWindows.navigateCheckoutWindow(checkoutWindow, checkout.checkoutUrl)) {
        throw new CodedError("Allow pop-ups to open Stripe Checkout", { code: POPUP_BLOCKED });
      }
    } catch (error) {
      checkoutWindows.closeCheckoutWindow(checkoutWindow);
      throw error;
    }
  }

  /** A page without an account sells from its own store. */
  function buyAsGuest(result: SkuPurchaseResult): SkuPurchaseResult {
    if (result.ok) {
      economy.setEconomyState(result.economy);
      economy.storeGuestEconomy();
    }
    return result;
  }

  function reportFailure(error: unknown): void {
    if (errorCode(error) === "PAYMENTS_DISABLED") {
      setPayments({ ...payments, loaded: true, enabled: false });
      return;
    }
    if (errorCode(error) === POPUP_BLOCKED) {
      tellShop({ feedback: "ALLOW POPUPS", feedbackUntil: now() + POPUP_HINT_MS, error: true });
    }
    logger.warn("Economy purchase failed:", error);
    play.pet?.showMenuFeedback("SHOP_ERROR");
  }

  return {
    payments: () => payments,

    /** True when it is bought, or when the player has been shown where to pay. */
    async buyEconomySku(sku: string): Promise<boolean> {
      const isGuest = !client.isAuthenticated();
      try {
        if (!sku) return false;
        if (isGuest) {
          if (!buyAsGuest(applyStoreSku(economy.economy(), sku, now())).ok) return false;
        } else if (MONEY_SKUS.has(sku)) {
          await payWithMoney(sku);
          return true;
        } else economy.applyEconomy(await client.purchaseWithBits(sku));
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
        if (!client.isAuthenticated()) {
          const result = buyAsGuest(applyStoragePurchase(economy.economy(), sku, now()));
          if (!result.ok) return { ok: false, reason: result.reason };
        } else if (sku) economy.applyEconomy(await client.buyStorageSlots(sku));
        else return { ok: false, reason: "UNKNOWN_SKU" };
        void deps.saveGame(true);
        return { ok: true, economy: economy.economy() };
      } catch (error) {
        logger.warn("Storage purchase failed:", error);
        const lacksBits = /not enough bits/i.test(errorMessage(error));
        return { ok: false, reason: lacksBits ? "NO_BITS" : "ERROR" };
      }
    },

    async loadPaymentAvailability(): Promise<PaymentState> {
      try {
        const { payments: known } = await client.getPaymentConfiguration();
        setPayments({ loaded: true, enabled: known?.enabled === true, mode: known?.mode ?? null });
      } catch (error) {
        logger.warn("Payment availability could not be loaded:", error);
        setPayments({ loaded: true, enabled: false, mode: null });
      }
      if (play.pet?.bitsShopPopup.open) await deps.refresh();
      return payments;
    },
  };
}
