/*
 * Tests the three shop popups together with the real economy state and inventory, over a fake
 * server, storage in memory and a clock that stands at zero. `setUp` connects the parts around one
 * pet, and the tests then press keys or controls and look at the popup records on that pet. The
 * popups start their requests without returning a promise, so a test that needs the outcome waits
 * with `pause(0)` first.
 */
import { expect, test } from "vitest";
import { fakeServer, memoryStorage, testClient, tokenFor } from "../../cloud/testing";
import { testPet } from "../../core/testing";
import { testRenderer } from "../../render/testing";
import { pause } from "../../shared/pause";
import { createEconomyState } from "../economy/economy-state";
import { createInventory } from "../economy/inventory";
import { createBitsShop } from "./bits-shop";
import { createCareItemPopup } from "./care-items";
import { createLowEnergyPopup } from "./low-energy";

/**
 * Guests differ only in having no token in storage. `isSaveFailing` makes the save that precedes
 * the use of an item reject.
 */
interface SetUp {
  careMistakes?: number;
  isGuest?: boolean;
  isSaveFailing?: boolean;
}

/** The three popups over the real economy and inventory. Purchases are only recorded, and succeed. */
function setUp(record: object, { careMistakes = 0, isGuest = false, isSaveFailing = false }: SetUp = {}) {
  const { fetch, sent } = fakeServer();
  const storage = memoryStorage(isGuest ? {} : { quenor_token: tokenFor(9) });
  const pet = testPet("Brindle", { state: { careMistakes } });
  const shared = {
    cloudClient: testClient({ fetch, storage }),
    state: { pet },
    // With the time fixed at 0, `feedbackUntil` equals the time for which the message is shown.
    now: () => 0,
    playSound: () => {},
    logger: { warn: () => {}, error: () => {} },
  };
  const economy = createEconomyState({ ...shared, storage, hasGuestPet: () => true });
  // Applied before the Bits shop starts to listen below, so the starting balance is not reported
  // to it as a change.
  economy.applyEconomy({ economy: record });
  const inventory = createInventory({
    ...shared,
    economy,
    services: {
      session: { getCurrentPetId: () => 1 },
      ensureSaved: () => (isSaveFailing ? Promise.reject(new Error("down")) : Promise.resolve()),
      saveGame: async () => null,
      loadServerPet: async () => true,
    },
  });
  const { renderer } = testRenderer();
  const bought: string[] = [];
  // `push` returns the new length, which is at least 1, so each purchase is recorded and reported
  // as successful.
  const buyEconomySku = async (sku: string) => bought.push(sku) > 0;
  const context = { ...shared, ...inventory, pet: () => pet, renderer, economy, buyEconomySku };
  const bits = createBitsShop(context, { loadPaymentAvailability: () => {}, now: shared.now });
  // The shop does not subscribe by itself; without this line it would not notice that Bits have
  // arrived.
  economy.onChange(bits.reportAddedBits);
  const [energy, care] = [createLowEnergyPopup(context), createCareItemPopup(context)];
  return { pet, renderer, economy, inventory, bought, sent, bits, energy, care };
}

// The rows cover energy that needs no refill, a balance one Bit short of the price, and a balance
// that matches it exactly.
test.each([
  [{ energy: 20, bits: 100 }, [], ""],
  [{ energy: 3, bits: 99 }, [], "NO_BITS"],
  [{ energy: 3, bits: 100 }, ["energy_one"], ""],
])("with %j, pressing Enter twice buys %j", async (record, skus, error) => {
  const { pet, renderer, energy, bought } = setUp(record);
  energy.openLowEnergyPopup();
  // Both keys count as confirm keys. The second is pressed while the first purchase is still
  // pending, so the last row expects one SKU instead of two.
  for (const key of ["Enter", " "]) energy.popup.key?.(key, pet, renderer);
  await pause(0);
  expect(bought).toEqual(skus);
  // It closes only when the energy has risen.
  expect(pet.lowEnergyPopup).toMatchObject({ open: true, loading: false, error });
});

// Opening one shop closes the others by clearing their `open` flags on the same pet.
test("the energy refill replaces the Bits shop, which would cover it", () => {
  const { pet, bits, energy } = setUp({});
  bits.openBitsShop();
  energy.openLowEnergyPopup();
  expect([bits.popup.isOpen(pet), energy.popup.isOpen(pet)]).toEqual([false, true]);
});

