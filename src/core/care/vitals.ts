import type { Pet } from "../../data/pet";
import { isCrossoverDevicePet } from "../../shared/device-lines";
import { randomInt } from "../../shared/random";
import { showAction } from "../presentation/actions";
import { isTraining } from "../training/screens";
import { updateCareCalls } from "./care-calls";
import { addCareScore } from "./care-score";
import { die } from "./death";
import { advancePoopTimer } from "./droppings";
import { applyHeartDrop } from "./heart-drop";

/** Seconds between two penalties for a dirty room or an untreated illness. */
const NEGLECT_SECONDS = 1200;
const NEGLECT_SECONDS_ASLEEP = 2700;

/** Fatal limits: three durations in seconds, and a number of injuries. */
const ZERO_CARE_LIMIT = 10_800;
const SICKNESS_LIMIT = 21_600;
const STARVATION_LIMIT = 43_200;
const INJURY_LIMIT = 15;

/** Actions that the sick animation does not interrupt. */
const UNINTERRUPTIBLE_ACTION = /EATING|EVOLVING|HATCHING|HAPPY|BATTLE|TRAINING|SICK/;

/** Advances droppings, care calls, neglect, the death timers, hunger and strength. */
export function simulateVitalsTick(pet: Pet, dt: number): void {
  advancePoopTimer(pet, dt);
  updateCareCalls(pet, dt);
  applyNeglect(pet, dt);
  checkDeathTimers(pet, dt);
  if (!isTraining(pet)) applyHeartDrop(pet, dt);
  if (!pet.isSick || pet.screen === "BATTLE") return;
  if (!UNINTERRUPTIBLE_ACTION.test(pet.currentAction)) showAction(pet, "SICK");
}

function applyNeglect(pet: Pet, dt: number): void {
  if (pet.stage <= 0 || pet.isDead) return;
  if (pet.poopCount <= 0 && !pet.isSick) {
    pet._neglectTimer = 0;
    return;
  }
  pet._neglectTimer += dt;
  if (pet._neglectTimer < (pet.isSleeping ? NEGLECT_SECONDS_ASLEEP : NEGLECT_SECONDS)) return;
  pet._neglectTimer = 0;
  addCareScore(pet, -pet.poopCount);
  if (!pet.isSick) return;
  addCareScore(pet, -randomInt(pet.environment.random, 5, 10));
  pet._needsSave = true;
}

function checkDeathTimers(pet: Pet, dt: number): void {
  const isStarved = isCrossoverDevicePet(pet) && starve(pet, dt);
  const hasZeroCare = !isCrossoverDevicePet(pet) && !pet.isDead && pet.careScore === 0;
  pet._healthTimer = hasZeroCare ? pet._healthTimer + dt : 0;
  pet._sickTimer = pet.isSick ? pet._sickTimer + dt : 0;
  const isDying =
    isStarved ||
    pet._healthTimer >= ZERO_CARE_LIMIT ||
    pet._sickTimer >= SICKNESS_LIMIT ||
    pet.injuryCount >= INJURY_LIMIT;
  if (isDying && !pet.isDead) die(pet);
}

/** Returns true once hunger or strength has been empty for long enough to kill a crossover-device pet. */
function starve(pet: Pet, dt: number): boolean {
  const lacks = (hearts: number) => hearts <= 0 && !pet.isDead;
  pet.zurgoHungerEmptySeconds = lacks(pet.hunger) ? pet.zurgoHungerEmptySeconds + dt : 0;
  pet.zurgoStrengthEmptySeconds = lacks(pet.strength) ? pet.zurgoStrengthEmptySeconds + dt : 0;
  return Math.max(pet.zurgoHungerEmptySeconds, pet.zurgoStrengthEmptySeconds) >= STARVATION_LIMIT;
}
