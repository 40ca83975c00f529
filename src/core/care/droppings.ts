import type { Pet } from "../../data/pet";
import { isCrossoverDevicePet } from "../../shared/device-lines";
import { emitGameEvent } from "../game-events/game-events";
import { queueSound } from "../presentation/sounds";
import { addCareScore } from "./care-score";

const MOST_DROPPINGS = 8;

/** Seconds of digestion between two droppings by stage; digestion runs slower than the clock. */
const DIGESTION_SECONDS = new Map([
  [1, 1200],
  [2, 3600],
]);
const USUAL_DIGESTION_SECONDS = 7200;
const METABOLISM = 0.4;

/** The crossover device digests in clock time, and its youngest fast. */
const CROSSOVER_YOUNGEST_SECONDS = 180;

const DROPPING_SECONDS = 1;
const PAUSE_SECONDS = 1;
const DISGUSTING_COUNT = 7;
const DISGUST_PENALTY = 20;
const DROPPING_OFFSET = 4;

export function digest(pet: Pet, dt: number): void {
  if (pet.stage <= 0 || pet.isDead) return;
  const isCrossover = isCrossoverDevicePet(pet);
  pet._poopTimer += isCrossover ? dt : dt * METABOLISM;
  if (pet._poopTimer < digestionSeconds(pet.stage, isCrossover)) return;
  pet._poopTimer = 0;
  poop(pet);
}

function digestionSeconds(stage: number, isCrossover: boolean): number {
  if (isCrossover && stage === 1) return CROSSOVER_YOUNGEST_SECONDS;
  return DIGESTION_SECONDS.get(stage) ?? USUAL_DIGESTION_SECONDS;
}

/** Begins a dropping; it lies there a second later. */
export function poop(pet: Pet): void {
  if (pet.isDead || pet.poopCount >= MOST_DROPPINGS || pet.poopAnimationTimer > 0) return;
  pet.poopAnimationTimer = DROPPING_SECONDS;
}

/** Counts the dropping in progress, and the rest that the creature takes after it. */
export function advanceDropping(pet: Pet, dt: number): void {
  if (pet.poopAnimationTimer > 0) {
    pet.poopAnimationTimer = Math.max(0, pet.poopAnimationTimer - dt);
    if (pet.poopAnimationTimer === 0) {
      executePoop(pet);
      pet._poopPauseTimer = PAUSE_SECONDS;
    }
  }
  if (pet._poopPauseTimer > 0) pet._poopPauseTimer = Math.max(0, pet._poopPauseTimer - dt);
}

/** One dropping lands; the seventh disgusts, the eighth and all that follow hurt. */
function executePoop(pet: Pet): void {
  if (pet.isDead) return;
  if (pet.poopCount >= MOST_DROPPINGS) {
    beInjured(pet);
    return;
  }
  pet.poopCount += 1;
  if (pet.rosterSettings.settings?.ui?.poopStyle === "free") {
    pet.poopPositions.push({ x: pet.x - DROPPING_OFFSET + (pet.flip ? pet.drawSize : 0) });
  }
  if (pet.poopCount === DISGUSTING_COUNT) addCareScore(pet, -DISGUST_PENALTY);
  if (pet.poopCount === MOST_DROPPINGS) beInjured(pet);
  pet._needsSave = true;
  emitGameEvent(pet, "care.poop", { poopCount: pet.poopCount });
}

export function beInjured(pet: Pet): void {
  if (pet.isDead) return;
  pet.isSick = true;
  pet.injuryCount += 1;
  if (isCrossoverDevicePet(pet)) pet.zurgoHealDoseProgress = 0;
  queueSound(pet, "Event");
  pet._needsSave = true;
  emitGameEvent(pet, "care.injured", { injuryCount: pet.injuryCount });
}
