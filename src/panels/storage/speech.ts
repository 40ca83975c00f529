/*
 * Puts the storage panel's state into one sentence for a screen reader. The checks run from what
 * blocks the panel to what lies beneath it: loading, a list that has not arrived, the shop, a
 * sheet, and last the selected slot.
 */
import { STORAGE_PACKS } from "../../core/economy/store-items";
import { storedPetName } from "../../core/saving/stored-pets";
import { QUESTIONS, sheetButtons } from "./action-sheet";
import { type StorageHit, type StorageState, sheetPet, storageSlotCount } from "./storage-state";

/** The screen reader text. `choice` is the control selected with the keys. */
export function spokenStorage(state: StorageState, choice: StorageHit | undefined): string {
  const { shop, confirm, selectedIndex } = state;
  if (state.loading || shop?.loading) return "Loading";
  if (!state.isListed) return `Storage. ${state.error}. Retrying`;
  if (shop) {
    const pack = STORAGE_PACKS.find(({ sku }) => choice?.type === "storage-shop-buy" && choice.sku === sku);
    const offer = pack
      ? `Buy ${pack.storageSlots} more for ${pack.bitsCost} Bits`
      : "Choose slots with the arrow keys";
    return `Storage shop. ${shop.feedback || offer}`;
  }
  if (confirm) {
    // The pet may have left the list while its sheet is open, hence the empty object.
    const name = storedPetName(sheetPet(state) ?? {});
    if (confirm.type !== "actions")
      return `${name}: ${QUESTIONS[confirm.type].title} Enter for yes, Escape for no`;
    const button = sheetButtons(state).find(({ action }) => choice?.type === `action-${action}`);
    return `${name}: ${button?.label ?? ""}`;
  }
  const slots = storageSlotCount(state);
  const pet = state.pets[selectedIndex];
  const content = pet ? `${storedPetName(pet)}${pet.isActive ? ", active" : ""}` : "new egg";
  // With six slots, index 0 reads "Slot 1 of 6" and index 6 reads "Expand".
  const item = selectedIndex < slots ? `Slot ${selectedIndex + 1} of ${slots}: ${content}` : "Expand";
  return ["Storage", state.error, item].filter(Boolean).join(". ");
}
