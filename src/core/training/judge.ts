import type { TrainingChallenge, TrainingOutcome, TrainingTranscript } from "../../data/training";
import { patternIndexFromSeed } from "./constants";
import {
  acceptsTrainingInput,
  advanceTrainingGame,
  applyTrainingInput,
  newTrainingGame,
  setUpTrainingGame,
  trainingOutcomeOf,
} from "./game";

export interface TrainingVerdict {
  success: boolean;
  outcome: TrainingOutcome;
  /** The game's duration, and so the minimum real time needed to play it. */
  durationMs: number;
}

/** Replays a training from its transcript. Inputs that the game would not have accepted at their time are ignored. */
export function judgeTraining(
  { mode, difficulty, seed }: Pick<TrainingChallenge, "mode" | "difficulty" | "seed">,
  { events }: TrainingTranscript,
): TrainingVerdict {
  const game = newTrainingGame();
  setUpTrainingGame(game, { mode, difficulty, pattern: patternIndexFromSeed(seed) });
  for (const event of events) {
    advanceTrainingGame(game, event.offsetMs);
    if (acceptsTrainingInput(game, event.type)) applyTrainingInput(game, event);
  }
  advanceTrainingGame(game, Number.POSITIVE_INFINITY);
  const outcome = trainingOutcomeOf(game);
  return { success: outcome === "success", outcome, durationMs: game._trainingProtocolElapsedMs };
}