test("a refusal is cleared when the keys select another care item", () => {
  const { pet, renderer, care } = setUp({ bits: 700 }, { careMistakes: 2 });
  care.offerCareItems();
  // The balance of 700 does not cover the item that ArrowDown reaches. The refusal is set before
  // anything is awaited, so the test can check it without a pause.
  for (const key of ["ArrowDown", "Enter"]) care.popup.key?.(key, pet, renderer);
  expect(pet.careCleanerPopup.error).toBe("NO_BITS");
  care.popup.key?.("ArrowUp", pet, renderer);
  expect(pet.careCleanerPopup.error).toBe("");
});

// With two mistakes and both items owned, the resetter is suggested, and its row needs 24 pixels
// of scrolling to be seen whole. ArrowDown then wraps round to the cleaner, which brings the list
// back to the top.
test("the care shop needs a mistake, and scrolls to the selected item", () => {
  expect(setUp({}).care.offerCareItems()).toBe(false);
  const { pet, renderer, care } = setUp(
    { inventory: { care_cleaner: 1, care_resetter: 1 } },
    { careMistakes: 2 },
  );
  care.offerCareItems();
  expect(pet.careCleanerPopup).toMatchObject({ selectedSku: "care_resetter", scrollY: 24 });
  care.popup.key?.("ArrowDown", pet, renderer);
  expect(pet.careCleanerPopup).toMatchObject({ selectedSku: "care_cleaner", scrollY: 0 });
});

test("an item is not used if the save before it fails", async () => {
  const options = { careMistakes: 1, isSaveFailing: true };
  const { pet, renderer, care, sent, bought } = setUp({ inventory: { care_cleaner: 1 } }, options);
  care.offerCareItems();
  care.popup.key?.("Enter", pet, renderer);
  // Pressed while the use is still pending, so it must be ignored: the popup is expected to be
  // open at the end, where its error can be read.
  care.popup.key?.("Escape", pet, renderer);
  await pause(0);
  // Nothing was bought because the item is owned, and nothing was sent because the failed save
  // comes first.
  expect([sent, bought]).toEqual([[], []]);
  expect(pet).toMatchObject({
    menuFeedback: "ITEM_ERROR",
    careCleanerPopup: { open: true, error: "USE_FAILED" },
  });
});

test("a guest uses items locally, and keeps one that would have no effect", async () => {
  const items = { care_cleaner: 1, revive_backup: 1 };
  const { pet, inventory, economy } = setUp({ inventory: items }, { careMistakes: 2, isGuest: true });
  // The backup would do nothing for this pet, so the call reports false and the item is still in
  // the inventory at the end.
  expect(await inventory.useInventoryItem("revive_backup")).toBe(false);
  expect(await inventory.useInventoryItem("care_cleaner")).toBe(true);
  // One cleaner takes the mistakes from 2 to 1, and its entry disappears from the inventory
  // instead of staying at 0.
  expect([pet.careMistakes, economy.economy().inventory]).toEqual([1, { revive_backup: 1 }]);
});

test("the Bits shop says ADDED when the Bits arrive, not when the checkout opens", async () => {
  const { pet, renderer, economy, bits, bought } = setUp({ bits: 10 });
  const buy = () => bits.popup.act?.("BITS_SHOP_BUY:bits_pack", pet, renderer);
  bits.openBitsShop();
  buy();
  // Opening has set `availabilityLoading`, and the loader in `setUp` does nothing to clear it, so
  // this first press buys nothing.
  expect(bought).toEqual([]);

  // Plays the part of the availability check that has finished and allows payments.
  Object.assign(pet.bitsShopPopup, { availabilityLoading: false, paymentsEnabled: true });
  buy();
  await pause(0);
  // An economy update with the same balance is no arrival, so the feedback must still be empty.
  economy.applyEconomy({ economy: { bits: 10 } });
  expect([bought, pet.bitsShopPopup.feedback]).toEqual([["bits_pack"], ""]);
  // The rise from 10 to 510 is what triggers the message. The popup's own copy of the balance
  // follows it.
  economy.applyEconomy({ economy: { bits: 510 } });
  expect(pet.bitsShopPopup).toMatchObject({ feedback: "ADDED", feedbackUntil: 1400, bits: 510 });
});
