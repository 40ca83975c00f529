import type { EventScene, SceneBeat } from "../../data/scenes";
import { isRecord } from "../../shared/records";
import { nonNegative } from "../../shared/stored-values";

/** A beat that waits for the player holds the clock this long before its end. */
const HOLD_SECONDS = 0.001;

/** When a beat gives way to the next one; the last beat lasts as long as the scene. */
export function beatEnd(scene: EventScene, beatIndex: number): number {
  const beat = scene.beats?.[beatIndex];
  const start = beat?.at ?? 0;
  const end = scene.beats?.[beatIndex + 1]?.at ?? scene.duration ?? start + 1;
  return Math.max(start + HOLD_SECONDS, end);
}

/** The last moment that the clock shows in a beat that waits for the player. */
export function beatHold(scene: EventScene, beatIndex: number): number {
  return beatEnd(scene, beatIndex) - HOLD_SECONDS;
}

/**
 * When the text of a beat appears and begins to type itself: after its delay and after every balloon that ends,
 * but never later than the clock of a waiting beat can reach.
 */
export function dialogueStart(scene: EventScene, beatIndex: number): number {
  const beat = scene.beats?.[beatIndex];
  if (!beat) return 0;
  return Math.min(beat.at + quietSeconds(beat), beatHold(scene, beatIndex));
}

function quietSeconds({ dialogue, actors = [] }: SceneBeat): number {
  const balloonEnds = actors
    .map(({ balloon }) => balloon)
    .filter((balloon) => isRecord(balloon) && balloon.duration !== undefined)
    .map((balloon) => nonNegative(balloon?.delay) + nonNegative(balloon?.duration));
  return Math.max(nonNegative(dialogue?.delay), ...balloonEnds);
}
