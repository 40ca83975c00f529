import type { Pet } from "../../data/pet";
import type { PetFields, VitalFields } from "../../data/pet-fields";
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

/** Range of seconds until the next heart is lost; stages 1 and 2 lose them four times as fast. */
const MIN_THRESHOLD = 900;
const MAX_THRESHOLD = 1800;
const YOUNG_DIVISOR = 4;

const OVERWEIGHT_MARGIN = 10;
const LAST_HEART_PENALTY = 20;
const POOR_CARE_SCORE = 25;

export function rollDropThreshold(random: Random): number {
  return MIN_THRESHOLD + random() * (MAX_THRESHOLD - MIN_THRESHOLD);
}

/** Returns the vital's stored threshold, rerolling it if it is out of range or from another decay mode. */
export function heartDropThreshold(pet: VitalFields, vital: Vital, random: Random): number {
  const field = THRESHOLD_FIELDS[vital];
  const stored = pet[field];
  const isKnown = pet._heartDropThresholdModes?.[vital] === "open";
  if (isKnown && stored >= MIN_THRESHOLD && stored <= MAX_THRESHOLD) return stored;
  pet._heartDropThresholdModes = { ...pet._heartDropThresholdModes, [vital]: "open" };
  pet[field] = rollDropThreshold(random);
  return pet[field];
}

/** Seconds between two lost hearts at the pet's stage. */
export function stageDropThreshold(pet: PetFields, vital: Vital, random: Random): number {
  const isYoung = pet.stage >= 1 && pet.stage < 3;
  return heartDropThreshold(pet, vital, random) / (isYoung ? YOUNG_DIVISOR : 1);
}

/** Advances the heart timers and removes the hearts that are due. Sleeping pets lose none. */
export function applyHeartDrop(pet: Pet, dt: number): void {
  if (pet.stage <= 0 || pet.isDead || pet.isSleeping) return;
  const { random } = pet.environment;
  const dropped = HEART_DROP_VITALS.filter((vital) => {
    const threshold = stageDropThreshold(pet, vital, random);
    const elapsed = pet._heartDropTimers[vital] + dt;
    const isDue = elapsed >= threshold;
    pet._heartDropTimers[vital] = isDue ? 0 : elapsed;
    return isDue;
  });
  syncLegacyTimer(pet);
  if (dropped.length === 0) return;

  for (const vital of dropped) pet[THRESHOLD_FIELDS[vital]] = rollDropThreshold(random);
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
