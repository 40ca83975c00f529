import type { Pet } from "../../data/pet";
import type { SleepMode } from "../../data/pet-fields";
import { settleCareCalls } from "../care/care-calls";
import { refreshMood } from "../care/emotion-balloon";
import { emitGameEvent } from "../game-events/game-events";
import { checkState, playAction } from "../presentation/actions";
import { showMenuFeedback } from "../presentation/screens";
import { forceSave } from "../saving/save-request";
import { isTraining } from "../training/screens";
import {
  advanceSleep,
  requestSleep,
  resetSleepState,
  type SleepCode,
  sleepPhaseOf,
  wakeUp,
  writeSleepMode,
} from "./sleep";

const SLEEP_BALLOON_SECONDS = 5;

/** Advances the sleep schedule by the game clock and applies the effects of a phase change. */
export function checkTimeEvents(pet: Pet, dt = 0): void {
  if (pet.stage <= 0) {
    ensureStageZeroAwake(pet);
    return;
  }
  const before = sleepPhaseOf(pet);
  // Postpone bedtime during a game or a battle: a sleeping pet would ignore the buttons until morning.
  const staysUp = isTraining(pet) || pet.screen === "PLAY" || pet.screen === "BATTLE";
  const { code } = advanceSleep(pet, dt, { staysUp });
  const after = sleepPhaseOf(pet);
  if (before === after) return;
  if (after === "sleeping") finalizeSleepStart(pet);
  else if (before === "sleeping") finalizeAutomaticWake(pet, code);
  else changeLights(pet, after === "preparing" ? "natural_schedule" : code);
}

function finalizeSleepStart(pet: Pet): void {
  pet._sleepBalloonTimer = SLEEP_BALLOON_SECONDS;
  settleCareCalls(pet);
  showSleepChange(pet);
  emitGameEvent(pet, "sleep.started", { kind: pet._sleepKind });
}

/** Applies the effects of waking without the player: in the morning, or rested after a nap. */
export function finalizeAutomaticWake(pet: Pet, reason: SleepCode): void {
  settleCareCalls(pet);
  showSleepChange(pet);
  emitGameEvent(pet, "sleep.ended", { disturbed: false, reason });
  emitGameEvent(pet, "lights.changed", { lightsOn: true, reason });
}

/** Wakes the pet for a player action. Returns false if it was already awake. */
export function prepareForUserAction(pet: Pet): boolean {
  const { changed, disturbed } = wakeUp(pet, pet.environment.random);
  if (!changed) return false;
  settleCareCalls(pet);
  showSleepChange(pet);
  emitGameEvent(pet, "sleep.ended", { disturbed, reason: "player_action" });
  emitGameEvent(pet, "lights.changed", { lightsOn: true, reason: "wake_for_action" });
  return true;
}

/** Turns the lights off for the night or a nap; a rested pet refuses a nap. */
export function scheduleSleep(pet: Pet): boolean {
  const { changed, code } = requestSleep(pet);
  if (code === "energy-full") {
    playAction(pet, "ANGRY");
    refreshMood(pet);
    showMenuFeedback(pet, "NOT TIRED");
    pet._needsSave = true;
    emitGameEvent(pet, "sleep.refused", { reason: "full_energy" });
  }
  if (!changed) return code === "already-sleeping" || code === "already-preparing";
  pet.wakeUpTimer = 0;
  changeLights(pet, "sleep_menu");
  return true;
}

export function setSleepMode(pet: Pet, mode: SleepMode): SleepMode {
  const written = writeSleepMode(pet, mode);
  forceSave(pet);
  checkTimeEvents(pet);
  return written;
}

/** Eggs never sleep. Returns true if one had to be woken. */
export function ensureStageZeroAwake(pet: Pet): boolean {
  const isDark = pet.isSleeping || !pet.lightsOn;
  const sleeps = isDark || pet._sleepPendingTimer > 0 || pet._sleepKind || pet._sleepBalloonTimer > 0;
  if (pet.stage > 0 || pet.isDead || !sleeps) return false;
  resetSleepState(pet);
  if (isDark) settleCareCalls(pet);
  checkState(pet);
  pet._needsSave = true;
  return true;
}

function changeLights(pet: Pet, reason: SleepCode | "natural_schedule" | "sleep_menu"): void {
  showSleepChange(pet);
  emitGameEvent(pet, "lights.changed", { lightsOn: pet.lightsOn, reason });
}

function showSleepChange(pet: Pet): void {
  checkState(pet);
  refreshMood(pet);
  forceSave(pet);
}
