/*
 * Runs the popup that sells packs of Bits and follows a purchase in two stages. Choosing a pack
 * records the current balance and asks the context to buy it; later, `reportAddedBits` compares
 * the balance with the recorded one and shows a message once it is higher. Both stages share
 * `bitsBeforePurchase`, so a failed request or a new opening of the shop forgets the awaited Bits.
 * Opening also sets `availabilityLoading`, which blocks purchases for as long as it is set.
 */
import type { BitsShopPopup } from "../../data/shop-popups";
import { bitsShopFooter, bitsShopLayout, drawBitsShop, hitBitsShop } from "../../panels/shops/bits-shop";
import { scrollShopList } from "../../panels/shops/shop-widgets";
import type { DevicePopup } from "../../render/draw-device";
import { closePopup, controlOf, isCloseKey, openPopup, type ShopContext, skuOfHit } from "./shop-context";

const FEEDBACK_MS = 1400;

export interface BitsShopDeps {
  loadPaymentAvailability(): unknown;
  now(): number;
}

/** Sells Bits for money. They arrive later, once the checkout has been paid in another window. */
export function createBitsShop(context: ShopContext, { loadPaymentAvailability, now }: BitsShopDeps) {
  const { renderer, economy, playSound } = context;
  /** The balance when a pack was chosen, while its Bits are awaited. */
  let bitsBeforePurchase: number | null = null;

  function flash(shop: BitsShopPopup, feedback: string, error: boolean): void {
    // `feedbackUntil` is a point on the same clock as `now()`, not a duration: at time 0 it
    // becomes 1400.
    Object.assign(shop, { feedback, feedbackUntil: now() + FEEDBACK_MS, error });
  }

  async function buyBitsPackFromShop(shop: BitsShopPopup, sku: string): Promise<void> {
    // This check comes before the sound, so repeated presses stay silent, whereas a press with
    // payments disabled is heard but buys nothing.
    if (shop.loading || shop.availabilityLoading) return;
    playSound("Decision");
    if (!shop.paymentsEnabled) return;
    Object.assign(shop, { loading: true, feedback: "", error: false });
    // Read before the request starts, so that Bits arriving while it still runs count as a rise.
    bitsBeforePurchase = economy.economy().bits;
    const isBought = await context.buyEconomySku(sku);
    shop.loading = false;
    // The recorded balance is kept here, because success only means that the Bits can now be
    // awaited.
    if (isBought) return;
    bitsBeforePurchase = null;
    // The purchase may have left a more exact message.
    if (!shop.error) flash(shop, "ERROR", true);
  }

  const popup: DevicePopup = {
    isOpen: (pet) => pet.bitsShopPopup.open,
    draw: (surface, pet) => drawBitsShop(surface, pet.bitsShopPopup, now()),
    speak: ({ bitsShopPopup: shop }) => `Bits shop. ${shop.bits} Bits. ${bitsShopFooter(shop, now()).text}`,
    hit(point, { bitsShopPopup: { scrollY, loading } }) {
      const control = controlOf(hitBitsShop({ ...point, scrollY }));
      // While a request runs, closing is the only control that still responds.
      return loading && control !== "BITS_SHOP_CLOSE" ? null : control;
    },
    act(hit, { bitsShopPopup: shop }) {
      if (hit === "BITS_SHOP_CLOSE") closePopup(context, shop);
      else void buyBitsPackFromShop(shop, skuOfHit(hit));
      return null;
    },
    wheel: { scale: 0.25, min: 8, max: 32 },
    scroll: (pixels, pet) =>
      scrollShopList(pet.bitsShopPopup, pixels, bitsShopLayout(renderer.bufferCanvas).maxScroll),
    key(key, pet) {
      if (isCloseKey(key)) closePopup(context, pet.bitsShopPopup);
    },
  };

  return {
    popup,

    openBitsShop(): void {
      const pet = context.pet();
      if (!pet) return;
      pet.lowEnergyPopup.open = false;
      pet.careCleanerPopup.open = false;
      bitsBeforePurchase = null;
      // The flag goes on the fresh record that `openPopup` returns, and before the load starts, so
      // that it cannot overwrite what the load reports.
      openPopup(context, pet, "bitsShopPopup", null).availabilityLoading = true;
      loadPaymentAvailability();
    },

    /** Call whenever the economy changes. */
    reportAddedBits(): void {
      const shop = context.pet()?.bitsShopPopup;
      // Only a rise counts: with 10 recorded, an update that still says 10 is ignored and one that
      // says 510 is reported.
      if (!shop?.open || bitsBeforePurchase === null || economy.economy().bits <= bitsBeforePurchase) return;
      // Forgotten at once, so that the next rise is not announced as this purchase.
      bitsBeforePurchase = null;
      flash(shop, "ADDED", false);
    },
  };
}
