import type { PetFields } from "../../data/pet-fields";
import type { QuestAdventure, QuestFamily } from "../../data/quests";
import { wrapIndex } from "../../shared/numbers";
import { questAdventuresOf } from "./adventures";
import { questFamilies, questFamilyOf } from "./families";
import { isQuestMapLocked } from "./map-locks";
import {
  clampAreaNumber,
  currentAdventure,
  currentQuestFamily,
  currentQuestMap,
  ensureQuestState,
  nextEncounterIndex,
  positionOf,
  storeQuestProgress,
} from "./quest-state";

/** Selects the campaign `step` rows on in the quest list; false when there is none. */
export function cycleQuestFamily(pet: PetFields, step: number): boolean {
  ensureQuestState(pet);
  const current = questFamilies(pet).findIndex(({ id }) => id === currentQuestFamily(pet)?.id);
  if (!selectQuestFamily(pet, current + step)) return false;
  pet.questAdventureScrollY = null;
  return true;
}

/** Selects a campaign by its place in the quest list. */
export function selectQuestFamily(pet: PetFields, place: number): boolean {
  ensureQuestState(pet);
  const families = questFamilies(pet);
  const family = families[wrapIndex(place, families.length)];
  if (!family) return false;
  pet.questAdventureFamily = family.id;
  selectCurrentMap(pet, family);
  return true;
}

/** Selects the map `step` places on in the current campaign. */
export function cycleQuestMap(pet: PetFields, step: number): boolean {
  ensureQuestState(pet);
  const family = currentQuestFamily(pet);
  if (!family) return false;
  pet.questAdventureMapIndex = wrapIndex(pet.questAdventureMapIndex + step, family.adventures.length);
  return true;
}

/** Selects the map on which the creature is, where the current campaign has it. */
export function syncQuestMapIndex(pet: PetFields): boolean {
  ensureQuestState(pet);
  const family = currentQuestFamily(pet);
  if (family) selectCurrentMap(pet, family);
  return family !== null;
}

/** Goes to the selected map, to the last area that is open there; false when it is locked. */
export function enterSelectedQuestMap(pet: PetFields): boolean {
  const current = ensureQuestState(pet);
  const map = currentQuestMap(pet);
  if (!map || isQuestMapLocked(pet, map)) return false;
  if (map.id === current.id) return true;
  storeQuestProgress(pet);
  enterQuestArea(pet, map, pet.questAreaUnlocks[map.id] ?? 1);
  return true;
}

/** Goes to the area `step` numbers on; areas that are still locked can be looked at. */
export function cycleQuestArea(pet: PetFields, step: number): boolean {
  storeQuestProgress(pet);
  const adventure = currentAdventure(pet);
  const { length } = adventure.areas;
  if (length === 0) return false;
  enterQuestArea(pet, adventure, wrapIndex(pet.battleArea - 1 + step, length) + 1);
  return true;
}

/** Puts the creature into an area, before the first encounter that it has not cleared. */
export function enterQuestArea(pet: PetFields, adventure: QuestAdventure, areaNumber: number): void {
  pet.questAdventureFamily = questFamilyOf(adventure);
  pet.questAdventureId = adventure.id;
  pet.questAdventureIndex = Math.max(0, positionOf(adventure.id, questAdventuresOf(pet)));
  const family = currentQuestFamily(pet);
  if (family) selectCurrentMap(pet, family);
  pet.battleArea = clampAreaNumber(areaNumber, ensureQuestState(pet));
  pet.questEnemyIndex = nextEncounterIndex(pet);
}

function selectCurrentMap(pet: PetFields, { adventures }: QuestFamily): void {
  pet.questAdventureMapIndex = Math.max(0, positionOf(pet.questAdventureId, adventures));
}
