import type { PetAction, PetScreen } from "../../data/screens";
import { clamp } from "../../shared/numbers";

const FAST = 60;
const SLOW = 30;
/** A display is never exactly on time. */
const TOLERANCE_MS = 2;
const LONGEST_MOVE_SECONDS = 0.1;

const FAST_SCREENS: ReadonlySet<string> = new Set<PetScreen>(["BATTLE", "BATTLE_INTRO", "PLAY"]);

export interface FrameContent {
  screen?: PetScreen;
  isEvolving?: boolean;
  isRebirthing?: boolean;
  currentAction?: PetAction | null;
  isDragging?: boolean;
}

/** The least time between two frames. Whatever moves gets the full pace. */
export function frameWaitMs(content: FrameContent): number {
  const { screen = "GAME", isEvolving, isRebirthing, currentAction, isDragging } = content;
  const moves = isEvolving || isRebirthing || currentAction || isDragging;
  const isFast = moves || FAST_SCREENS.has(screen) || screen.startsWith("TRAINING_");
  return 1000 / (isFast ? FAST : SLOW) - TOLERANCE_MS;
}

/** How long the creature walks in a frame: not while nobody looks, and never far at once. */
export function movementSeconds(elapsed: number, isWatched: boolean): number {
  return isWatched ? clamp(elapsed, 0, LONGEST_MOVE_SECONDS) : 0;
}
