import type { EventScene, SceneBeat } from "../../data/scenes";
import { isRecord } from "../../shared/records";
import { nonNegative } from "../../shared/stored-values";

/** A beat that waits for input stops the clock this long before its end. */
const HOLD_SECONDS = 0.001;

/** The start of the next beat, or the end of the scene for the last one. */
export function beatEnd(scene: EventScene, beatIndex: number): number {
  const beat = scene.beats?.[beatIndex];
  const start = beat?.at ?? 0;
  const end = scene.beats?.[beatIndex + 1]?.at ?? scene.duration ?? start + 1;
  return Math.max(start + HOLD_SECONDS, end);
}

/** The time at which the clock stops in a beat that waits for input. */
export function beatHold(scene: EventScene, beatIndex: number): number {
  return beatEnd(scene, beatIndex) - HOLD_SECONDS;
}

/** When a beat's text starts typing: after its delay and all timed balloons, but no later than `beatHold`. */
export function dialogueStart(scene: EventScene, beatIndex: number): number {
  const beat = scene.beats?.[beatIndex];
  if (!beat) return 0;
  return Math.min(beat.at + dialogueReadyOffset(beat), beatHold(scene, beatIndex));
}

function dialogueReadyOffset({ dialogue, actors = [] }: SceneBeat): number {
  const balloonEnds = actors
    .map(({ balloon }) => balloon)
    .filter((balloon) => isRecord(balloon) && balloon.duration !== undefined)
    .map((balloon) => nonNegative(balloon?.delay) + nonNegative(balloon?.duration));
  return Math.max(nonNegative(dialogue?.delay), ...balloonEnds);
}
