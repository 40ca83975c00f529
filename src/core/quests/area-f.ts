import { areaFRules } from "../../data/built-in/roster-tables";
import type { PetFields } from "../../data/pet-fields";
import { alphanumericKey } from "../../shared/names";

const SKY_ADVENTURE = "quac-qasseth-sky";

/** A won encounter of a quest; the area is counted from 1, the encounter from 0. */
export interface WonEncounter {
  adventureId: string;
  areaIndex: number;
  encounterIndex: number;
  encounterCount: number;
}

/** The species that the last victory of Qasseth's sky opens to this creature; null for any other victory. */
export function areaFTargetForEncounter(pet: PetFields, won: WonEncounter): string | null {
  const { adventureId, areaIndex, encounterIndex, encounterCount } = won;
  const isLast = encounterCount > 0 && encounterIndex === encounterCount - 1;
  if (adventureId !== SKY_ADVENTURE || areaIndex !== 1 || !isLast) return null;
  const rule = areaFRules[pet.rosterId || pet.rosterSettings.id || ""];
  const name = alphanumericKey(pet.name || pet.ombrixName);
  return rule?.sources.some((source) => alphanumericKey(source) === name) ? rule.target : null;
}

/** Makes the evolution to a species due at once; false when none is named. */
export function grantAreaFTarget(pet: PetFields, target: string | null): boolean {
  const name = target?.trim();
  if (!name) return false;
  pet._quacAreaFImmediateTarget = name;
  pet.evolvedTime = Math.max(pet.evolvedTime, pet.timeToEvolve);
  return true;
}
