import { isCrossoverDevicePet } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import { playerSecondsOfDay } from "../clock/game-clock";
import { FATAL_CARE_MISTAKES } from "../device-lines/crossover-device";
import { ONE_CHANCE_STAGE } from "../evolution/step";
import { catchUpSleepOffline } from "../sleep/sleep-recovery";
import { advanceDropping, MAX_DROPPINGS } from "./droppings";
import { switchDecayMode } from "./heart-drop";
import { checkDeathTimers, INJURY_LIMIT, simulateVitalsTick } from "./vitals";

/**
 * Runs the pet through a time in which the game was closed: sleep, vitals, droppings, calls and sickness, but no
 * game events. The pet never dies unseen. Returns false for an egg or a dead pet, which stand still.
 */
export function liveTimeAway(pet: Pet, from: number, to: number): boolean {
  if (pet.stage <= 0 || pet.isDead || !(to > from)) return false;
  const { gameEventRuntime: runtime, _pendingProgressionEvents: events, _progressionEventSequence } = pet;
  const maxInjuries = Math.max(pet.injuryCount, INJURY_LIMIT - 1);
  const maxMistakes = mistakesCanKill(pet) ? Math.max(pet.careMistakes, FATAL_CARE_MISTAKES - 1) : Infinity;
  pet.gameEventRuntime = null;
  pet._pendingProgressionEvents = [];
  switchDecayMode(pet, "closed");

  catchUpSleepOffline(pet, from, to, (dt) => {
    if (isFullyNeglected(pet)) return checkDeathTimers(pet, dt, "closed");
    simulateVitalsTick(pet, dt, "closed");
    advanceDropping(pet, dt);
  });

  switchDecayMode(pet, "open");
  pet.injuryCount = Math.min(pet.injuryCount, maxInjuries);
  pet.careMistakes = Math.min(pet.careMistakes, maxMistakes);
  pet.evolvedTime += (to - from) / 1000;
  if (pet.gameClockMode !== "manual") pet._ageTimer = playerSecondsOfDay(pet, to);
  // The mistakes are counted here and now, so there is nothing to report.
  Object.assign(pet, {
    gameEventRuntime: runtime,
    _pendingProgressionEvents: events,
    _progressionEventSequence,
  });
  return true;
}

function mistakesCanKill(pet: Pet): boolean {
  return isCrossoverDevicePet(pet) && pet.stage >= ONE_CHANCE_STAGE;
}

/** Nothing is left to lose, so further neglect is not counted. */
function isFullyNeglected({ hunger, strength, careScore, conditionHearts, poopCount, isSick }: Pet): boolean {
  return hunger + strength + careScore + conditionHearts <= 0 && poopCount >= MAX_DROPPINGS && isSick;
}
