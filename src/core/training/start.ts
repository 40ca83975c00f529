/*
 * Decides whether a training may start, and by which path. A local training spends energy and
 * draws a random pattern at once, whereas a server-judged one sends a request and takes its
 * pattern from the seed in the answer. Both paths meet in `beginTraining`, which stores the
 * challenge, or null for a local training. An answer that arrives while the pet is covered waits
 * in `_coveredTraining` until a tick finds the screen free.
 */
import { isCrossoverDevicePet } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import type { TrainingChallenge, TrainingRequest } from "../../data/training";
import { errorCode } from "../../shared/errors";
import { clamp } from "../../shared/numbers";
import { randomInt } from "../../shared/random";
import { spendActivityEnergy } from "../care/activity-energy";
import { QUEUE_RESERVE } from "../care/player-care";
import { advanceEncounterOpponent } from "../device-lines/crossover-device";
import { isEnergyShortage } from "../economy/economy";
import { emitGameEvent } from "../game-events/game-events";
import { playAction } from "../presentation/actions";
import { showMenuFeedback, startTransition } from "../presentation/screens";
import { hasCareQueueRoom } from "../queues/care-queue";
import { hasProgressionQueueRoom } from "../queues/progression-queue";
import { prepareForUserAction } from "../sleep/sleep-actions";
import { validateTrainingChallenge } from "./challenge";
import {
  FIRST_TRAINING_STAGE,
  patternIndexFromSeed,
  SHOOT_PATTERNS,
  TRAINING_RULES_VERSION,
} from "./constants";
import { setUpTrainingGame, TRAINING_MODES, type TrainingSetup } from "./game";
import { gameScreenOf, isReadyToTrain } from "./screens";

/** Opens the training menu. The crossover device has only one training and starts it directly. */
export function openTraining(pet: Pet): boolean {
  if (pet.isDead || !hasRoomForTraining(pet)) return false;
  if (!isOldEnough(pet)) {
    playAction(pet, "ANGRY");
    return false;
  }
  prepareForUserAction(pet);
  pet.trainingDifficultyMenuOpen = false;
  // `startSelectedTraining` fixes mode and difficulty for this device, so there is no selection to
  // reset or show.
  if (isCrossoverDevicePet(pet)) return startSelectedTraining(pet);
  pet.trainingMode = 0;
  pet.screen = "TRAINING_SELECT";
  return true;
}

/** Starts the selected training, requesting a challenge first if the server judges it. */
export function startSelectedTraining(pet: Pet): boolean {
  if (!isOldEnough(pet)) return false;
  const isTwoPhase = isCrossoverDevicePet(pet);
  // An index outside `TRAINING_MODES` falls back to "easy", and a difficulty outside 0 to 2 is
  // pulled to the nearer end.
  const mode = isTwoPhase ? "zurgo" : (TRAINING_MODES[pet.trainingMode] ?? "easy");
  const difficulty = isTwoPhase ? 1 : clamp(pet.trainingDifficulty, 0, 2);
  // This path leaves before any energy is spent. Readiness is checked when the answer arrives,
  // since the pet may fall asleep or enter a battle meanwhile.
  if (isJudgedByServer(pet))
    return requestTraining(pet, { mode, difficulty, rulesVersion: TRAINING_RULES_VERSION });

  if (!isReadyToTrain(pet)) return false;
  // Spending comes after the other checks, so a refused start costs nothing.
  if (!spendActivityEnergy(pet)) {
    showMenuFeedback(pet, "NO_ENERGY");
    return false;
  }
  advanceEncounterOpponent(pet);
  const pattern = randomInt(pet.environment.random, 0, SHOOT_PATTERNS.length - 1);
  beginTraining(pet, { mode, difficulty, pattern }, null);
  return true;
}

/**
 * Starts a server-issued training, once the screen can be seen. Returns false if the pet is busy; the challenge then
 * stays in the journal.
 */
