/*
 * Runs the popup that refills energy, either by buying some for Bits or by using a battery. Both
 * ways first check that no request is running and that the energy is below its maximum, then share
 * `refill`, which marks the popup as loading, awaits the request and decides whether to close. The
 * checks use the balances copied into the popup, while the result is judged by the economy itself.
 */
import { bitsCostOf } from "../../core/economy/store-items";
import { SKU } from "../../data/economy";
import type { LowEnergyPopup } from "../../data/shop-popups";
import { isConfirmKey } from "../../panels/overlays/panel";
import { drawEnergyRefill, hitEnergyRefill } from "../../panels/shops/energy-refill";
import type { DevicePopup } from "../../render/draw-device";
import { closePopup, controlOf, isCloseKey, openPopup, type ShopContext, skuOfHit } from "./shop-context";

/** Sells energy for Bits, and uses batteries. */
export function createLowEnergyPopup(context: ShopContext) {
  const { economy, playSound } = context;

  /** Closes the popup if the request raised the energy. */
  async function refill(popup: LowEnergyPopup, sku: string, request: (sku: string) => Promise<boolean>) {
    // Taken just before the request, as the value that the energy must exceed for the popup to
    // close.
    const before = economy.economy().energy;
    Object.assign(popup, { loading: true, loadingSku: sku, error: "" });
    playSound("Decision");
    const isDone = await request(sku);
    Object.assign(popup, { loading: false, loadingSku: "" });
    if (!isDone) popup.error = "ERROR";
    else if (economy.economy().energy > before) closePopup(context, popup, { silent: true });
  }

  async function buyEnergyRefill(popup: LowEnergyPopup, sku: string): Promise<void> {
    // `refill` sets `loading` before its first await, so a second press in the same moment already
    // stops here.
    if (popup.loading) return;
    // At full energy nothing is bought and an old error disappears.
    if (popup.energy >= popup.maxEnergy) popup.error = "";
    else if (popup.bits >= bitsCostOf(sku)) await refill(popup, sku, context.buyEconomySku);
    else {
      popup.error = "NO_BITS";
      playSound("Decision");
    }
  }

  async function useBatteryFromPopup(popup: LowEnergyPopup): Promise<void> {
    if (!popup.loading && popup.energy < popup.maxEnergy)
      await refill(popup, SKU.BATTERY, context.useInventoryItem);
  }

  const popup: DevicePopup = {
    isOpen: (pet) => pet.lowEnergyPopup.open,
    draw: (renderer, pet) => drawEnergyRefill(renderer, pet.lowEnergyPopup),
    speak({ lowEnergyPopup: { energy, maxEnergy, bits, error } }) {
      // Each text starts with a space because it is appended straight after the offer. A new error
      // value needs an entry here.
      const problem = { "": "", NO_BITS: " Not enough Bits.", ERROR: " That failed." }[error];
      const offer = `Enter buys one for ${bitsCostOf(SKU.ENERGY_ONE)} Bits.`;
      return `Energy refill. Energy ${energy} of ${maxEnergy}, ${bits} Bits. ${offer}${problem}`;
    },
    hit: (point, pet) =>
      controlOf(hitEnergyRefill({ ...point, batteryCount: pet.lowEnergyPopup.batteryCount })),
    act(hit, { lowEnergyPopup }) {
      if (hit === "LOW_ENERGY_CLOSE") closePopup(context, lowEnergyPopup);
      else if (hit === "LOW_ENERGY_USE_BATTERY") void useBatteryFromPopup(lowEnergyPopup);
      else void buyEnergyRefill(lowEnergyPopup, skuOfHit(hit));
      return null;
    },
    key(key, { lowEnergyPopup }) {
      // The confirm key buys this one SKU whatever the pointer is over, in line with the offer
      // that `speak` reads out.
      if (isConfirmKey(key)) void buyEnergyRefill(lowEnergyPopup, SKU.ENERGY_ONE);
      else if (isCloseKey(key)) closePopup(context, lowEnergyPopup);
    },
  };

  return {
    popup,
    openLowEnergyPopup(): void {
      const pet = context.pet();
      if (!pet) return;
      pet.careCleanerPopup.open = false;
      pet.bitsShopPopup.open = false;
      // Highlights the control that the confirm key stands for.
      openPopup(context, pet, "lowEnergyPopup", `LOW_ENERGY_BUY:${SKU.ENERGY_ONE}`);
    },
  };
}
