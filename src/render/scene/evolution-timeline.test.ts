/*
 * Pins the evolution timeline at chosen seconds: the animation state, the clip in the effect sheet
 * and the background fades. The intro ends at 0.9 s, the charge at 1.26 s and the frames at 2.79
 * s, and the rows sit around these limits.
 */
import { expect, it } from "vitest";
import {
  getEvolutionAnimationFrame,
  getEvolutionBackgroundFade,
  getEvolutionFrameClip,
} from "./evolution-timeline";

// At 1.9 s, floor((1.9 - 1.26) / 0.09) gives frame 7, and (7 - 2) / 10 puts the morph halfway.
it.each([
  [0.5, { phase: "intro", glowStrength: 0, effectVisible: false }],
  [1.08, { phase: "charging", chargeProgress: 0.5, glowStrength: 0.5, effectVisible: false }],
  [1.27, { phase: "animating", frameIndex: 0, glowStrength: 1, morphProgress: 0, effectVisible: true }],
  [1.55, { frameIndex: 3, morphProgress: 0.02447 }],
  [1.9, { frameIndex: 7, morphProgress: 0.5, glowStrength: 1 }],
  [2.36, { frameIndex: 12, morphProgress: 1, glowStrength: 0.85355 }],
  [2.75, { phase: "animating", frameIndex: 16, glowStrength: 0, effectVisible: false }],
  [2.8, { phase: "post", glowStrength: 0, morphProgress: 1, effectVisible: false }],
])("after %f s the pet is at %o", (seconds, expected) => {
  const frame: Record<string, unknown> = { ...getEvolutionAnimationFrame(seconds) };
  for (const [field, value] of Object.entries(expected)) {
    if (typeof value === "number") expect(frame[field], field).toBeCloseTo(value, 4);
    else expect(frame[field], field).toBe(value);
  }
});

it("reads the effect sheet row by row and holds the last frame", () => {
  // 130 does not divide by 4, so the cell height is rounded down to 32. Frame 16 lies past the
  // sheet and reads cell 15.
  const sheet = { width: 128, height: 130 };
  expect(getEvolutionFrameClip(6, sheet)).toEqual({ x: 64, y: 32, w: 32, h: 32 });
  expect(getEvolutionFrameClip(16, sheet)).toEqual({ x: 96, y: 96, w: 32, h: 32 });
});

// 3.015 s is 0.225 s into the outro, half of a 0.45 s fade.
it.each([
  [0, "normal", 0],
  [0.45, "evolution", 1],
  [0.9, "evolution", 0],
  [2, "evolution", 0],
  [3.015, "evolution", 0.5],
  [3.25, "normal", 1],
  [5, "normal", 0],
])("after %f s shows the %s background with black alpha %f", (seconds, background, alpha) => {
  const fade = getEvolutionBackgroundFade(seconds);
  expect(fade.background).toBe(background);
  expect(fade.blackAlpha).toBeCloseTo(alpha, 1);
});
