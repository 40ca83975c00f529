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
  /** Nobody can have played it in less time. */
  durationMs: number;
}

/** Plays a training again from its inputs. What the game would not have taken at its time has no effect. */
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
