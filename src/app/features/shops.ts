import { createInventory } from "../../account/economy/inventory";
import { createBitsShop } from "../../account/shops/bits-shop";
import { createCareItemPopup } from "../../account/shops/care-items";
import { createLowEnergyPopup } from "../../account/shops/low-energy";
import type { ShopContext } from "../../account/shops/shop-context";
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { playedPet } from "../state";

/** The popups that sell energy, care items and Bits, and the use of items. */
export function shops(game: Game): Feature {
  const { cloudClient, state, renderer, services, purchases, playSound, logger } = game;
  const { economy } = game.account;
  const inventory = createInventory({
    cloudClient,
    state,
    economy,
    services,
    playSound,
    now: Date.now,
    logger,
  });
  const context: ShopContext = {
    pet: () => playedPet(state),
    renderer,
    economy,
    buyEconomySku: purchases.buyEconomySku,
    useInventoryItem: inventory.useInventoryItem,
    playSound,
  };
  const energy = createLowEnergyPopup(context);
  const care = createCareItemPopup(context);
  const bits = createBitsShop(context, {
    loadPaymentAvailability: purchases.loadPaymentAvailability,
    now: Date.now,
  });

  economy.onChange(bits.reportAddedBits);
  // A checkout is paid in another window, so look for its goods when the player comes back.
  const lookForGoods = () => !document.hidden && purchases.hasOpenedCheckout() && economy.loadEconomy();
  window.addEventListener("focus", lookForGoods);
  document.addEventListener("visibilitychange", lookForGoods);

  /** Popups are drawn on the pet's screen, so whatever covers it must close. */
  const onPetScreen = (open: () => void) => () => {
    if (!playedPet(state)) return;
    game.firstScreen.rosterSelection.close();
    game.showDevice();
    open();
  };

  return {
    popups: [energy.popup, care.popup, bits.popup],
    commands: {
      openBitsShop: onPetScreen(bits.openBitsShop),
      openLowEnergyPopup: onPetScreen(energy.openLowEnergyPopup),
      openCareShop: care.offerCareItems,
      reviveFromBackup: inventory.useReviveBackup,
    },
  };
}
