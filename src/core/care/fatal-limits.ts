import { isCrossoverDevicePet } from "../../data/device-lines";
import type { DecayMode, PetFields } from "../../data/pet-fields";

/** A pet dies of as many injuries. */
export const FATAL_INJURIES = 15;

/** A crossover-device pet that is old, or has missed its only evolution attempt, dies of as many care mistakes. */
export const FATAL_CARE_MISTAKES = 5;

/** Seconds after which a care score of zero, sickness or, on the crossover device, starvation is fatal. */
export const ZERO_CARE_LIMIT = 10_800;
export const SICKNESS_LIMIT = 21_600;
export const STARVATION_LIMIT = 43_200;

/** On the crossover device, a pet of this stage or later gets only one evolution attempt. */
export const ONE_CHANCE_STAGE = 4;

/** How much time an unattended pet has left when its player returns. */
const GRACE_SECONDS = 3600;

/**
 * Advances a timer that kills the pet at its limit. Nobody sees an unattended pet die, so its timers stop an hour
 * short. On an open page they may have run into that hour since the last input, and the player gets it back.
 */
export function advanceDeathTimer(
  { isUnattended }: PetFields,
  { seconds, dt, limit, mode }: { seconds: number; dt: number; limit: number; mode: DecayMode },
): number {
  if (!isUnattended) return seconds + dt;
  const held = Math.min(seconds + dt, limit - GRACE_SECONDS);
  return mode === "closed" ? Math.max(seconds, held) : held;
}

/** Whether another injury would kill an unattended pet, and so does not count. */
export function isLastInjury({ isUnattended, injuryCount }: PetFields): boolean {
  return isUnattended && injuryCount + 1 >= FATAL_INJURIES;
}

/** Likewise for another care mistake. */
export function isLastMistake(pet: PetFields): boolean {
  const canKill = isCrossoverDevicePet(pet) && pet.stage >= ONE_CHANCE_STAGE;
  return pet.isUnattended && canKill && pet.careMistakes + 1 >= FATAL_CARE_MISTAKES;
}
