import { areaFRules } from "../../data/built-in/roster-tables";
import type { PetFields } from "../../data/pet-fields";
import { alphanumericKey } from "../../shared/names";

const SKY_ADVENTURE = "quac-qasseth-sky";

/** `areaIndex` is 1-based, `encounterIndex` is 0-based. */
export interface WonEncounter {
  adventureId: string;
  areaIndex: number;
  encounterIndex: number;
  encounterCount: number;
}

/** Returns the species that the final win in Qasseth's sky unlocks for this pet, or null for any other win. */
export function areaFTargetForEncounter(pet: PetFields, won: WonEncounter): string | null {
  const { adventureId, areaIndex, encounterIndex, encounterCount } = won;
  const isLast = encounterCount > 0 && encounterIndex === encounterCount - 1;
  if (adventureId !== SKY_ADVENTURE || areaIndex !== 1 || !isLast) return null;
  const rule = areaFRules[pet.rosterId || pet.rosterSettings.id || ""];
  const name = alphanumericKey(pet.name || pet.ombrixName);
  return rule?.sources.some((source) => alphanumericKey(source) === name) ? rule.target : null;
}

/** Makes the evolution to the target due immediately; returns false without a target. */
export function grantAreaFTarget(pet: PetFields, target: string | null): boolean {
  const name = target?.trim();
  if (!name) return false;
  pet._quacAreaFImmediateTarget = name;
  pet.evolvedTime = Math.max(pet.evolvedTime, pet.timeToEvolve);
  return true;
}
