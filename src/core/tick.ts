/*
 * Runs one tick of the pet's life. Presentation moves first, then the needs, the current screen,
 * evolution, the clock and sleep. The steps share their state through the pet itself, and the few
 * that return early hold back everything after them. Save requests collect as flags on the pet and
 * are handed to the caller only by a tick that reaches its end.
 */
import type { Pet, PetUpdateOptions, PetUpdateResult } from "../data/pet";
import type { PetScreen } from "../data/screens";
import { updateQuestEncounterScene } from "../events/scenes/encounter-scene";
import { updatePlayActivity } from "./activities/play";
import { updatePendingBattleStart } from "./battles/server-starts";
import { updateBattleScene } from "./battles/update";
import { advanceDropping } from "./care/droppings";
import { refreshMood, tickNeedBalloons } from "./care/emotion-balloon";
import { advanceCleaning } from "./care/player-care";
import { simulateVitals } from "./care/vitals";
import { advanceGameClock } from "./clock/game-clock";
import { tickCrossoverDevice } from "./device-lines/crossover-device";
import { updateDailyRoll } from "./device-lines/daily-roll";
import { updateEvolutionAnimation } from "./evolution/start";
import { stepEvolution } from "./evolution/step";
import { REBIRTH_SECONDS } from "./evolution/timing";
import { tickFusionDeviceSleep } from "./fusion/device-state";
import { updateGameEventRuntime } from "./game-events/event-engine";
import { handleAnimationEnd } from "./presentation/actions";
import { updateMovement } from "./presentation/random-walk";
import { advanceTransition, startTransition } from "./presentation/screens";
import { queueSound } from "./presentation/sounds";
import { checkTimeEvents, ensureStageZeroAwake, finalizeAutomaticWake } from "./sleep/sleep-actions";
import { recoverEnergyWhileAsleep } from "./sleep/sleep-recovery";
import { openAlienHostSelection, updateHostSelect } from "./stories/hosts";
import { updateTraining } from "./training/play";
import { updateCoveredTraining } from "./training/start";

const POPUP_SECONDS = 0.5;

/** Per-frame updates of the screens that have one. */
const SCREEN_STEPS: Partial<Record<PetScreen, (pet: Pet, dt: number) => void>> = {
  QUEST_ENCOUNTER: updateQuestEncounterScene,
  ALIEN_HOST_SELECT: updateHostSelect,
  BATTLE: updateBattleScene,
  PLAY: updatePlayActivity,
  TRAINING_EASY: updateTraining,
  TRAINING_MEDIUM: updateTraining,
  TRAINING_HARD: updateTraining,
};

/**
 * Advances the pet by `dt` seconds and returns what the frame loop must do next. The order of the steps is part of
 * the rules: each sees the changes of the previous ones, and a step with a result ends the tick.
 */
