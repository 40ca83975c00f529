import type { Pet } from "../../data/pet";
import type { TrainingAction, TrainingInput } from "../../data/training";
import { playAction } from "../presentation/actions";
import { showMenuFeedback, startTransition } from "../presentation/screens";
import { queueSound } from "../presentation/sounds";
import { MAX_TRANSCRIPT_EVENTS } from "./constants";
import { acceptsTrainingInput, advanceTrainingGame, applyTrainingInput } from "./game";
import { finishTraining, retryCompletion } from "./results";
import { gameScreenOf } from "./screens";

/** A longer frame was a pause, such as a call on the phone, and the game waits for the player. */
const LONGEST_FRAME_SECONDS = 0.25;

/** One frame of a training screen; the game stands still while the screen fades. */
export function updateTraining(pet: Pet, dt: number): void {
  if (pet.transitionDirection !== 0) return;
  if (pet.trainingAction) {
    const frameMs = Math.min(dt, LONGEST_FRAME_SECONDS) * 1000;
    playUntil(pet, pet._trainingProtocolElapsedMs + frameMs);
  } else if (pet._trainingChallenge) {
    retryCompletion(pet, dt);
  }
}

/** Enters what the player does. False when the game takes no such input at the moment; then it is not recorded. */
export function enterTrainingInput(
  pet: Pet,
  type: TrainingInput["type"],
  value?: TrainingInput["value"],
): boolean {
  if (pet.transitionDirection !== 0 || !acceptsTrainingInput(pet, type)) return false;
  const { _trainingTranscript: transcript } = pet;
  if (transcript) {
    const { events } = transcript;
    if (events.length >= MAX_TRANSCRIPT_EVENTS) {
      showMenuFeedback(pet, "ONLINE REQUIRED");
      return false;
    }
    // No two inputs share a millisecond: the second one waits for the next.
    const offsetMs = Math.max(
      Math.floor(pet._trainingProtocolElapsedMs),
      (events.at(-1)?.offsetMs ?? -1) + 1,
    );
    playUntil(pet, offsetMs);
    if (!acceptsTrainingInput(pet, type)) return false;
    events.push({ sequence: events.length + 1, offsetMs, type, ...(value && { value }) });
  }
  applyTrainingInput(pet, { type, value });
  followGame(pet);
  return true;
}

function playUntil(pet: Pet, untilMs: number): void {
  advanceTrainingGame(pet, untilMs);
  followGame(pet);
}

/** Lets the creature show what its game has come to. */
function followGame(pet: Pet): void {
  const { trainingAction } = pet;
  if (!trainingAction) {
    finishTraining(pet);
    return;
  }
  if (trainingAction !== pet.currentAction) showTrainingAction(pet, trainingAction);
  const screen = gameScreenOf(pet.trainingMode);
  if (screen !== pet.screen) startTransition(pet, screen);
}

function showTrainingAction(pet: Pet, action: TrainingAction): void {
  if (!action.startsWith("TRAINING_")) {
    playAction(pet, action);
    return;
  }
  playAction(pet, "ATTACK");
  pet.currentAction = action;
  queueSound(pet, "Training");
}
