import type { Pet } from "../../data/pet";

/** Forgets the quest battle request, on the pet and in the device's storage. */
export function dropQuestBattleStart(pet: Pet): void {
  if (pet.pendingQuestBattleStart) pet._needsSave = true;
  pet.pendingQuestBattleStart = null;
  pet.clearQuestBattleStart?.();
}

/** Forgets the event battle request, on the pet and in the device's storage. */
export function dropEventBattleStart(pet: Pet): void {
  pet._needsSave = true;
  pet.pendingEventBattleStart = null;
  pet.clearEventBattleStart?.();
}
