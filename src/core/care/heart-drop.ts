import type { Pet } from "../../data/pet";
import type { DecayMode, PetFields, VitalFields } from "../../data/pet-fields";
import { type Random, randomInt } from "../../shared/random";
import { addCareScore } from "./care-score";
import { beInjured } from "./droppings";
import { startNeedBalloon } from "./emotion-balloon";

/** The hearts that are lost over time. */
export type Vital = "hunger" | "strength";

const HEART_DROP_VITALS: readonly Vital[] = ["hunger", "strength"];
const THRESHOLD_FIELDS = {
  hunger: "_nextHungerDropThreshold",
  strength: "_nextStrengthDropThreshold",
} as const;

/** Range of seconds until the next heart is lost, and how many times as fast stages 1 and 2 lose it. */
const DECAY_MODE_RANGES: Record<DecayMode, { min: number; max: number; youngDivisor: number }> = {
  open: { min: 900, max: 1800, youngDivisor: 4 },
  closed: { min: 3600, max: 14_400, youngDivisor: 1 },
};

const OVERWEIGHT_MARGIN = 10;
const LAST_HEART_PENALTY = 20;
const POOR_CARE_SCORE = 25;

export function rollDropThreshold(random: Random, mode: DecayMode = "open"): number {
  const { min, max } = DECAY_MODE_RANGES[mode];
  return min + random() * (max - min);
}

/** Returns the vital's stored threshold, rerolling it if it is out of range or from another decay mode. */
export function heartDropThreshold(
  pet: VitalFields,
  vital: Vital,
  random: Random,
  mode: DecayMode = "open",
): number {
  const field = THRESHOLD_FIELDS[vital];
  const stored = pet[field];
  const { min, max } = DECAY_MODE_RANGES[mode];
  if (pet._heartDropThresholdModes?.[vital] === mode && stored >= min && stored <= max) return stored;
  pet._heartDropThresholdModes = { ...pet._heartDropThresholdModes, [vital]: mode };
  pet[field] = rollDropThreshold(random, mode);
  return pet[field];
}

/** Seconds between two lost hearts at the pet's stage. */
export function stageDropThreshold(pet: PetFields, vital: Vital, random: Random, mode: DecayMode): number {
  return heartDropThreshold(pet, vital, random, mode) / decaySpeed(pet.stage, mode);
}

/** The longest time between two lost hearts at this stage while the game is open, in seconds. */
export function maxDropThreshold(stage: number): number {
  return DECAY_MODE_RANGES.open.max / decaySpeed(stage, "open");
}

function decaySpeed(stage: number, mode: DecayMode): number {
  return stage >= 1 && stage < 3 ? DECAY_MODE_RANGES[mode].youngDivisor : 1;
}

/** Keeps the share of each heart that is used up, so that a pet does not lose one the moment its player returns. */
export function switchDecayMode(pet: Pet, mode: DecayMode): void {
  const { random } = pet.environment;
  for (const vital of HEART_DROP_VITALS) {
    const old = stageDropThreshold(pet, vital, random, pet._heartDropThresholdModes[vital]);
    const scale = stageDropThreshold(pet, vital, random, mode) / old;
    if (pet._heartDropTimers[vital] > 0) pet._heartDropTimers[vital] *= scale;
  }
  syncLegacyTimer(pet);
}

/** Advances the heart timers and removes the hearts that are due. Sleeping pets lose none. */
export function applyHeartDrop(pet: Pet, dt: number, mode: DecayMode): void {
  if (pet.stage <= 0 || pet.isDead || pet.isSleeping) return;
  const { random } = pet.environment;
  const dropped = HEART_DROP_VITALS.filter((vital) => {
    const threshold = stageDropThreshold(pet, vital, random, mode);
    const elapsed = pet._heartDropTimers[vital] + dt;
    const isDue = elapsed >= threshold;
    pet._heartDropTimers[vital] = isDue ? 0 : elapsed;
    return isDue;
  });
  syncLegacyTimer(pet);
  if (dropped.length === 0) return;

  for (const vital of dropped) pet[THRESHOLD_FIELDS[vital]] = rollDropThreshold(random, mode);
  addCareScore(pet, randomInt(random, -5, 5));
  if (pet.weight > pet.minWeight + OVERWEIGHT_MARGIN) addCareScore(pet, -2);
  for (const vital of dropped) loseHeart(pet, vital, random);
  rollSickness(pet, random);
}

function loseHeart(pet: Pet, vital: Vital, random: Random): void {
  if (pet[vital] <= 0) {
    addCareScore(pet, -randomInt(random, 5, 10));
    return;
  }
  pet[vital] -= 1;
  startNeedBalloon(pet, vital);
  addCareScore(pet, pet[vital] === 0 ? -LAST_HEART_PENALTY : -randomInt(random, 1, 5));
}

function rollSickness(pet: Pet, random: Random): void {
  if (pet.isSick) return;
  const chance = pet.careScore < POOR_CARE_SCORE ? 0.15 : 0.01;
  if (random() >= chance) return;
  beInjured(pet);
  pet.environment.logger.info?.(`SICKNESS ROLL SUCCESS (Chance: ${Math.round(chance * 100)}%)`);
}

export function delayHungerDrop(pet: VitalFields, seconds: number): void {
  pet._heartDropTimers.hunger -= seconds;
  syncLegacyTimer(pet);
}

/** Like `delayHungerDrop`, but also discards the time already elapsed. */
export function setHungerDropDelay(pet: VitalFields, seconds: number): void {
  pet._heartDropTimers.hunger = -seconds;
  syncLegacyTimer(pet);
}

export function restartStrengthDrop(pet: VitalFields): void {
  pet._heartDropTimers.strength = 0;
  syncLegacyTimer(pet);
}

/** Keeps the single timer that older versions of the game read up to date. */
function syncLegacyTimer(pet: VitalFields): void {
  pet._heartDropTimer = Math.max(pet._heartDropTimers.hunger, pet._heartDropTimers.strength);
}
