import type { Pet } from "../../data/pet";
import type { SpeciesEntry } from "../../data/rosters";
import { alphanumericKey } from "../../shared/names";
import { previewOpponent } from "../battles/opponent-preview";
import { requiredEncounterCount } from "../quests/encounters";
import { ensureQuestState, storeQuestProgress } from "../quests/quest-state";

/** Looks up a species in the pet's roster, ignoring case and punctuation. */
export function findSpeciesInRoster(pet: Pet, name: string): SpeciesEntry | undefined {
  const key = alphanumericKey(name);
  return pet.ombrixData.find((species) => alphanumericKey(species.name) === key);
}

/** Sets up the opponent of a device encounter. Returns false if the roster has no such species. */
export function previewEncounter(pet: Pet, name: string, power: number | undefined): boolean {
  const species = findSpeciesInRoster(pet, name);
  if (species) previewOpponent(pet, { ...species, power });
  return species !== undefined;
}

/** Resets the pet's progress in its current quest area. What clearing the area has unlocked stays unlocked. */
export function restartQuestArea(pet: Pet): void {
  const { areas } = ensureQuestState(pet);
  const index = pet.battleArea - 1;
  const area = areas[index];
  const isCleared = area && (pet.pathsProgress[index] ?? 0) >= requiredEncounterCount(area);
  // After the last area this is one more than there are, because the area itself no longer shows that it was cleared.
  if (isCleared) pet.maxPathUnlocked = Math.max(pet.maxPathUnlocked, pet.battleArea + 1);
  pet.pathsProgress[index] = 0;
  storeQuestProgress(pet);
  pet.questEnemyIndex = 0;
  pet._needsSave = true;
}
