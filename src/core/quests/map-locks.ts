/*
 * Decides whether a pet may enter a quest map. A map is open when the pet's species, its story
 * unlocks, the prerequisite adventures and, in sequential campaigns, the previous map all allow
 * it. The last two rest on the same completion check, which compares cleared counts with what each
 * area requires.
 */
import type { PetFields } from "../../data/pet-fields";
import type { QuestAdventure } from "../../data/quests";
import { alphanumericKey } from "../../shared/names";
import { everClearedCounts, questAdventuresOf } from "./adventures";
import { requiredEncounterCount } from "./encounters";
import { currentAdventure, currentQuestFamily, positionOf } from "./quest-state";

/** Whether every area of an adventure has been cleared, ignoring optional encounters. */
export function isAdventureComplete(pet: PetFields, adventure = currentAdventure(pet)): boolean {
  // The current adventure is judged by `pathsProgress`, which is updated before it is stored. For
  // others, undefined makes `everClearedCounts` look up the stored counts.
  const isCurrent = adventure.id === currentAdventure(pet).id;
  const counts = everClearedCounts(pet, adventure, isCurrent ? pet.pathsProgress : undefined);
  const { areas } = adventure;
  // Without the length check, an adventure with no areas would count as complete, since `every` is
  // true for an empty list.
  return (
    areas.length > 0 && areas.every((area, index) => (counts[index] ?? 0) >= requiredEncounterCount(area))
  );
}

export function isQuestMapLocked(pet: PetFields, adventure: QuestAdventure): boolean {
  const { grandfatherProgress, requiredSpecies = [], prerequisiteAdventureIds = [] } = adventure;
  const hasStarted = pet.questAdventureProgress[adventure.id]?.some((count) => count > 0) ?? false;
  // Progress already made on such a map keeps it open, so this must precede the other checks.
  if (grandfatherProgress && hasStarted) return false;

  // The field may hold one name or a list; `flat` handles both.
  const species = [requiredSpecies].flat().filter(Boolean);
  const name = alphanumericKey(pet.name);
  if (species.length > 0 && !species.some((required) => alphanumericKey(required) === name)) return true;
  if (!hasStoryUnlocks(pet, adventure)) return true;

  const adventures = questAdventuresOf(pet);
  // A prerequisite that the pet's adventures lack counts as not done and keeps the map locked.
  const isDone = (id: string) => {
    const required = adventures[positionOf(id, adventures)];
    return required !== undefined && isAdventureComplete(pet, required);
  };
  return !prerequisiteAdventureIds.every(isDone) || isPreviousMapIncomplete(pet, adventure);
}

function hasStoryUnlocks(pet: PetFields, { rosterId, requiredStoryUnlocks = [] }: QuestAdventure): boolean {
  const held = pet.questStoryUnlocks[rosterId || pet.rosterId] ?? [];
  return requiredStoryUnlocks.every((unlock) => held.includes(unlock));
}

/**
 * Looks only within the selected campaign. Its first map has no predecessor and is never locked by
 * this rule.
 */
function isPreviousMapIncomplete(pet: PetFields, adventure: QuestAdventure): boolean {
  const family = currentQuestFamily(pet);
  if (!family?.sequentialMaps) return false;
  const previous = family.adventures[positionOf(adventure.id, family.adventures) - 1];
  return previous !== undefined && !isAdventureComplete(pet, previous);
}