export function update(pet: Pet, dt: number, options: PetUpdateOptions = {}): PetUpdateResult {
  // A paused pet gets no time at all: neither its timers nor its animation move, and only the mood
  // is brought up to date.
  if (pet.isPaused) {
    refreshMood(pet);
    return null;
  }
  const { allowEvolutionPresentation = true, allowIdentityTransition = true } = options;
  // Walking can run on a different time step from the rest of the tick; without one it uses `dt`.
  const { movementDeltaSeconds = dt } = options;

  ensureStageZeroAwake(pet);
  tickNeedBalloons(pet, dt);
  pet.evolvedTime += dt;
  animate(pet, dt);
  // While the pet evolves, needs, clock and saving wait, though `evolvedTime` has already grown.
  // Passing 0 instead of `dt` gives the evolution no time while its presentation is not allowed.
  if (pet.isEvolving) return updateEvolutionAnimation(pet, allowEvolutionPresentation ? dt : 0);
  // Opening the selection changes the screen, so the next tick passes this check and reaches
  // `updateHostSelect` through the screen steps.
  if (pet.screen === "GAME" && openAlienHostSelection(pet)) return null;

  simulateVitals(pet, dt);
  tickFusionDeviceSleep(pet, dt);
  updateDailyRoll(pet, dt);
  tickCrossoverDevice(pet, dt);
  refreshMood(pet);

  if (pet.screen === "GAME") updateMovement(pet, movementDeltaSeconds);
  else SCREEN_STEPS[pet.screen]?.(pet, dt);
  updatePendingBattleStart(pet);
  updateCoveredTraining(pet);
  updateGameEventRuntime(pet, dt);

  advanceCleaning(pet, dt);
  advanceHappiness(pet, dt);
  // The timer keeps running while identity transitions are not allowed, so the rebirth is reported
  // by the first tick that allows it. Until then the clock, sleep and saving below are skipped.
  if (pet.isRebirthing) {
    pet.rebirthTimer += dt;
    return pet.rebirthTimer >= REBIRTH_SECONDS && allowIdentityTransition ? { rebirth: true } : null;
  }
  if (allowEvolutionPresentation && allowIdentityTransition) {
    const evolution = stepEvolution(pet);
    // Only `undefined` means that nothing happened; a `null` result also ends the tick.
    if (evolution !== undefined) return evolution;
  }

  advanceGameClock(pet, dt);
  pet._sleepBalloonTimer = Math.max(0, pet._sleepBalloonTimer - dt);
  checkTimeEvents(pet, dt);
  if (recoverEnergyWhileAsleep(pet, dt)) finalizeAutomaticWake(pet, "full_energy");
  advanceDropping(pet, dt);

  return reportSave(pet);
}

/** Advances the animation, the popup and the screen fade, and queues their sounds. */
function animate(pet: Pet, dt: number): void {
  const isNewFrame = pet.currentAnimation?.update(dt) ?? false;
  pet._popupTimer += dt;
  if (pet._popupTimer >= POPUP_SECONDS) {
    pet._popupTimer = 0;
    // Flips between 0 and 1.
    pet._popupIndex = 1 - pet._popupIndex;
  }
  // Once the fade to the game has begun, the direction is no longer 0, which keeps the results
  // from starting it again.
  if (pet.screen === "TRAINING_RESULTS" && pet.transitionDirection === 0) showTrainingResults(pet, dt);
  advanceTransition(pet, dt);
  if (isNewFrame && pet.currentAction === "EATING") queueSound(pet, "Byte");
  // The flag limits the sound to one per hatching and is cleared as soon as another action runs.
  if (pet.currentAction !== "HATCHING") pet._eggSoundPlayed = false;
  else if (!pet._eggSoundPlayed) {
    pet._eggSoundPlayed = true;
    queueSound(pet, "Egg");
  }
  // A battle sets its own poses.
  if (pet.currentAnimation?.finished && pet.screen !== "BATTLE") handleAnimationEnd(pet);
}

function showTrainingResults(pet: Pet, dt: number): void {
  pet.trainingResultTimer = Math.max(0, pet.trainingResultTimer - dt);
  if (pet.trainingResultTimer > 0) return;
  pet.happyEmojiTimer = 0;
  const isReacting = pet.currentAction === "HAPPY" || pet.currentAction === "ANGRY";
  // Ends the reaction early: `animate` checks this flag after the call, so the animation's end is
  // handled in the same tick.
  if (isReacting && pet.currentAnimation) pet.currentAnimation.finished = true;
  startTransition(pet, "GAME");
}

function advanceHappiness(pet: Pet, dt: number): void {
  if (pet.happyEmojiTimer <= 0 && pet.screen !== "TRAINING_RESULTS") return;
  pet.happyEmojiTimer = Math.max(0, pet.happyEmojiTimer - dt);
  pet.happyBounceTimer += dt;
}

function reportSave(pet: Pet): PetUpdateResult {
  // The flags are cleared only here, so a request made in a tick that returned early is reported
  // by a later one.
  if (!pet._needsSave) return null;
  const forceSave = pet._forceSave;
  pet._needsSave = false;
  pet._forceSave = false;
  return { needsSave: true, forceSave };
}
