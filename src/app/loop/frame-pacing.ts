import type { PetAction, PetScreen } from "../../data/screens";
import { clamp } from "../../shared/numbers";

const FAST_FPS = 60;
const SLOW_FPS = 30;
/** Animation frames can arrive slightly early. */
const TOLERANCE_MS = 2;
const MAX_MOVE_SECONDS = 0.1;

const FAST_SCREENS: ReadonlySet<string> = new Set<PetScreen>(["BATTLE", "BATTLE_INTRO", "PLAY"]);

export interface FrameContent {
  screen?: PetScreen;
  isEvolving?: boolean;
  isRebirthing?: boolean;
  currentAction?: PetAction | null;
  isDragging?: boolean;
}

/** The minimum time between frames. Anything that moves gets the full frame rate. */
export function frameWaitMs(content: FrameContent): number {
  const { screen = "GAME", isEvolving, isRebirthing, currentAction, isDragging } = content;
  const moves = isEvolving || isRebirthing || currentAction || isDragging;
  const isFast = moves || FAST_SCREENS.has(screen) || screen.startsWith("TRAINING_");
  return 1000 / (isFast ? FAST_FPS : SLOW_FPS) - TOLERANCE_MS;
}

/** The games in which the moment of a tap counts. */
const TIMED_SCREENS: ReadonlySet<string> = new Set<PetScreen>([
  "PLAY",
  "TRAINING_EASY",
  "TRAINING_MEDIUM",
  "TRAINING_HARD",
]);

export function isTimedScreen(screen: PetScreen = "GAME"): boolean {
  return TIMED_SCREENS.has(screen);
}

/** The movement time step: zero while the player is not watching, and capped so that the pet never jumps. */
export function clampFrameDelta(elapsed: number, isWatched: boolean): number {
  return isWatched ? clamp(elapsed, 0, MAX_MOVE_SECONDS) : 0;
}
