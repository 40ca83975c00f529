import type { Timed } from "../../data/battle-scene";
import { clamp } from "../../shared/numbers";

/** The duration of one frame of an effect. */
const EFFECT_FRAME_SECONDS = 0.09;

export function elapsedOf({ timer, duration }: Timed): number {
  return Math.max(0, duration - timer);
}

/** Runs from 0 to 1 while the timer counts down. */
export function progressOf({ timer, duration }: Timed): number {
  return 1 - clamp(timer / duration, 0, 1);
}

export function frameAt(seconds: number, frameSeconds = EFFECT_FRAME_SECONDS): number {
  return Math.floor(Math.max(0, seconds) / frameSeconds);
}
