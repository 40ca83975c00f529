import type { Pet } from "../../data/pet";
import type { PetFields, VitalFields } from "../../data/pet-fields";
import { drawWhole, type Random } from "../../shared/random";
import { addCareScore } from "./care-score";
import { beInjured } from "./droppings";
import { startNeedBalloon } from "./emotion-balloon";

/** The hearts that are lost over time. */
export type Vital = "hunger" | "strength";

const VITALS: readonly Vital[] = ["hunger", "strength"];
const THRESHOLD_FIELDS = {
  hunger: "_nextHungerDropThreshold",
  strength: "_nextStrengthDropThreshold",
} as const;

/** Seconds until the next heart is lost; young creatures need a quarter of them. */
const LEAST_THRESHOLD = 900;
const MOST_THRESHOLD = 1800;
const YOUNG_DIVISOR = 4;

const HEAVY_OVER_MINIMUM = 10;
const LAST_HEART_PENALTY = 20;
const POOR_CARE_SCORE = 25;

export function rollDropThreshold(random: Random): number {
  return LEAST_THRESHOLD + random() * (MOST_THRESHOLD - LEAST_THRESHOLD);
}

/** The stored threshold of a vital; one that these rules never draw is drawn anew. */
export function heartDropThreshold(pet: VitalFields, vital: Vital, random: Random): number {
  const field = THRESHOLD_FIELDS[vital];
  const stored = pet[field];
  const isKnown = pet._heartDropThresholdModes?.[vital] === "open";
  if (isKnown && stored >= LEAST_THRESHOLD && stored <= MOST_THRESHOLD) return stored;
  pet._heartDropThresholdModes = { ...pet._heartDropThresholdModes, [vital]: "open" };
  pet[field] = rollDropThreshold(random);
  return pet[field];
}

/** Seconds between two lost hearts at the creature's stage. */
export function dropInterval(pet: PetFields, vital: Vital, random: Random): number {
  const isYoung = pet.stage >= 1 && pet.stage < 3;
  return heartDropThreshold(pet, vital, random) / (isYoung ? YOUNG_DIVISOR : 1);
}

/** Takes hearts whose time has come; whoever is asleep keeps them. */
export function applyHeartDrop(pet: Pet, dt: number): void {
  if (pet.stage <= 0 || pet.isDead || pet.isSleeping) return;
  const { random } = pet.environment;
  const dropped = VITALS.filter((vital) => {
    const threshold = dropInterval(pet, vital, random);
    const elapsed = pet._heartDropTimers[vital] + dt;
    const isDue = elapsed >= threshold;
    pet._heartDropTimers[vital] = isDue ? 0 : elapsed;
    return isDue;
  });
  noteLongestTimer(pet);
  if (dropped.length === 0) return;

  for (const vital of dropped) pet[THRESHOLD_FIELDS[vital]] = rollDropThreshold(random);
  addCareScore(pet, drawWhole(random, -5, 5));
  if (pet.weight > pet.minWeight + HEAVY_OVER_MINIMUM) addCareScore(pet, -2);
  for (const vital of dropped) loseHeart(pet, vital, random);
  rollSickness(pet, random);
}

function loseHeart(pet: Pet, vital: Vital, random: Random): void {
  if (pet[vital] <= 0) {
    addCareScore(pet, -drawWhole(random, 5, 10));
    return;
  }
  pet[vital] -= 1;
  startNeedBalloon(pet, vital);
  addCareScore(pet, pet[vital] === 0 ? -LAST_HEART_PENALTY : -drawWhole(random, 1, 5));
}

function rollSickness(pet: Pet, random: Random): void {
  if (pet.isSick) return;
  const chance = pet.careScore < POOR_CARE_SCORE ? 0.15 : 0.01;
  if (random() >= chance) return;
  beInjured(pet);
  pet.environment.logger.info?.(`SICKNESS ROLL SUCCESS (Chance: ${Math.round(chance * 100)}%)`);
}

/** A good meal keeps the next hunger heart longer. */
export function delayHungerDrop(pet: VitalFields, seconds: number): void {
  pet._heartDropTimers.hunger -= seconds;
  noteLongestTimer(pet);
}

/** Like `delayHungerDrop`, but what has passed already counts no more. */
export function setHungerDropDelay(pet: VitalFields, seconds: number): void {
  pet._heartDropTimers.hunger = -seconds;
  noteLongestTimer(pet);
}

/** Strength won by training keeps its next heart for the whole time. */
export function restartStrengthDrop(pet: VitalFields): void {
  pet._heartDropTimers.strength = 0;
  noteLongestTimer(pet);
}

/** Older versions of the game know only this one timer. */
function noteLongestTimer(pet: VitalFields): void {
  pet._heartDropTimer = Math.max(pet._heartDropTimers.hunger, pet._heartDropTimers.strength);
}
