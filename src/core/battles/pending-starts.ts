import type { Pet } from "../../data/pet";

/** Whether the selected quest battle was requested but not shown. The server may have charged for it already. */
export function isSelectedBattlePending(pet: Pet): boolean {
  const pending = pet.pendingQuestBattleStart;
  return (
    pending?.adventureId === pet.questAdventureId &&
    pending.areaIndex === pet.battleArea &&
    pending.encounterIndex === pet.questEnemyIndex
  );
}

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
