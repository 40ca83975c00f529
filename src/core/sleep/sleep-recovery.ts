import type { PetFields } from "../../data/pet-fields";
import { DAY_SECONDS, type LocalTime, localTime } from "../../shared/time";
import { advanceGameClock, gameHour, growOlder, playerDay } from "../clock/game-clock";
import { secondsPerEnergyPoint } from "../economy/economy";
import { advanceSleep, currentEnergy, energyCapacity, sleepPhaseOf, wakeAfterFullRest } from "./sleep";

const LONGEST_STEP_SECONDS = 300;
const SHORTEST_STEP_SECONDS = 0.001;

/** After so many days every creature is rested, and each further day ends like the one before. */
const SETTLING_DAYS = 8;

/** Sums of tiny steps fall short of a whole point by this much at most. */
const ROUNDING = 1e-9;

/** Turns sleep into energy. A nap ends when the energy is full; true when it just did. */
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
  const points = Math.min(missing, Math.floor((progress + ROUNDING) / secondsPerPoint(pet)));
  const isFull = points === missing;
  pet._sleepEnergyTotalSeconds += dt;
  pet._sleepEnergyProgressSeconds = isFull ? 0 : Math.max(0, progress - points * secondsPerPoint(pet));
  if (points > 0) {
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
 * Lives through the nights of a creature that was away since `lastPlayedAt`; answers whether any time had passed.
 * The steps end where something can change: at full hours, new energy points and the ends of timers.
 */
export function catchUpSleepOffline(pet: PetFields, lastPlayedAt: number, now: number): boolean {
  const away = (now - lastPlayedAt) / 1000;
  if (!(away > 0) || pet.isDead || pet.stage <= 0) return false;

  const isManual = pet.gameClockMode === "manual";
  const repeatedDays = Math.max(0, Math.floor(away / DAY_SECONDS) - SETTLING_DAYS);
  growOlder(pet, isManual ? repeatedDays : playerDay(pet, now) - playerDay(pet, lastPlayedAt));
  let remaining = away - repeatedDays * DAY_SECONDS;
  const moment = () => now - remaining * 1000;
  const hour = () => (isManual ? gameHour(pet) : clockOfPlayer(pet, moment()).hour);
  while (remaining > 0) {
    advanceSleep(pet, 0, { hour: hour() });
    const step = nextStepSeconds(pet, moment(), remaining);
    recoverEnergyWhileAsleep(pet, step, hour());
    remaining -= step;
    if (isManual) advanceGameClock(pet, step);
    advanceSleep(pet, step, { hour: hour() });
  }
  return true;
}

/** The server may stand in another time zone than the creature. */
function clockOfPlayer(pet: PetFields, moment: number): LocalTime {
  return localTime(moment, pet._playerTimezoneOffsetMinutes);
}

function nextStepSeconds(pet: PetFields, moment: number, remaining: number): number {
  const clock = pet.gameClockMode === "manual" ? pet._ageTimer : clockOfPlayer(pet, moment).secondsOfDay;
  const limits = [remaining, LONGEST_STEP_SECONDS, 3600 - (clock % 3600)];
  if (sleepPhaseOf(pet) === "preparing") limits.push(pet._sleepPendingTimer);
  if (pet.wakeUpTimer > 0) limits.push(pet.wakeUpTimer);
  if (pet.isSleeping && currentEnergy(pet) < energyCapacity(pet)) {
    limits.push(secondsPerPoint(pet) - pet._sleepEnergyProgressSeconds);
  }
  return Math.max(SHORTEST_STEP_SECONDS, Math.min(...limits));
}
