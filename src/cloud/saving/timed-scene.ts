/*
 * Answers from two pet fields, the screen and the current action, and one match among three checks
 * is enough.
 */
import { isTrainingGame } from "../../core/training/screens";
import type { Pet } from "../../data/pet";

const TIMED_SCREENS: ReadonlySet<string> = new Set(["BATTLE", "TRAINING_RESULTS"]);

const TIMED_ACTIONS: ReadonlySet<string> = new Set([
  "EATING",
  "HAPPY",
  "ANGRY",
  "ATTACK",
  "BATTLE_WALKING",
  "EVOLVING",
  "HATCHING_FINAL",
  "TRAINING",
  "TRAINING_POWER_ATTACK",
  "TRAINING_TIMING_ATTACK",
]);

/** Whether even a brief stall would be visible right now. */
export function isInTimedScene({ screen, currentAction }: Pick<Pet, "screen" | "currentAction">): boolean {
  // "TRAINING_RESULTS" counts whatever the action is, and "EATING" counts on every screen.
  return isTrainingGame(screen) || TIMED_SCREENS.has(screen) || TIMED_ACTIONS.has(currentAction);
}
