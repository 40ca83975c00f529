/*
 * Runs the popup that spends care items on a pet's care mistakes, buying an item first if none is
 * owned. Clicks and the confirm key both end in `buyOrUseCareItem`, which writes its progress and
 * errors into the popup record that drawing and speech read. Opening and the step keys go through
 * `select`, which keeps the selected item, the menu hint and the scroll position in step. While
 * `loading` is set, hits and keys are ignored, so a second request cannot start from the same
 * record.
 */
import { recommendCareItem } from "../../core/economy/care-items";
import { bitsCostOf } from "../../core/economy/store-items";
import type { VPet } from "../../core/vpet";
import { SKU } from "../../data/economy";
import type { CareCleanerPopup } from "../../data/shop-popups";
import { isConfirmKey, STEP_KEYS } from "../../panels/overlays/panel";
import {
  CARE_ITEM_OPTIONS,
  careItemShopLayout,
  careItemStatusText,
  drawCareItemShop,
  hitCareItemShop,
} from "../../panels/shops/care-shop";
import { scrollShopList } from "../../panels/shops/shop-widgets";
import type { ScreenPoint } from "../../render/device-screen";
import type { DevicePopup } from "../../render/draw-device";
import { wrapIndex } from "../../shared/numbers";
import { closePopup, controlOf, isCloseKey, openPopup, type ShopContext, skuOfHit } from "./shop-context";

