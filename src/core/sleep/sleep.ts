import { isCrossoverDevicePet } from "../../data/device-lines";
import type { PetFields, SleepFields, SleepKind, SleepMode } from "../../data/pet-fields";
import { clamp, finiteOr, wrapIndex } from "../../shared/numbers";
import { type Random, randomInt } from "../../shared/random";
import { addCareScore } from "../care/care-score";
import { gameHour } from "../clock/game-clock";

/** Version of the saved sleep fields; `normalizeSleep` checks older saves more strictly. */
export const SLEEP_AUTHORITY_VERSION = 2;

const PREPARATION_SECONDS = 4;
const DEFAULT_SLEEP_HOUR = 20;
const WAKE_HOUR = 6;
const CROSSOVER_WAKE_HOUR = 8;

/** How long a newborn, or a pet woken by the player, stays up at night. */
export const AWAKE_SECONDS = 3600;
const CROSSOVER_AWAKE_SECONDS = 600;

export type SleepPhase = "awake" | "preparing" | "sleeping";

export type SleepCode =
  | "unavailable"
  | "awake"
  | "preparing"
  | "sleeping"
  | "already-awake"
  | "already-preparing"
  | "already-sleeping"
  | "energy-full"
  | "woke"
  | "cancelled"
  | "natural_wake"
  | "full_energy";

export interface SleepResult {
  changed: boolean;
  code: SleepCode;
}

export interface SleepSchedule {
  /** Null for a species that never goes to bed by itself. */
  sleepHour: number | null;
  wakeHour: number;
}

/** Old saves have two flags instead of `sleepMode`; either one being false means manual. */
export function sleepModeOf(pet: Partial<SleepFields>): SleepMode {
  if (pet.sleepMode === "manual" || pet.sleepMode === "automatic") return pet.sleepMode;
  const isManual = pet.automaticSleepEnabled === false || pet.automaticLightsEnabled === false;
  return isManual ? "manual" : "automatic";
}

export function writeSleepMode(pet: SleepFields, mode: SleepMode): SleepMode {
  pet.sleepMode = mode === "manual" ? "manual" : "automatic";
  pet.automaticSleepEnabled = pet.sleepMode === "automatic";
  pet.automaticLightsEnabled = pet.automaticSleepEnabled;
  return pet.sleepMode;
}

export function sleepScheduleOf(pet: PetFields): SleepSchedule {
  const sleepHour = pet.sleepTime === null ? null : Math.floor(finiteOr(pet.sleepTime, DEFAULT_SLEEP_HOUR));
  return {
    sleepHour: sleepHour === null ? null : wrapIndex(sleepHour, 24),
    wakeHour: isCrossoverDevicePet(pet) ? CROSSOVER_WAKE_HOUR : WAKE_HOUR,
  };
}

/** Whether the hour is within the species' nightly sleep window. */
export function isNaturalSleepTime(pet: PetFields, hour = gameHour(pet)): boolean {
  const { sleepHour, wakeHour } = sleepScheduleOf(pet);
  if (sleepHour === null || sleepHour === wakeHour) return false;
  if (sleepHour < wakeHour) return hour >= sleepHour && hour < wakeHour;
  return hour >= sleepHour || hour < wakeHour;
}

export function sleepPhaseOf(pet: SleepFields): SleepPhase {
  if (pet.isSleeping) return "sleeping";
  return !pet.lightsOn && pet._sleepPendingTimer > 0 ? "preparing" : "awake";
}

/** Makes the sleep fields consistent with each other and the hour. Eggs and dead pets are always awake. */
export function normalizeSleep(pet: PetFields, hour = gameHour(pet)): void {
  const isNight = isNaturalSleepTime(pet, hour);
  if (!canSleep(pet) || (pet.isSleeping && !isNight && hasStaleSleepState(pet))) resetSleepState(pet);
  else if (pet.isSleeping) fallAsleep(pet, isNight);
  else if (!pet.lightsOn) {
    pet._sleepKind = kindOfSleep(pet, isNight);
    if (pet._sleepPendingTimer <= 0) pet._sleepPendingTimer = PREPARATION_SECONDS;
  } else {
    pet._sleepKind = null;
    pet._sleepPendingTimer = 0;
  }
  pet._sleepAuthorityVersion = SLEEP_AUTHORITY_VERSION;
  clearSleepOverrides(pet);
}

/** Turns the lights off; the pet is asleep a few seconds later. */
export function requestSleep(
  pet: PetFields,
  { hour = gameHour(pet), allowFullEnergyNap = false } = {},
): SleepResult {
  if (!canSleep(pet)) return { changed: false, code: "unavailable" };
  normalizeSleep(pet, hour);
  const phase = sleepPhaseOf(pet);
  if (phase !== "awake") return { changed: false, code: `already-${phase}` };

  const isNight = isNaturalSleepTime(pet, hour);
  if (!isNight && !allowFullEnergyNap && isRested(pet)) return { changed: false, code: "energy-full" };
  pet.lightsOn = false;
  pet._sleepKind = isNight ? "natural" : "nap";
  pet._sleepPendingTimer = PREPARATION_SECONDS;
  return { changed: true, code: "preparing" };
}

