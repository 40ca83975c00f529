import type { PetFields } from "../../data/pet-fields";
import { DAY_SECONDS } from "../../shared/time";
import { advanceGameClock, gameHour, growOlder, playerDay, playerSecondsOfDay } from "../clock/game-clock";
import { secondsPerEnergyPoint } from "../economy/economy";
import { advanceSleep, currentEnergy, energyCapacity, sleepPhaseOf, wakeAfterFullRest } from "./sleep";

const MAX_STEP_SECONDS = 300;
const MIN_STEP_SECONDS = 0.001;

/** After this many days any pet is fully rested and every further day is identical, so those can be skipped. */
const SETTLING_DAYS = 8;

/** Tolerance for the floating-point error of summing many small steps. */
const EPSILON = 1e-9;

/** Recovers energy during sleep. Returns true if full energy has just ended a nap. */
export function recoverEnergyWhileAsleep(pet: PetFields, dt: number, hour = gameHour(pet)): boolean {
  if (!pet.isSleeping || dt <= 0 || pet.isDead || pet.stage <= 0) return false;
  const missing = energyCapacity(pet) - currentEnergy(pet);
  if (missing <= 0) {
    pet._sleepEnergyProgressSeconds = 0;
    if (wakeAfterFullRest(pet, hour)) return true;
    pet._sleepEnergyTotalSeconds += dt;
    return false;
  }

  const progress = pet._sleepEnergyProgressSeconds + dt;
  const points = Math.min(missing, Math.floor((progress + EPSILON) / secondsPerPoint(pet)));
  const isFull = points === missing;
  pet._sleepEnergyTotalSeconds += dt;
  pet._sleepEnergyProgressSeconds = isFull ? 0 : Math.max(0, progress - points * secondsPerPoint(pet));
  if (points > 0) {
    pet._sleepEnergyTotalPoints += points;
    pet.energy = currentEnergy(pet) + points;
    pet.accountEnergy = pet.energy;
    pet._needsSave = true;
  }
  return isFull && wakeAfterFullRest(pet, hour);
}

function secondsPerPoint(pet: PetFields): number {
  return secondsPerEnergyPoint(energyCapacity(pet));
}

/**
 * Simulates sleep from `lastPlayedAt` to `now`; returns whether anything was simulated. Each step ends where the
 * state can change: on the hour, at a new energy point or when a timer expires. `onStep` runs other rules in the
 * same steps.
 */
export function catchUpSleepOffline(
  pet: PetFields,
  lastPlayedAt: number,
  now: number,
  onStep?: (dt: number) => void,
): boolean {
  const away = (now - lastPlayedAt) / 1000;
  if (!(away > 0) || pet.isDead || pet.stage <= 0) return false;

  const isManual = pet.gameClockMode === "manual";
  const repeatedDays = Math.max(0, Math.floor(away / DAY_SECONDS) - SETTLING_DAYS);
  growOlder(pet, isManual ? repeatedDays : playerDay(pet, now) - playerDay(pet, lastPlayedAt));
  let remaining = away - repeatedDays * DAY_SECONDS;
  const moment = () => now - remaining * 1000;
  const hour = () => (isManual ? gameHour(pet) : Math.floor(playerSecondsOfDay(pet, moment()) / 3600));
  while (remaining > 0) {
    advanceSleep(pet, 0, { hour: hour() });
    const step = nextStepSeconds(pet, moment(), remaining);
    onStep?.(step);
    recoverEnergyWhileAsleep(pet, step, hour());
    remaining -= step;
    if (isManual) advanceGameClock(pet, step);
    advanceSleep(pet, step, { hour: hour() });
  }
  return true;
}

function nextStepSeconds(pet: PetFields, moment: number, remaining: number): number {
  const clock = pet.gameClockMode === "manual" ? pet._ageTimer : playerSecondsOfDay(pet, moment);
  const limits = [remaining, MAX_STEP_SECONDS, 3600 - (clock % 3600)];
  if (sleepPhaseOf(pet) === "preparing") limits.push(pet._sleepPendingTimer);
  if (pet.wakeUpTimer > 0) limits.push(pet.wakeUpTimer);
  if (pet.isSleeping && currentEnergy(pet) < energyCapacity(pet)) {
    limits.push(secondsPerPoint(pet) - pet._sleepEnergyProgressSeconds);
  }
  return Math.max(MIN_STEP_SECONDS, Math.min(...limits));
}