/** Buys and uses the items that clear care mistakes. */
export function createCareItemPopup(context: ShopContext) {
  const { renderer, economy, playSound } = context;
  // An SKU that is missing from the inventory counts as none owned.
  const ownedOf = (sku: string) => economy.economy().inventory[sku] ?? 0;

  function layoutOf({ scrollY }: CareCleanerPopup) {
    // The layout depends on `scrollY`, so compute it again after each scroll instead of keeping
    // it.
    const { width, height } = renderer.bufferCanvas;
    return careItemShopLayout({ width, height, scrollY });
  }

  /** Highlights the row, and scrolls just far enough to show all of it. */
  function select(shop: CareCleanerPopup, sku: string): void {
    shop.selectedSku = sku;
    renderer.hoverMenuHint = `CARE_CLEANER_BUY:${sku}`;
    const { list, options, maxScroll } = layoutOf(shop);
    // For an unknown SKU the list stands in for the row, which makes both distances below zero, so
    // nothing scrolls.
    const row = options.find((option) => option.sku === sku)?.row ?? list;
    // `above` is negative if the row starts over the top of the list, and `below` is positive if
    // it ends under the bottom. With a list at y 40 and 60 high, a 20 high row at y 90 gives 50
    // and 10, so the list scrolls by 10; a row at y 30 gives -10 and scrolls back by 10.
    const [above, below] = [row.y - list.y, row.y + row.h - list.y - list.h];
    scrollShopList(shop, above < 0 ? above : Math.max(0, below), maxScroll);
  }

  function moveCareCleanerSelection(shop: CareCleanerPopup, direction: number): void {
    // The index is -1 if nothing known is selected, so a step of 1 then lands on the first item.
    const index = CARE_ITEM_OPTIONS.findIndex(({ sku }) => sku === shop.selectedSku);
    const next = CARE_ITEM_OPTIONS[wrapIndex(index + direction, CARE_ITEM_OPTIONS.length)];
    if (next) select(shop, next.sku);
    // The old error was about the item that was selected before.
    shop.error = "";
    playSound("Cursor");
  }

  async function buyOrUseCareItem(
    { careCleanerPopup: shop, careMistakes }: VPet,
    sku: string,
  ): Promise<void> {
    // Without mistakes an item would have nothing to clear, so the popup closes before anything is
    // bought or used.
    if (careMistakes <= 0) return closePopup(context, shop, { silent: true });
    const needsBuy = ownedOf(sku) === 0;
    shop.selectedSku = sku;
    playSound("Decision");
    // The price matters only if the item must be bought. A balance equal to the price is enough,
    // and a refusal returns before `loading` is set.
    if (needsBuy && shop.bits < bitsCostOf(sku)) {
      shop.error = "NO_BITS";
      return;
    }
    Object.assign(shop, { loading: true, loadingSku: sku, loadingMode: needsBuy ? "BUY" : "USE", error: "" });
    // A successful purchase falls through to the use in the next branch, so one press buys the
    // item and applies it. A failed purchase skips the use.
    if (needsBuy && !(await context.buyEconomySku(sku))) shop.error = "PURCHASE_FAILED";
    else if (await context.useInventoryItem(sku)) closePopup(context, shop, { silent: true });
    else shop.error = "USE_FAILED";
    // This also runs after the popup has been closed above, so the record does not stay marked as
    // loading.
    Object.assign(shop, { loading: false, loadingSku: "", loadingMode: "" });
  }

  function hit(point: ScreenPoint, { careCleanerPopup: { loading, scrollY } }: VPet) {
    return loading ? null : controlOf(hitCareItemShop({ ...point, scrollY }));
  }

  const popup: DevicePopup = {
    isOpen: (pet) => pet.careCleanerPopup.open,
    draw: (surface, pet) => drawCareItemShop(surface, pet.careCleanerPopup),
    speak({ careCleanerPopup: shop }) {
      const { sku, label, effect } =
        CARE_ITEM_OPTIONS.find((item) => item.sku === shop.selectedSku) ?? CARE_ITEM_OPTIONS[0];
      const stock = ownedOf(sku) > 0 ? `${ownedOf(sku)} owned` : `${bitsCostOf(sku)} Bits`;
      return `Care items. ${label}, ${effect}, ${stock}. ${careItemStatusText(shop)}`;
    },
    hit,
    hover(point, pet) {
      const control = hit(point, pet);
      // Sets the selection without `select`, so the list does not scroll under the pointer.
      // Controls without an SKU, such as the close button, leave the selection alone.
      if (control && skuOfHit(control)) pet.careCleanerPopup.selectedSku = skuOfHit(control);
      return control;
    },
    act(control, pet) {
      // `hit` finds no control while loading, but one found earlier could still arrive here.
      if (pet.careCleanerPopup.loading) return null;
      if (control === "CARE_CLEANER_CLOSE") closePopup(context, pet.careCleanerPopup);
      else void buyOrUseCareItem(pet, skuOfHit(control));
      return null;
    },
    scroll: (pixels, { careCleanerPopup: shop }) => scrollShopList(shop, pixels, layoutOf(shop).maxScroll),
    key(key, pet) {
      const shop = pet.careCleanerPopup;
      const step = STEP_KEYS.get(key);
      if (shop.loading) return;
      if (isCloseKey(key)) closePopup(context, shop);
      else if (isConfirmKey(key)) void buyOrUseCareItem(pet, shop.selectedSku);
      else if (step) moveCareCleanerSelection(shop, step);
    },
  };

  return {
    popup,
    /** Opens the popup on the most suitable item. Returns false if the pet has no care mistakes. */
    offerCareItems(): boolean {
      const pet = context.pet();
      // In this case nothing has been touched yet: other popups stay as they are.
      if (!pet || pet.careMistakes <= 0) return false;
      pet.lowEnergyPopup.open = false;
      pet.bitsShopPopup.open = false;
      const { careMistakes, careCleanerCount: cleanerCount, careResetterCount: resetterCount } = pet;
      const suggested = recommendCareItem({ careMistakes, cleanerCount, resetterCount }) || SKU.CARE_CLEANER;
      // `select` must come after `openPopup`, which replaces the record and clears the menu hint
      // that `select` sets.
      select(openPopup(context, pet, "careCleanerPopup", null), suggested);
      return true;
    },
  };
}
