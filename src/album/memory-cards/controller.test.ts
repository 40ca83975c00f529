/*
 * Checks the memory-card controller through its presses alone, against a dead pet and a mocked
 * cloud client. Each test builds its own pet with `grave`, presses controls by name, and then
 * looks at the requests made and the popup fields left on the pet. The pet in `state` and the pet
 * passed to each press are the same object, so both kinds of change show up in one place.
 */
import { expect, it, vi } from "vitest";
import { normalizeMemoryInventory } from "../../battle/memory-records";
import { testPet } from "../../core/testing";
import type { MenuHitId } from "../../render/hits";
import { CodedError } from "../../shared/errors";
import { createOmbriMemoryController } from "./controller";

/**
 * The number of ids against the capacity decides the case: `cards(2, "a", "b")` is full, so a save
 * has to ask first, while `cards(1)` has room.
 */
const cards = (capacity: number, ...ids: string[]) =>
  normalizeMemoryInventory({
    capacity,
    memories: ids.map((id) => ({ id, name: id, rosterId: "bazok-v1", stage: 4, battleSnapshot: {} })),
  });

function grave(ombriMemoryInventory = cards(1), isOffline = false) {
  const pet = Object.assign(testPet("Gallowan", { state: { isDead: true } }), { ombriMemoryInventory });
  pet.ombriMemoryDeathPopup = { open: true };
  // The empty `state` matters: the controller refuses a response whose pet has no state record.
  // The inventory beside the pet is the one it applies.
  const response = { pet: { id: 7, state: {} }, ombriMemoryInventory: cards(1, "new") };
  const cloudClient = {
    isAuthenticated: () => true,
    archiveOmbriMemory: vi.fn().mockResolvedValue(response),
    eraseOmbriMemory: vi.fn().mockResolvedValue(response),
    buyOmbriMemoryCardWithBits: vi.fn().mockResolvedValue({ ombriMemoryInventory: cards(2, "a") }),
  };
  const perform = createOmbriMemoryController({
    cloudClient,
    state: { pet },
    getCurrentPetId: () => 7,
    isOfflinePlayActive: () => isOffline,
    ensureSaved: async () => {},
    applyEconomy() {},
    buyEconomySku: async () => true,
    loadPaymentAvailability() {},
    playSound() {},
    // The clock stands still at 1000, which makes the end of the archive timeline a fixed number.
    monotonicNow: () => 1000,
    logger: { ...console, warn() {} },
  });
  const press = (control: string) => perform(`OMBRIMEMORY_${control}` satisfies MenuHitId, pet);
  return { pet, cloudClient, press };
}

it("asks before it rewrites a card, and takes no other press while it saves", async () => {
  const { pet, cloudClient, press } = grave(cards(2, "a", "b"));
  await press("SAVE");
  expect(cloudClient.archiveOmbriMemory).not.toHaveBeenCalled();
  // The presses start in the same tick. Accepting sets the loading flag before its first await, so
  // the other two find it set and are dropped.
  await Promise.all([press("CONFIRM_ACCEPT"), press("REBIRTH"), press("SAVE")]);
  expect(cloudClient.archiveOmbriMemory).toHaveBeenCalledExactlyOnceWith(7, { replaceMemoryId: "a" });
  // The timeline starts at 1000 and so runs for 5000.
  expect(pet).toMatchObject({ isRebirthing: false, ombriMemoryArchivePresentation: { endsAt: 6000 } });
});

it.each([
  ["SAVE", "archiveOmbriMemory"],
  ["ERASE", "eraseOmbriMemory"],
] as const)("does nothing after %s if the memory in question is gone", async (control, request) => {
  const { pet, cloudClient, press } = grave(cards(1, "a"));
  // Only the erase case needs this, since it acts on the memory whose details are open. The save
  // case asks because the single card is full.
  pet.ombriMemoryStatusDetailsId = "a";
  await press(control);
  expect(pet.ombriMemoryConfirmPopup).toMatchObject({ memoryId: "a" });
  // Swapping the inventory between question and answer leaves the confirmed id "a" without a
  // match, and "b" must not be taken in its place.
  pet.ombriMemoryInventory = cards(1, "b");
  await press("CONFIRM_ACCEPT");
  expect(cloudClient[request]).not.toHaveBeenCalled();
});

it.each([
  ["OMBRI_MEMORY_NOT_FOUND", ["b"], false],
  ["INTERNAL_ERROR", ["a", "b"], true],
])("after an erase that fails with %s, lists %j", async (code, left, showsError) => {
  const { pet, cloudClient, press } = grave(cards(2, "a", "b"));
  // The code alone decides the outcome: "not found" counts as erased and drops "a" locally, while
  // another code leaves the list as it was and shows the error.
  cloudClient.eraseOmbriMemory.mockRejectedValue(new CodedError("Refused", { code }));
  pet.ombriMemoryStatusDetailsId = "a";
  await press("ERASE");
  await press("CONFIRM_ACCEPT");
  expect(pet.ombriMemoryInventory.memories.map(({ id }) => id)).toEqual(left);
  expect(pet.menuFeedback === "MEMORY_ERROR").toBe(showsError);
});

it.each([
  ["MEMORY_ERROR", false],
  ["ONLINE_REQUIRED", true],
])("keeps the grave with %s", async (menuFeedback, isOffline) => {
  const { pet, cloudClient, press } = grave(cards(1), isOffline);
  // This pet has no `state`, so the online case fails after the request. The offline case stops
  // before it.
  cloudClient.archiveOmbriMemory.mockResolvedValue({ pet: { id: 7 }, ombriMemoryInventory: cards(1, "new") });
  await press("SAVE");
  expect(pet).toMatchObject({ menuFeedback, ombriMemoryDeathPopup: { open: true } });
  expect(pet.ombriMemoryArchivePresentation).toBeUndefined();
});

it("opens the shop when the server needs a card, and closes it only after a purchase", async () => {
  const { pet, cloudClient, press } = grave();
  cloudClient.archiveOmbriMemory.mockRejectedValue(
    new CodedError("Full", { code: "OMBRI_MEMORY_CARD_REQUIRED" }),
  );
  // Only the first purchase fails. The second falls back to the default answer, with a capacity of
  // 2.
  cloudClient.buyOmbriMemoryCardWithBits.mockRejectedValueOnce(new Error("Not enough Bits"));
  await press("SAVE");
  expect(pet.ombriMemoryShopPopup?.open).toBe(true);
  await press("BUY_BITS");
  expect(pet).toMatchObject({
    menuFeedback: "NO_BITS",
    ombriMemoryShopPopup: { open: true, loading: false },
  });
  await press("BUY_BITS");
  expect(pet).toMatchObject({ ombriMemoryInventory: { capacity: 2 }, ombriMemoryShopPopup: { open: false } });
});
