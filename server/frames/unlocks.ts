import { everClearedCounts } from "../../src/core/quests/adventures";
import { areaEncounters } from "../../src/core/quests/encounters";
import type { FrameUnlockSource } from "../../src/data/built-in/frames";
import type { QuestAdventure } from "../../src/data/quests";
import type { PetSaveRecord } from "../../src/data/save-record";

/** Whether any of an account's pets, active or stored, has met an unlock source. */
export function isSourceMet(
  source: FrameUnlockSource,
  pets: readonly PetSaveRecord[],
  adventures: readonly QuestAdventure[],
): boolean {
  const hasRoster = (matches: (id: string) => boolean) =>
    pets.some(({ eggRosterId, rosterId }) => matches(eggRosterId || rosterId || ""));

  /** `count` defaults to all of the area's encounters. */
  function hasCleared(adventureId: string, areaId: number, count?: number): boolean {
    const adventure = adventures.find(({ id }) => id === adventureId);
    const index = adventure?.areas.findIndex(({ id }) => Number(id) === areaId) ?? -1;
    if (!adventure || index < 0) return false;
    const needed = count ?? areaEncounters(adventure.areas[index]).length;
    return pets.some((pet) => clearedIn(pet, adventure, index) >= needed);
  }

  switch (source.type) {
    case "first-hatch":
    // Every player may hatch these rosters, so owning one means having a pet from it.
    case "roster-ownership":
      return hasRoster((id) => id === source.rosterId);
    case "roster-family-ownership":
      return hasRoster((id) => id.startsWith(source.rosterPrefix));
    case "quest-area-clear":
      return hasCleared(source.adventureId, source.areaId);
    case "quest-adventure-complete":
      return hasCleared(source.adventureId, source.finalAreaId);
    case "quest-adventures-complete":
      return source.adventures.every(({ adventureId, finalAreaId }) => hasCleared(adventureId, finalAreaId));
    case "quest-encounter-defeat":
      return hasCleared(source.adventureId, source.areaId, source.encounterIndex + 1);
  }
}

/** For the current adventure, `pathsProgress` can be more recent than the stored counts. */
function clearedIn(pet: PetSaveRecord, adventure: QuestAdventure, areaIndex: number): number {
  const current = pet.questAdventureId === adventure.id ? pet.pathsProgress : undefined;
  return Math.max(current?.[areaIndex] ?? 0, everClearedCounts(pet, adventure)[areaIndex] ?? 0);
}