export function startAuthorizedTraining(pet: Pet, response: unknown): boolean {
  // Clearing the slot before the checks below means that a waiting response is tried once after
  // uncovering, not again on each tick if the pet is busy or the challenge is rejected.
  pet._coveredTraining = pet.isCovered ? response : null;
  if (pet.isCovered) return false;
  if (pet.stage < FIRST_TRAINING_STAGE || !isReadyToTrain(pet)) return false;
  const challenge = validateTrainingChallenge(response);
  const { mode, difficulty, seed } = challenge;
  // Both sides must agree: a "zurgo" challenge needs a crossover pet, and a crossover pet accepts
  // no other mode.
  if ((mode === "zurgo") !== isCrossoverDevicePet(pet)) {
    throw new Error("Training challenge does not match the selected mode");
  }
  beginTraining(pet, { mode, difficulty, pattern: patternIndexFromSeed(seed) }, challenge);
  return true;
}

/** Runs every tick. */
export function updateCoveredTraining(pet: Pet): void {
  if (pet._coveredTraining && !pet.isCovered) startAuthorizedTraining(pet, pet._coveredTraining);
}

function requestTraining(pet: Pet, request: TrainingRequest): boolean {
  // A repeated press counts as accepted but sends no second request.
  if (pet._trainingAuthorizationPending) return true;
  if (!pet.requestTrainingAuthorization) {
    showMenuFeedback(pet, "ONLINE REQUIRED");
    return false;
  }
  pet._trainingAuthorizationPending = true;
  // Elsewhere the pressed card says so.
  if (pet.screen !== "TRAINING_SELECT") showMenuFeedback(pet, "WAIT", Number.POSITIVE_INFINITY);
  pet
    .requestTrainingAuthorization(request)
    .then((challenge) => {
      pet.menuFeedback = null;
      startAuthorizedTraining(pet, challenge);
    })
    .catch((error) => showMenuFeedback(pet, lacksEnergy(error) ? "NO_ENERGY" : "ONLINE REQUIRED"))
    .finally(() => {
      // Runs after success and failure alike; a flag left set would block every later request.
      pet._trainingAuthorizationPending = false;
    });
  return true;
}

function beginTraining(pet: Pet, setup: TrainingSetup, challenge: TrainingChallenge | null): void {
  setUpTrainingGame(pet, setup);
  pet._trainingChallenge = challenge;
  // A local training gets null here as well, so challenge and transcript are either both present
  // or both null.
  pet._trainingTranscript = challenge && { events: [] };
  pet._trainingCompletionPending = false;
  // The screen depends on `trainingMode`, so `setUpTrainingGame` has to run before this line.
  startTransition(pet, gameScreenOf(pet.trainingMode));
  playAction(pet, "TRAINING");
  const { trainingMode: mode, trainingDifficulty: difficulty } = pet;
  emitGameEvent(pet, "training.started", { mode, difficulty }, { recordAuthority: !challenge });
}

/** Only local trainings need room in the sync queues; server-judged ones are applied immediately. */
function hasRoomForTraining(pet: Pet): boolean {
  const reserve = { reserve: QUEUE_RESERVE };
  // Both queues must have room beyond the reserve. If either lacks it, both are marked for
  // syncing.
  if (isJudgedByServer(pet) || (hasCareQueueRoom(pet, reserve) && hasProgressionQueueRoom(pet, reserve)))
    return true;
  pet._careSyncRequired = true;
  pet._progressionSyncRequired = true;
  showMenuFeedback(pet, "ONLINE REQUIRED");
  return false;
}

function isOldEnough(pet: Pet): boolean {
  if (pet.stage >= FIRST_TRAINING_STAGE) return true;
  showMenuFeedback(pet, "STAGE II");
  return false;
}

function isJudgedByServer(pet: Pet): boolean {
  // Without the hook, or if it returns undefined, the training is local.
  return pet.shouldAuthorizeTraining?.() ?? false;
}

function lacksEnergy(error: unknown): boolean {
  return errorCode(error) === "NOT_ENOUGH_ENERGY" || isEnergyShortage(error);
}
