/*
 * Tracks the pet's calls for food, strength and darkness, and turns a call that goes unanswered
 * for too long into a care mistake. Each reason has its own entries in the call, timer and
 * cooldown maps; isCalling and _callTimer sum them up and are refreshed after changes. The regular
 * update moves the timers, while settleCareCalls ends calls between updates once a need is met.
 */
import type { Pet } from "../../data/pet";
import type { CallReason, DecayMode, PetFields } from "../../data/pet-fields";
import { scoreKelsites } from "../device-lines/kelsites";
import { emitGameEvent } from "../game-events/game-events";
import { queueSound } from "../presentation/sounds";
import { addCareScore } from "./care-score";
import { isLastMistake } from "./fatal-limits";
import { stageDropThreshold } from "./heart-drop";

const CARE_CALL_KINDS: readonly CallReason[] = ["hunger", "strength", "sleep"];

/** Seconds after which an unanswered call is a care mistake. */
export const CARE_CALL_LIMIT_SECONDS: Record<CallReason, number> = {
  hunger: 600,
  strength: 600,
  sleep: 3600,
};

const MISTAKE_PENALTY = 10;

/** Starts and ends the pet's care calls, and records a mistake for each one that times out. */
export function updateCareCalls(pet: Pet, dt: number, mode: DecayMode): void {
  const wasCalling = pet.isCalling;
  const missed = CARE_CALL_KINDS.filter((reason) => advanceCall(pet, reason, dt));
  for (const reason of missed) recordCareMistake(pet, reason, mode);
  // Runs after the mistakes are recorded, so that the cooldown or handled flag set there keeps a
  // missed call from restarting in the same update.
  startCareCalls(pet);
  updateCallingState(pet);
  if (wasCalling && !pet.isCalling) emitGameEvent(pet, "care.call.ended");
}

/** Ends the calls whose need has just been met. */
export function settleCareCalls(pet: Pet): void {
  if (pet.hunger > 0) clearCall(pet, "hunger");
  if (pet.strength > 0) clearCall(pet, "strength");
  if (!pet.isSleeping || !pet.lightsOn) {
    clearCall(pet, "sleep");
    pet._sleepCallHandled = false;
  }

  const isCalling = CARE_CALL_KINDS.some((reason) => pet._callReasons[reason]);
  const isNeedy = pet.hunger <= 0 || pet.strength <= 0 || (pet.isSleeping && pet.lightsOn);
  // If another need is still open, isCalling is left for updateCareCalls to settle. That may start
  // the next call at once, and then no end is reported in between.
  if (!isCalling && isNeedy) return;
  const wasCalling = pet.isCalling;
  updateCallingState(pet);
  if (wasCalling && !pet.isCalling) emitGameEvent(pet, "care.call.ended");
}

/** A sleeping pet's only need is to have the lights off. */
function hasNeed(pet: PetFields, reason: CallReason): boolean {
  if (pet.stage <= 0 || pet.isDead) return false;
  if (reason === "sleep") return pet.isSleeping && pet.lightsOn;
  // Falling asleep removes the hunger and strength needs, so their calls are cleared and begin
  // from zero after waking.
  return !pet.isSleeping && pet[reason] <= 0;
}

/** Returns true when the call has timed out. */
function advanceCall(pet: Pet, reason: CallReason, dt: number): boolean {
  if (!hasNeed(pet, reason)) {
    clearCall(pet, reason);
    if (reason === "sleep") pet._sleepCallHandled = false;
    return false;
  }
  // Runs down only while the need lasts; meeting the need deletes the cooldown as well.
  const cooldown = (pet._callCooldowns[reason] ?? 0) - dt;
  if (cooldown > 0) pet._callCooldowns[reason] = cooldown;
  else delete pet._callCooldowns[reason];

  if (!pet._callReasons[reason]) return false;
  const elapsed = (pet._callTimers[reason] ?? 0) + dt;
  pet._callTimers[reason] = elapsed;
  // With the limit of 600, a hunger call at 599.5 seconds times out on a step of 0.5.
  return elapsed >= CARE_CALL_LIMIT_SECONDS[reason];
}

/** Moves the counters that the server also keeps. */
export function countCareMistake(pet: PetFields): void {
  pet.careMistakes += 1;
  pet.conditionHearts = Math.max(0, pet.conditionHearts - 1);
  scoreKelsites(pet, "care-mistake");
}

function recordCareMistake(pet: Pet, reason: CallReason, mode: DecayMode): void {
  addCareScore(pet, -MISTAKE_PENALTY);
  // The final mistake still costs care score, but is neither counted nor announced here.
  if (!isLastMistake(pet)) {
    countCareMistake(pet);
    const { careMistakes, conditionHearts } = pet;
    emitGameEvent(pet, "care.mistake", { reason, careMistakes, conditionHearts });
  }

  // Must come before the next step, because it also deletes the cooldown that is set there.
  clearCall(pet, reason);
  if (reason === "sleep") pet._sleepCallHandled = true;
  else pet._callCooldowns[reason] = stageDropThreshold(pet, reason, pet.environment.random, mode);
  pet._needsSave = true;
}

function startCareCalls(pet: Pet): void {
  const started = CARE_CALL_KINDS.filter((reason) => canStartCall(pet, reason));
  if (started.length === 0) return;
  for (const reason of started) {
    pet._callReasons[reason] = true;
    pet._callTimers[reason] = 0;
    if (reason === "sleep") pet._sleepCallHandled = true;
  }
  queueSound(pet, "Call");
  // Lists the calls already running along with the new ones.
  const reasons = CARE_CALL_KINDS.filter((reason) => pet._callReasons[reason]);
  emitGameEvent(pet, "care.call.started", { reasons });
}

function canStartCall(pet: Pet, reason: CallReason): boolean {
  if (!hasNeed(pet, reason) || pet._callReasons[reason] || pet._callCooldowns[reason]) return false;
  return reason !== "sleep" || !pet._sleepCallHandled;
}

function clearCall(pet: Pet, reason: CallReason): void {
  delete pet._callReasons[reason];
  delete pet._callTimers[reason];
  delete pet._callCooldowns[reason];
}

function updateCallingState(pet: Pet): void {
  const timers = CARE_CALL_KINDS.filter((reason) => pet._callReasons[reason]).map(
    (reason) => pet._callTimers[reason] ?? 0,
  );
  pet.isCalling = timers.length > 0;
  // Shows the longest wait: calls at 120 and 300 seconds give 300. The 0 covers having no calls,
  // where Math.max alone would return -Infinity.
  pet._callTimer = Math.max(0, ...timers);
}
