import type { Pet } from "../../data/pet";
import type { TrainingAction, TrainingInput } from "../../data/training";
import { playAction } from "../presentation/actions";
import { showMenuFeedback, startTransition } from "../presentation/screens";
import { queueSound } from "../presentation/sounds";
import { MAX_TRANSCRIPT_EVENTS } from "./constants";
import { acceptsTrainingInput, advanceTrainingGame, applyTrainingInput } from "./game";
import { finishTraining, retryCompletion } from "./results";
import { gameScreenOf } from "./screens";

/** Longer frames are interruptions, such as a phone call, and must not run the game on without the player. */
const MAX_FRAME_SECONDS = 0.25;

/** Advances a training screen by one frame. The game is paused during screen fades. */
export function updateTraining(pet: Pet, dt: number): void {
  if (pet.transitionDirection !== 0) return;
  if (pet.trainingAction) {
    const frameMs = Math.min(dt, MAX_FRAME_SECONDS) * 1000;
    playUntil(pet, pet._trainingProtocolElapsedMs + frameMs);
  } else if (pet._trainingChallenge) {
    retryCompletion(pet, dt);
  }
}

/** Records and applies an input. Returns false, recording nothing, if the game does not accept it right now. */
export function recordTrainingInput(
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
    // Offsets must strictly increase, so a second input in the same millisecond moves to the next one.
    const offsetMs = Math.max(
      Math.floor(pet._trainingProtocolElapsedMs),
      (events.at(-1)?.offsetMs ?? -1) + 1,
    );
    playUntil(pet, offsetMs);
    if (!acceptsTrainingInput(pet, type)) return false;
    events.push({ sequence: events.length + 1, offsetMs, type, ...(value && { value }) });
  }
  applyTrainingInput(pet, { type, value });
  syncWithGame(pet);
  return true;
}

function playUntil(pet: Pet, untilMs: number): void {
  advanceTrainingGame(pet, untilMs);
  syncWithGame(pet);
}

/** Syncs the pet's animation and screen with the game state, and finishes a game that is over. */
function syncWithGame(pet: Pet): void {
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
