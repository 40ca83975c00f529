import type { EmotionBalloon } from "../data/pet-fields";

const FRAME_MS = 250;
const FRAMES = 4;

/** The column of the balloon sheet at this moment. */
export function balloonFrameAt(ms: number): number {
  return Math.floor(ms / FRAME_MS) % FRAMES;
}

export function neutralBalloon(now: number): EmotionBalloon {
  return {
    type: "neutral",
    emotion: 0,
    intensity: 0,
    priority: 0,
    source: "neutral",
    frame: balloonFrameAt(now),
    visible: false,
  };
}
