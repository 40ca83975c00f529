/*
 * Advances everything that time does to a pet's health, one step of dt seconds at a time. Neglect
 * lowers the care score first, then the death timers read that score, and lost hearts come last,
 * so they count towards starvation from the next step. The mode is passed down to calls, heart
 * drops and death timers, since time away is treated differently from an open page. The death
 * timers can also be advanced on their own, for a pet with nothing left to lose.
 */
import { isCrossoverDevicePet } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import type { DecayMode } from "../../data/pet-fields";
import { randomInt } from "../../shared/random";
import { showAction } from "../presentation/actions";
import { isTraining } from "../training/screens";
import { updateCareCalls } from "./care-calls";
import { addCareScore } from "./care-score";
import { die } from "./death";
import { advancePoopTimer } from "./droppings";
import {
  advanceDeathTimer,
  FATAL_INJURIES,
  SICKNESS_LIMIT,
  STARVATION_LIMIT,
  ZERO_CARE_LIMIT,
} from "./fatal-limits";
import { applyHeartDrop } from "./heart-drop";

/** Seconds between two penalties for a dirty room or an untreated illness. */
const NEGLECT_SECONDS = 1200;
/**
 * Both limits apply to the same timer, so a pet that wakes with 2000 seconds on it is penalised at
 * the next step.
 */
const NEGLECT_SECONDS_ASLEEP = 2700;

/** Actions that the sick animation does not interrupt. */
const UNINTERRUPTIBLE_ACTION = /EATING|EVOLVING|HATCHING|HAPPY|BATTLE|TRAINING|SICK/;

/** Advances droppings, care calls, neglect, the death timers, hunger and strength. */
export function simulateVitals(pet: Pet, dt: number, mode: DecayMode = "open"): void {
  advancePoopTimer(pet, dt);
  updateCareCalls(pet, dt, mode);
  applyNeglect(pet, dt);
  checkDeathTimers(pet, dt, mode);
  // A training screen protects the hearts only in open mode; during time away they drop whatever
  // screen was left open.
  if (mode === "closed" || !isTraining(pet)) applyHeartDrop(pet, dt, mode);
  if (!pet.isSick || pet.screen === "BATTLE") return;
  if (!UNINTERRUPTIBLE_ACTION.test(pet.currentAction)) showAction(pet, "SICK");
}

function applyNeglect(pet: Pet, dt: number): void {
  if (pet.stage <= 0 || pet.isDead) return;
  if (pet.poopCount <= 0 && !pet.isSick) {
    // Tidying up and curing the pet discards the time collected so far.
    pet._neglectTimer = 0;
    return;
  }
  pet._neglectTimer += dt;
  if (pet._neglectTimer < (pet.isSleeping ? NEGLECT_SECONDS_ASLEEP : NEGLECT_SECONDS)) return;
  // Any surplus is dropped, so one step of 3600 seconds costs an awake pet one penalty, not three.
  pet._neglectTimer = 0;
  // Three droppings cost 3 points; a sick pet loses another 5 to 10 on top.
  addCareScore(pet, -pet.poopCount);
  if (!pet.isSick) return;
  addCareScore(pet, -randomInt(pet.environment.random, 5, 10));
  pet._needsSave = true;
}

/** Advances the death timers. */
export function checkDeathTimers(pet: Pet, dt: number, mode: DecayMode): void {
  const advance = (seconds: number, limit: number) => advanceDeathTimer(pet, { seconds, dt, limit, mode });
  const isStarved = isCrossoverDevicePet(pet) && starve(pet, dt, mode);
  const hasZeroCare = !isCrossoverDevicePet(pet) && !pet.isDead && pet.careScore === 0;
  // A single point of care score resets this timer, even just before the limit.
  pet._healthTimer = hasZeroCare ? advance(pet._healthTimer, ZERO_CARE_LIMIT) : 0;
  pet._sickTimer = pet.isSick ? advance(pet._sickTimer, SICKNESS_LIMIT) : 0;
  const isDying =
    isStarved ||
    pet._healthTimer >= ZERO_CARE_LIMIT ||
    pet._sickTimer >= SICKNESS_LIMIT ||
    pet.injuryCount >= FATAL_INJURIES;
  // Several causes may hold at once and stay true afterwards, so the check on isDead keeps die
  // from running again.
  if (isDying && !pet.isDead) die(pet);
}

/** Returns true once hunger or strength has been empty for long enough to kill a crossover-device pet. */
function starve(pet: Pet, dt: number, mode: DecayMode): boolean {
  const emptySeconds = (hearts: number, seconds: number) =>
    hearts <= 0 && !pet.isDead ? advanceDeathTimer(pet, { seconds, dt, limit: STARVATION_LIMIT, mode }) : 0;
  pet.zurgoHungerEmptySeconds = emptySeconds(pet.hunger, pet.zurgoHungerEmptySeconds);
  pet.zurgoStrengthEmptySeconds = emptySeconds(pet.strength, pet.zurgoStrengthEmptySeconds);
  // The two timers do not add up: eight hours without hunger hearts and eight without strength
  // count as eight, not sixteen.
  return Math.max(pet.zurgoHungerEmptySeconds, pet.zurgoStrengthEmptySeconds) >= STARVATION_LIMIT;
}
