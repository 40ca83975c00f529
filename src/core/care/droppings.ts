import { isCrossoverDevicePet } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import { emitGameEvent } from "../game-events/game-events";
import { queueSound } from "../presentation/sounds";
import { addCareScore } from "./care-score";
import { isLastInjury } from "./fatal-limits";

export const MAX_DROPPINGS = 8;

/** Metabolic seconds between droppings, by stage. Metabolic time runs at `METABOLISM` times real time. */
const POOP_INTERVAL_SECONDS = new Map([
  [1, 1200],
  [2, 3600],
]);
const DEFAULT_POOP_INTERVAL_SECONDS = 7200;
const METABOLISM = 0.4;

/** The crossover device uses real time, with this shorter interval at stage 1. */
const CROSSOVER_STAGE_ONE_SECONDS = 180;

const DROPPING_SECONDS = 1;
const PAUSE_SECONDS = 1;
const DIRTY_ROOM_COUNT = 7;
const DIRTY_ROOM_PENALTY = 20;
const DROPPING_OFFSET = 4;

export function advancePoopTimer(pet: Pet, dt: number): void {
  if (pet.stage <= 0 || pet.isDead) return;
  const isCrossover = isCrossoverDevicePet(pet);
  pet._poopTimer += isCrossover ? dt : dt * METABOLISM;
  if (pet._poopTimer < poopIntervalSeconds(pet.stage, isCrossover)) return;
  pet._poopTimer = 0;
  poop(pet);
}

function poopIntervalSeconds(stage: number, isCrossover: boolean): number {
  if (isCrossover && stage === 1) return CROSSOVER_STAGE_ONE_SECONDS;
  return POOP_INTERVAL_SECONDS.get(stage) ?? DEFAULT_POOP_INTERVAL_SECONDS;
}

/** Starts the pooping animation; the dropping appears when it ends. */
export function poop(pet: Pet): void {
  if (pet.isDead || pet.poopCount >= MAX_DROPPINGS || pet.poopAnimationTimer > 0) return;
  pet.poopAnimationTimer = DROPPING_SECONDS;
}

/** Advances the pooping animation and the pause that follows it. */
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

/** Adds a dropping. The seventh lowers the care score; the eighth and any further one injure the pet. */
function executePoop(pet: Pet): void {
  if (pet.isDead) return;
  if (pet.poopCount >= MAX_DROPPINGS) {
    beInjured(pet);
    return;
  }
  pet.poopCount += 1;
  if (pet.rosterSettings.settings?.ui?.poopStyle === "free") {
    pet.poopPositions.push({ x: pet.x - DROPPING_OFFSET + (pet.flip ? pet.drawSize : 0) });
  }
  if (pet.poopCount === DIRTY_ROOM_COUNT) addCareScore(pet, -DIRTY_ROOM_PENALTY);
  if (pet.poopCount === MAX_DROPPINGS) beInjured(pet);
  pet._needsSave = true;
  emitGameEvent(pet, "care.poop", { poopCount: pet.poopCount });
}

export function beInjured(pet: Pet): void {
  if (pet.isDead) return;
  pet.isSick = true;
  if (!isLastInjury(pet)) pet.injuryCount += 1;
  if (isCrossoverDevicePet(pet)) pet.zurgoHealDoseProgress = 0;
  queueSound(pet, "Event");
  pet._needsSave = true;
  emitGameEvent(pet, "care.injured", { injuryCount: pet.injuryCount });
}
