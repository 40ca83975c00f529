import { clamp } from "../../shared/numbers";

/** Converts a wheel delta to a scroll step: multiplied by `scale`, then clamped to `min`..`max` pixels. */
export interface WheelScale {
  scale: number;
  min: number;
  max: number;
}

export function wheelStep(deltaY: number, { scale, min, max }: WheelScale): number {
  return Math.sign(deltaY) * clamp(Math.abs(deltaY) * scale, min, max);
}
