import type { PetFields } from "../../data/pet-fields";
import type { QuestAdventure, QuestFamily } from "../../data/quests";
import { wrapIndex } from "../../shared/numbers";
import { questAdventuresOf } from "./adventures";
import { questFamilies, questFamilyOf } from "./families";
import { isQuestMapLocked } from "./map-locks";
import {
  clampAreaIndex,
  currentAdventure,
  currentQuestFamily,
  currentQuestMap,
  ensureQuestState,
  nextEncounterIndex,
  positionOf,
  storeQuestProgress,
} from "./quest-state";

/** Moves the campaign selection by `step`; returns false if there are no campaigns. */
export function cycleQuestFamily(pet: PetFields, step: number): boolean {
  ensureQuestState(pet);
  const current = questFamilies(pet).findIndex(({ id }) => id === currentQuestFamily(pet)?.id);
  if (!selectQuestFamily(pet, current + step)) return false;
  pet.questAdventureScrollY = null;
  return true;
}

/** Selects a campaign by its index in the quest list. */
export function selectQuestFamily(pet: PetFields, index: number): boolean {
  ensureQuestState(pet);
  const families = questFamilies(pet);
  const family = families[wrapIndex(index, families.length)];
  if (!family) return false;
  pet.questAdventureFamily = family.id;
  selectCurrentMap(pet, family);
  return true;
}

/** Moves the map selection by `step` within the current campaign. */
export function cycleQuestMap(pet: PetFields, step: number): boolean {
  ensureQuestState(pet);
  const family = currentQuestFamily(pet);
  if (!family) return false;
  pet.questAdventureMapIndex = wrapIndex(pet.questAdventureMapIndex + step, family.adventures.length);
  return true;
}

/** Selects the pet's current map, if the selected campaign contains it. */
export function syncQuestMapIndex(pet: PetFields): boolean {
  ensureQuestState(pet);
  const family = currentQuestFamily(pet);
  if (family) selectCurrentMap(pet, family);
  return family !== null;
}

/** Enters the selected map at its last unlocked area; returns false if the map is locked. */
export function enterSelectedQuestMap(pet: PetFields): boolean {
  const current = ensureQuestState(pet);
  const map = currentQuestMap(pet);
  if (!map || isQuestMapLocked(pet, map)) return false;
  if (map.id === current.id) return true;
  storeQuestProgress(pet);
  enterQuestArea(pet, map, pet.questAreaUnlocks[map.id] ?? 1);
  return true;
}

/** Moves by `step` areas. Locked areas can be previewed too. */
export function cycleQuestArea(pet: PetFields, step: number): boolean {
  storeQuestProgress(pet);
  const adventure = currentAdventure(pet);
  const { length } = adventure.areas;
  if (length === 0) return false;
  enterQuestArea(pet, adventure, wrapIndex(pet.battleArea - 1 + step, length) + 1);
  return true;
}

/** Moves the pet to an area and selects its first uncleared encounter. */
function enterQuestArea(pet: PetFields, adventure: QuestAdventure, areaNumber: number): void {
  pet.questAdventureFamily = questFamilyOf(adventure);
  pet.questAdventureId = adventure.id;
  pet.questAdventureIndex = Math.max(0, positionOf(adventure.id, questAdventuresOf(pet)));
  const family = currentQuestFamily(pet);
  if (family) selectCurrentMap(pet, family);
  pet.battleArea = clampAreaIndex(areaNumber, ensureQuestState(pet));
  pet.questEnemyIndex = nextEncounterIndex(pet);
}

function selectCurrentMap(pet: PetFields, { adventures }: QuestFamily): void {
  pet.questAdventureMapIndex = Math.max(0, positionOf(pet.questAdventureId, adventures));
}
