/*
 * Takes a finished game to its results screen, by one of two paths. A game without a challenge is
 * scored and rewarded on the spot. A game with one is submitted with its transcript, and the
 * server's receipt decides what is shown; the challenge stays on the pet until a result or a final
 * failure clears it, and retries depend on that. `_trainingCompletionPending` keeps submissions
 * from overlapping.
 */
import type { Pet } from "../../data/pet";
import type { TrainingChallenge } from "../../data/training";
import { isRetryableFailure } from "../../shared/errors";
import { copyData, isRecord } from "../../shared/records";
import { trimmedText } from "../../shared/stored-values";
import { emitGameEvent } from "../game-events/game-events";
import { playAction } from "../presentation/actions";
import { showMenuFeedback, startTransition } from "../presentation/screens";
import { queueSound } from "../presentation/sounds";
import { TRAINING_RESULT_SECONDS } from "./constants";
import { applyTrainingResult } from "./gains";
import { TRAINING_MODES, trainingOutcomeOf } from "./game";
import { isReadyToTrain, isTraining } from "./screens";

const RETRY_SECONDS = 3;

/** Applies the result of a finished game, or submits it to the server if the server issued it. */
export function finishTraining(pet: Pet): void {
  if (pet._trainingChallenge) {
    void submitTrainingTranscript(pet, pet._trainingChallenge);
    return;
  }
  // Must be read before `showResults`, which resets the phase that tells "partial" from "failure"
  // in the two-phase training.
  const outcome = trainingOutcomeOf(pet);
  const success = outcome === "success";
  applyTrainingResult(pet, outcome, pet.environment.random);
  showResults(pet, success);
  const { trainingMode: mode, trainingDifficulty: difficulty } = pet;
  emitGameEvent(pet, "training.completed", { success, result: outcome, mode, difficulty });
}

/** Retries a failed submission after a delay. The journaled idempotency key prevents it from counting twice. */
export function retryCompletion(pet: Pet, dt: number): void {
  if (!pet._trainingChallenge || pet._trainingCompletionPending) return;
  // The game is over, so its pause timer is free to count down to the next attempt, in seconds.
  pet.trainingPauseTimer -= dt;
  if (pet.trainingPauseTimer <= 0) void submitTrainingTranscript(pet, pet._trainingChallenge);
}

/**
 * Shows the server's result; the gains arrive separately, with the pet's new state. Returns false if there is no
 * challenge, and throws if the receipt has no result.
 */
export function presentAuthoritativeTrainingResult(
  pet: Pet,
  receipt: unknown,
  sent: TrainingChallenge | null = null,
): boolean {
  // The pet's challenge may have been cleared while the request was under way; the one that was
  // sent then stands in for it.
  const challenge = pet._trainingChallenge ?? sent;
  if (!challenge) return false;
  // Read before anything is cleared, so a receipt without a result throws with the challenge still
  // in place.
  const { success, result } = readServerResult(receipt);
  clearChallenge(pet);
  // If the pet is busy elsewhere, the results screen is skipped, but the event is still emitted.
  if (isTraining(pet) || isReadyToTrain(pet)) showResults(pet, success);
  const { mode: name, difficulty } = challenge;
  const mode = name === "zurgo" ? name : TRAINING_MODES.indexOf(name);
  emitGameEvent(pet, "training.completed", { success, result, mode, difficulty }, { recordAuthority: false });
  return true;
}

async function submitTrainingTranscript(pet: Pet, challenge: TrainingChallenge): Promise<void> {
  // Set before the first await, so the next frame's `retryCompletion` already sees it and does not
  // submit again.
  pet._trainingCompletionPending = true;
  pet.currentAction = "TRAINING_SYNC";
  showMenuFeedback(pet, "SYNCING");
  // A cleared challenge does not count as another one: the answer is still shown. Only a newer
  // training makes it outdated.
  const hasOtherChallenge = () =>
    pet._trainingChallenge !== null && pet._trainingChallenge.id !== challenge.id;
  try {
    const transcript = copyData(pet._trainingTranscript ?? { events: [] });
    const receipt = await pet.completeTrainingAuthorization?.({ challenge, transcript });
    if (!hasOtherChallenge()) presentAuthoritativeTrainingResult(pet, receipt, challenge);
  } catch (error) {
    // An error is dropped if its challenge is no longer the current one, so it cannot end a newer
    // training.
    if (pet._trainingChallenge?.id === challenge.id) failCompletion(pet, error);
  }
}

function failCompletion(pet: Pet, error: unknown): void {
  // Keeps the challenge and transcript, so that `retryCompletion` sends the same game again after
  // the delay. Other errors give the training up without a result.
  if (isRetryableFailure(error)) {
    pet._trainingCompletionPending = false;
    pet.trainingPauseTimer = RETRY_SECONDS;
    showMenuFeedback(pet, "SYNC PENDING");
    return;
  }
  clearChallenge(pet);
  startTransition(pet, "GAME");
  showMenuFeedback(pet, "ONLINE REQUIRED");
}

function clearChallenge(pet: Pet): void {
  pet._trainingChallenge = null;
  pet._trainingTranscript = null;
  pet._trainingAuthorizationPending = false;
  pet._trainingCompletionPending = false;
}

function showResults(pet: Pet, success: boolean): void {
  pet.zurgoTrainingPhase = 0;
  pet.trainingImpactTimer = 0;
  pet.happyEmojiTimer = 0;
  pet.happyBounceTimer = 0;
  playAction(pet, success ? "HAPPY" : "ANGRY");
  if (success) queueSound(pet, "Happy");
  pet.screen = "TRAINING_RESULTS";
  pet.trainingResultTimer = TRAINING_RESULT_SECONDS;
}

/** The result is either at the top level of the response or in one of its nested records. */
function readServerResult(receipt: unknown): { success: boolean; result: string } {
  const response = isRecord(receipt) ? receipt : {};
  const parts = [response, response.challenge, response.receipt, response.training];
  // Takes the first `result` that is a record, with the top level first. If its `success` is not a
  // boolean, the later places are not tried and the receipt is rejected.
  const result = parts.map((part) => isRecord(part) && part.result).find(isRecord);
  if (typeof result?.success !== "boolean") throw new Error("Training receipt has no authoritative result");
  const { success, outcome, result: name } = result;
  // The name comes from `outcome`, then from `result`, and otherwise from the flag: a bare {
  // success: true } gives "success".
  return { success, result: trimmedText(outcome) || trimmedText(name) || (success ? "success" : "failure") };
}
