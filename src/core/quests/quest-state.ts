import type { PetFields } from "../../data/pet-fields";
import type { QuestAdventure, QuestArea, QuestEncounter, QuestFamily } from "../../data/quests";
import { clamp, wrapIndex } from "../../shared/numbers";
import { nonNegative } from "../../shared/stored-values";
import { questAdventuresOf } from "./adventures";
import { areaEncounters } from "./encounters";
import { questFamilies, questFamilyOf } from "./families";

/** Repairs the pet's quest position to match its roster, and returns its current adventure. */
export function ensureQuestState(pet: PetFields): QuestAdventure {
  const adventures = questAdventuresOf(pet);
  const index = Math.max(0, positionOf(pet.questAdventureId, adventures));
  const adventure = adventures[index] ?? adventures[0];
  pet.questAdventureId = adventure.id;
  pet.questAdventureIndex = index;
  if (!questFamilies(pet).some(({ id }) => id === pet.questAdventureFamily)) {
    pet.questAdventureFamily = questFamilyOf(adventure);
  }

  // Older saves have no per-adventure progress, only that of the current adventure.
  const { questAdventureProgress: progress, questAreaUnlocks: unlocks } = pet;
  const legacyProgress = Object.keys(progress).length === 0 ? pet.pathsProgress : [];
  const legacyUnlock = Object.keys(unlocks).length === 0 ? pet.maxPathUnlocked : 1;
  pet.pathsProgress = fixedLengthCounts(progress[adventure.id] ?? legacyProgress, adventure);
  pet.maxPathUnlocked = Math.max(1, unlocks[adventure.id] ?? legacyUnlock);
  progress[adventure.id] = pet.pathsProgress;
  unlocks[adventure.id] = pet.maxPathUnlocked;
  pet.battleArea = clampAreaIndex(pet.battleArea, adventure);
  return adventure;
}

/** Stores the current adventure's progress; call it before switching adventures. */
export function storeQuestProgress(pet: PetFields): void {
  const adventure = currentAdventure(pet);
  pet.questAdventureProgress[adventure.id] = fixedLengthCounts(pet.pathsProgress, adventure);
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

/** The campaign selected in the quest list; null if there are none. */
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
  const number = clampAreaIndex(pet.battleArea, adventure);
  return adventure.areas.find(({ id }) => Number(id) === number) ?? adventure.areas[number - 1] ?? null;
}

/** The encounter selected in the current area. */
export function currentEncounter(pet: PetFields): QuestEncounter | null {
  const encounters = areaEncounters(currentQuestArea(pet));
  return encounters[clampEncounterIndex(pet.questEnemyIndex, encounters)] ?? null;
}

/** How many encounters of each area are cleared. */
export function adventureProgress(pet: PetFields, adventureId = pet.questAdventureId): readonly number[] {
  ensureQuestState(pet);
  if (adventureId === pet.questAdventureId) return pet.pathsProgress;
  const adventure = questAdventuresOf(pet).find(({ id }) => id === adventureId);
  return fixedLengthCounts(pet.questAdventureProgress[adventureId], adventure);
}

/** The 1-based number of the last unlocked area. */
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
  return clampEncounterIndex(
    pet.pathsProgress[pet.battleArea - 1] ?? 0,
    areaEncounters(currentQuestArea(pet)),
  );
}

export function positionOf(adventureId: string, adventures: readonly QuestAdventure[]): number {
  return adventures.findIndex(({ id }) => id === adventureId);
}

export function clampAreaIndex(number: number, { areas }: QuestAdventure): number {
  return clamp(number, 1, Math.max(1, areas.length));
}

export function clampEncounterIndex(index: number, encounters: readonly QuestEncounter[]): number {
  return clamp(index, 0, Math.max(0, encounters.length - 1));
}

/** Pads or trims the counts to one per area, since areas may have been added after the save. */
function fixedLengthCounts(counts: readonly number[] = [], adventure: QuestAdventure | undefined): number[] {
  const length = Math.max(1, adventure?.areas.length ?? 1);
  return Array.from({ length }, (_, index) => nonNegative(counts[index]));
}
