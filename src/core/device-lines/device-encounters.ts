import type { Pet } from "../../data/pet";
import type { SpeciesEntry } from "../../data/rosters";
import { alphanumericKey } from "../../shared/names";
import { previewOpponent } from "../battles/opponent-preview";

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

/** Resets the pet's progress in its current quest area. */
export function restartQuestArea(pet: Pet): void {
  const areaIndex = Math.max(0, pet.battleArea - 1);
  pet.pathsProgress[areaIndex] = 0;
  const stored = pet.questAdventureProgress[pet.questAdventureId];
  if (stored) stored[areaIndex] = 0;
  pet.questEnemyIndex = 0;
  pet._needsSave = true;
}
