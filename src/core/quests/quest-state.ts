import type { PetFields } from "../../data/pet-fields";
import type { QuestAdventure, QuestArea, QuestEncounter, QuestFamily } from "../../data/quests";
import { clamp, wrapIndex } from "../../shared/numbers";
import { nonNegative } from "../../shared/stored-values";
import { questAdventuresOf } from "./adventures";
import { areaEncounters } from "./encounters";
import { questFamilies, questFamilyOf } from "./families";

/** Repairs where the creature stands, whatever its save or its roster says, and answers with its adventure. */
export function ensureQuestState(pet: PetFields): QuestAdventure {
  const adventures = questAdventuresOf(pet);
  const place = Math.max(0, positionOf(pet.questAdventureId, adventures));
  const adventure = adventures[place] ?? adventures[0];
  pet.questAdventureId = adventure.id;
  pet.questAdventureIndex = place;
  if (!questFamilies(pet).some(({ id }) => id === pet.questAdventureFamily)) {
    pet.questAdventureFamily = questFamilyOf(adventure);
  }

  // A save from before each adventure had its own progress knows only that of its current one.
  const { questAdventureProgress: progress, questAreaUnlocks: unlocks } = pet;
  const earlier = Object.keys(progress).length === 0 ? pet.pathsProgress : [];
  const earlierUnlock = Object.keys(unlocks).length === 0 ? pet.maxPathUnlocked : 1;
  pet.pathsProgress = countsOfAreas(progress[adventure.id] ?? earlier, adventure);
  pet.maxPathUnlocked = Math.max(1, unlocks[adventure.id] ?? earlierUnlock);
  progress[adventure.id] = pet.pathsProgress;
  unlocks[adventure.id] = pet.maxPathUnlocked;
  pet.battleArea = clampAreaNumber(pet.battleArea, adventure);
  return adventure;
}

/** Keeps the progress of the adventure that the creature is about to leave. */
export function storeQuestProgress(pet: PetFields): void {
  const adventure = currentAdventure(pet);
  pet.questAdventureProgress[adventure.id] = countsOfAreas(pet.pathsProgress, adventure);
  pet.questAreaUnlocks[adventure.id] = Math.max(1, pet.maxPathUnlocked);
}

export function currentAdventure(pet: PetFields): QuestAdventure {
  const adventures = questAdventuresOf(pet);
  return (
    adventures.find(({ id }) => id === pet.questAdventureId) ??
    adventures[clamp(pet.questAdventureIndex, 0, adventures.length - 1)] ??
    adventures[0]
  );
}

/** The campaign that the quest list shows; null when none is offered. */
export function currentQuestFamily(pet: PetFields): QuestFamily | null {
  const families = questFamilies(pet);
  const { id } = currentAdventure(pet);
  return (
    families.find((family) => family.id === pet.questAdventureFamily) ??
    families.find(({ adventures }) => positionOf(id, adventures) >= 0) ??
    families[0] ??
    null
  );
}

/** The map selected in the current campaign. */
export function currentQuestMap(pet: PetFields): QuestAdventure | null {
  const adventures = currentQuestFamily(pet)?.adventures ?? [];
  return adventures[wrapIndex(pet.questAdventureMapIndex, adventures.length)] ?? null;
}

export function currentQuestArea(pet: PetFields): QuestArea | null {
  const adventure = currentAdventure(pet);
  const number = clampAreaNumber(pet.battleArea, adventure);
  return adventure.areas.find(({ id }) => Number(id) === number) ?? adventure.areas[number - 1] ?? null;
}

/** The encounter selected in the current area. */
export function currentEncounter(pet: PetFields): QuestEncounter | null {
  const encounters = areaEncounters(currentQuestArea(pet));
  return encounters[clampPlace(pet.questEnemyIndex, encounters)] ?? null;
}

/** How many encounters of each area are cleared. */
export function adventureProgress(pet: PetFields, adventureId = pet.questAdventureId): readonly number[] {
  ensureQuestState(pet);
  if (adventureId === pet.questAdventureId) return pet.pathsProgress;
  const adventure = questAdventuresOf(pet).find(({ id }) => id === adventureId);
  return countsOfAreas(pet.questAdventureProgress[adventureId], adventure);
}

/** The number of the last area that is open. */
export function maxUnlockedArea(pet: PetFields, adventureId = pet.questAdventureId): number {
  ensureQuestState(pet);
  const isCurrent = adventureId === pet.questAdventureId;
  return Math.max(1, (isCurrent ? pet.maxPathUnlocked : pet.questAreaUnlocks[adventureId]) ?? 1);
}

export function isQuestAreaLocked(pet: PetFields): boolean {
  return pet.battleArea > maxUnlockedArea(pet);
}

/** The first encounter of the current area that is not cleared, or the last one. */
export function nextEncounterIndex(pet: PetFields): number {
  return clampPlace(pet.pathsProgress[pet.battleArea - 1] ?? 0, areaEncounters(currentQuestArea(pet)));
}

export function positionOf(adventureId: string, adventures: readonly QuestAdventure[]): number {
  return adventures.findIndex(({ id }) => id === adventureId);
}

export function clampAreaNumber(number: number, { areas }: QuestAdventure): number {
  return clamp(number, 1, Math.max(1, areas.length));
}

export function clampPlace(place: number, encounters: readonly QuestEncounter[]): number {
  return clamp(place, 0, Math.max(0, encounters.length - 1));
}

/** One count for each area, also for those that were added since. */
function countsOfAreas(counts: readonly number[] = [], adventure: QuestAdventure | undefined): number[] {
  const length = Math.max(1, adventure?.areas.length ?? 1);
  return Array.from({ length }, (_, place) => nonNegative(counts[place]));
}
