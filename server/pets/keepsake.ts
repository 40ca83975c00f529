import type { PetFields } from "../../src/data/pet-fields";
import type { PetSaveRecord } from "../../src/data/save-record";
import { SPECIES_FIELDS } from "./saved-state";

/**
 * All that an uploaded old save keeps: which pet it is, how it feels and how its player has set it up. Nothing else
 * in such a save can be verified, and much of it would open, pay for or strengthen something.
 */
const KEEPSAKE_FIELDS = [
  ...SPECIES_FIELDS,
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
