import { isColourLinePet, isCrossoverDevicePet } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import { FULL_HEARTS, OVERFEED_LIMIT } from "../../data/pet-fields";
import { type Random, randomInt } from "../../shared/random";
import { scoreKelsites } from "../device-lines/kelsites";
import { queueSound } from "../presentation/sounds";
import { settleCareCalls } from "./care-calls";
import { addCareScore } from "./care-score";
import { delayHungerDrop, heartDropThreshold, setHungerDropDelay } from "./heart-drop";

/** How long a filling meal delays the next hunger drop on some device lines. */
export const LONG_MEAL_SECONDS = 3600;

const PROTEINS_PER_OVERDOSE = 4;
export const MAX_OVERDOSE = 7;

const NEGLECTED_CARE_SCORE = 20;
const NEGLECTED_HEAL_BONUS = 15;

// The draws are seeded by the queued action, so that its outcome can be recomputed: keep their number and order.
// The server does not recompute it, and accepts the care score that the page saves.

/** Whether the pet is too full to eat. */
export function refusesMeat(pet: Pet): boolean {
  if (pet.hunger < FULL_HEARTS) return false;
  return isColourLinePet(pet) || (isCrossoverDevicePet(pet) && pet._zurgoExtraMeatCount >= OVERFEED_LIMIT);
}

/** Returns false if the pet refuses to eat. */
export function applyFeedMeat(pet: Pet, random: Random): boolean {
  if (refusesMeat(pet)) return false;
  if (pet.hunger < FULL_HEARTS) feed(pet, random);
  else if (isCrossoverDevicePet(pet)) feedExtraMeal(pet);
  else overfeed(pet, random);
  return true;
}

function feed(pet: Pet, random: Random): void {
  pet._zurgoExtraMeatCount = 0;
  pet.hunger += 1;
  pet.weight += 1;
  addCareScore(pet, randomInt(random, 1, 10));
  if (pet.hunger === FULL_HEARTS && isColourLinePet(pet)) setHungerDropDelay(pet, LONG_MEAL_SECONDS);
  settleCareCalls(pet);
}

function overfeed(pet: Pet, random: Random): void {
  pet.overfeedCount += 1;
  pet.weight += 1;
  delayHungerDrop(pet, heartDropThreshold(pet, "hunger", random));
  if (pet.overfeedCount > OVERFEED_LIMIT) addCareScore(pet, -randomInt(random, 3, 7));
}

/** The crossover device counts ten extra meals as one overfeed and refuses an eleventh. */
function feedExtraMeal(pet: Pet): void {
  pet._zurgoExtraMeatCount += 1;
  pet.weight += 1;
  if (pet._zurgoExtraMeatCount < OVERFEED_LIMIT) return;
  pet.overfeedCount += 1;
  delayHungerDrop(pet, LONG_MEAL_SECONDS);
}

export function applyFeedProtein(pet: Pet, random: Random): void {
  pet.strength = Math.min(FULL_HEARTS, pet.strength + 1);
  pet.weight += 2;
  pet._proteinCount += 1;
  scoreKelsites(pet, "protein");
  addCareScore(pet, randomInt(random, 1, 10));
  if (pet._proteinCount >= PROTEINS_PER_OVERDOSE) {
    pet._proteinCount = 0;
    pet.proteinOverdose = Math.min(MAX_OVERDOSE, pet.proteinOverdose + 1);
  }
  settleCareCalls(pet);
}

export interface HealResult extends Record<string, unknown> {
  healed: boolean;
  curedSickness: boolean;
  /** Doses still needed for a cure. */
  remainingDoses?: number;
}

export function canBeHealed({ isSick, careScore }: Pet): boolean {
  return isSick || careScore < NEGLECTED_CARE_SCORE;
}

/** Cures sickness. On a healthy pet it only has an effect if the care score is very low. */
export function applyHeal(pet: Pet, random: Random): HealResult {
  const wasSick = pet.isSick;
  if (wasSick) {
    const remainingDoses = isCrossoverDevicePet(pet) ? giveDose(pet) : 0;
    if (remainingDoses > 0) return { healed: true, curedSickness: false, remainingDoses };
    pet.isSick = false;
    if (!isCrossoverDevicePet(pet)) pet.injuryCount = 0;
    addCareScore(pet, randomInt(random, 20, 50));
  }
  const isNeglected = pet.careScore < NEGLECTED_CARE_SCORE;
  if (isNeglected) addCareScore(pet, NEGLECTED_HEAL_BONUS);

  const healed = wasSick || isNeglected;
  if (healed) {
    settleCareCalls(pet);
    pet._needsSave = true;
  }
  return { healed, curedSickness: wasSick };
}

/** Returns the number of doses still needed. */
function giveDose(pet: Pet): number {
  const given = pet.zurgoHealDoseProgress + 1;
  const remaining = Math.max(0, pet.healDoses - given);
  pet.zurgoHealDoseProgress = remaining > 0 ? given : 0;
  pet._needsSave = true;
  return remaining;
}

/** Starts the wave that washes the droppings away. */
export function startCleaning(pet: Pet): "started" | "busy" | "clean" {
  if (pet.isDead || pet.isCleaning) return "busy";
  if (pet.poopCount <= 0) return "clean";
  pet.isCleaning = true;
  pet.waveX = pet.canvasWidth;
  queueSound(pet, "Flush_begin");
  return "started";
}

/** Removes the droppings; each one raises the care score a little. */
export function finishCleaning(pet: Pet, random: Random): void {
  for (let washed = 0; washed < pet.poopCount; washed += 1) addCareScore(pet, randomInt(random, 1, 5));
  pet.poopCount = 0;
  pet.poopPositions = [];
  queueSound(pet, "Flush");
}