/** Wakes the pet for a player action. At night this counts as a disturbance and lowers the care score. */
export function wakeUp(pet: PetFields, random: Random): SleepResult & { disturbed: boolean } {
  const wasSleeping = pet.isSleeping;
  if (!wasSleeping && pet.lightsOn && pet._sleepPendingTimer <= 0) {
    return { changed: false, code: "already-awake", disturbed: false };
  }
  const disturbed = wasSleeping && isNaturalSleepTime(pet);
  resetSleepState(pet);
  pet.wakeUpTimer = isCrossoverDevicePet(pet) ? CROSSOVER_AWAKE_SECONDS : AWAKE_SECONDS;
  if (disturbed) {
    pet.sleepDisturbances += 1;
    addCareScore(pet, -randomInt(random, 5, 10));
  }
  return { changed: true, code: wasSleeping ? "woke" : "cancelled", disturbed };
}

/** Advances the schedule: lights off at bedtime, asleep after the preparation time, awake in the morning. */
export function advanceSleep(
  pet: PetFields,
  dt: number,
  { hour = gameHour(pet), staysUp = false } = {},
): SleepResult {
  normalizeSleep(pet, hour);
  if (!canSleep(pet)) return { changed: false, code: "unavailable" };
  pet.wakeUpTimer = Math.max(0, pet.wakeUpTimer - dt);

  const isNight = isNaturalSleepTime(pet, hour);
  const phase = sleepPhaseOf(pet);
  if (phase === "awake") {
    const isBedtime = isNight && pet.sleepMode === "automatic" && pet.wakeUpTimer === 0;
    if (isBedtime && !staysUp) return requestSleep(pet, { hour, allowFullEnergyNap: true });
    return { changed: false, code: "awake" };
  }
  if (pet._sleepKind === "natural" && !isNight) return wakeNaturally(pet, "natural_wake");
  if (phase === "sleeping") return { changed: false, code: "sleeping" };
  pet._sleepPendingTimer -= dt;
  if (pet._sleepPendingTimer > 0) return { changed: false, code: "preparing" };
  fallAsleep(pet, isNight);
  return { changed: true, code: "sleeping" };
}

/** Full energy ends a nap, but not night sleep. Returns whether the pet woke. */
export function wakeAfterFullRest(pet: PetFields, hour = gameHour(pet)): boolean {
  if (!pet.isSleeping || pet._sleepKind === "natural" || isNaturalSleepTime(pet, hour)) return false;
  wakeNaturally(pet, "full_energy");
  return true;
}

/** Awake with the lights on. */
export function resetSleepState(pet: SleepFields): void {
  pet.isSleeping = false;
  pet.lightsOn = true;
  pet._sleepPendingTimer = 0;
  pet._sleepKind = null;
  pet._sleepBalloonTimer = 0;
}

export function currentEnergy(pet: PetFields): number {
  return clamp(pet.accountEnergy ?? pet.energy, 0, energyCapacity(pet));
}

export function energyCapacity(pet: PetFields): number {
  return Math.max(1, pet.maxAccountEnergy ?? pet.maxEnergy);
}

export function isRested(pet: PetFields): boolean {
  return currentEnergy(pet) >= energyCapacity(pet);
}

function canSleep(pet: PetFields): boolean {
  return pet.stage > 0 && !pet.isDead;
}

/** Whether the sleep state is stale: from an older save, or in automatic mode without a sleep kind. */
function hasStaleSleepState(pet: SleepFields): boolean {
  if (pet._sleepAuthorityVersion < SLEEP_AUTHORITY_VERSION) return true;
  return !pet._sleepKind && pet.sleepMode === "automatic";
}

function wakeNaturally(pet: SleepFields, code: "natural_wake" | "full_energy"): SleepResult {
  resetSleepState(pet);
  pet.wakeUpTimer = 0;
  return { changed: true, code };
}

function fallAsleep(pet: SleepFields, isNight: boolean): void {
  pet.isSleeping = true;
  pet.lightsOn = false;
  pet._sleepPendingTimer = 0;
  pet._sleepKind = kindOfSleep(pet, isNight);
}

/** A nap that lasts into the night becomes the night's sleep. */
function kindOfSleep(pet: SleepFields, isNight: boolean): SleepKind {
  if (isNight) return "natural";
  return pet._sleepKind === "natural" ? "natural" : "nap";
}

/** Resets fields that only earlier versions of the game used. */
function clearSleepOverrides(pet: SleepFields): void {
  pet._sleepEnergyWakeLock = false;
  pet._wakeOnPlayerReturn = false;
  pet._sleepPendingManualOverride = false;
  pet._manualSleepOverride = false;
  pet._dailySleepScheduled = false;
  pet._sleepDebt = 0;
}
