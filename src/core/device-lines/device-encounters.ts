import type { Pet } from "../../data/pet";
import type { SpeciesEntry } from "../../data/rosters";
import { alphanumericKey } from "../../shared/names";
import { previewOpponent } from "../battles/opponent-preview";

/** The species of the creature's roster with this name, however it is written. */
export function findSpeciesInRoster(pet: Pet, name: string): SpeciesEntry | undefined {
  const key = alphanumericKey(name);
  return pet.ombrixData.find((species) => alphanumericKey(species.name) === key);
}

/** Sets up the opponent of a device encounter; false when the roster has no such species. */
export function previewEncounter(pet: Pet, name: string, power: number | undefined): boolean {
  const species = findSpeciesInRoster(pet, name);
  if (species) previewOpponent(pet, { ...species, power });
  return species !== undefined;
}

/** Sends the creature back to the beginning of the quest area in which it lost. */
export function restartQuestArea(pet: Pet): void {
  const place = Math.max(0, pet.battleArea - 1);
  pet.pathsProgress[place] = 0;
  const stored = pet.questAdventureProgress[pet.questAdventureId];
  if (stored) stored[place] = 0;
  pet.questEnemyIndex = 0;
  pet._needsSave = true;
}
