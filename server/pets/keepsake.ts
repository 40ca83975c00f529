import type { PetFields } from "../../src/data/pet-fields";
import type { PetSaveRecord } from "../../src/data/save-record";

/**
 * All that an uploaded old save keeps: which pet it is, how it feels and how its player has set it up. Nothing else
 * in such a save can be verified, and much of it would open, pay for or strengthen something.
 */
const KEEPSAKE_FIELDS = [
  // Which pet it is; the catalogue knows the rest of its species
  "name",
  "entryId",
  "speciesId",
  "stage",
  "asset",
  "spriteVariantId",
  "attribute",
  "type",
  "basePower",
  "skill",
  "skillId",
  "effectAssetRef",
  "rosterId",
  "canonicalRosterId",
  "rosterSettings",
  "eggRosterId",
  "eggRouteId",
  // How it feels
  "age",
  "hunger",
  "strength",
  "weight",
  "careScore",
  "poopCount",
  "poopPositions",
  "isSick",
  "isDead",
  "injuryCount",
  "isSleeping",
  "lightsOn",
  "wakeUpTimer",
  "_sleepAuthorityVersion",
  "_sleepDebt",
  "_sleepKind",
  "_sleepPendingTimer",
  "_sleepPendingManualOverride",
  "_manualSleepOverride",
  "_dailySleepScheduled",
  "_poopTimer",
  "_healthTimer",
  "_sickTimer",
  "_neglectTimer",
  "_heartDropTimer",
  "_heartDropTimers",
  "_heartDropThresholdModes",
  "_nextHungerDropThreshold",
  "_nextStrengthDropThreshold",
  "evolvedTime",
  "timeToEvolve",
  "evolutionTimingVersion",
  // Its clock and settings
  "gameClockMode",
  "sleepMode",
  "automaticSleepEnabled",
  "automaticLightsEnabled",
  "_ageTimer",
  "_playerTimezoneOffsetMinutes",
  "_progressionClockOffsetMs",
  "lastPlayed",
] as const satisfies readonly (keyof PetFields)[];

export function keepsakeOf(state: PetSaveRecord): PetSaveRecord {
  const kept = KEEPSAKE_FIELDS.filter((field) => state[field] !== undefined);
  return Object.fromEntries(kept.map((field) => [field, state[field]]));
}
