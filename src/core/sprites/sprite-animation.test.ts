/*
 * Checks that a sprite animation carries time across frames and loops.
 */
import { expect, it } from "vitest";
import { SpriteAnimation } from "./sprite-animation";

const clip = { x: 0, y: 0, w: 16, h: 16 };

it("advances several frames in one update and keeps looping after it finishes", () => {
  const animation = new SpriteAnimation("walking", [
    { clip, duration: 0.5 },
    { clip, duration: 1 },
  ]);
  expect([animation.update(0), animation.update(0.4), animation.update(0.1)]).toEqual([false, false, true]);
  expect([animation.currentFrameIndex, animation.finished]).toEqual([1, false]);

  // The 2.6 seconds cross three frame ends: 1.6 remain after the second frame, 1.1 after the
  // first, 0.1 after the second again.
  expect(animation.update(2.6)).toBe(true);
  expect([animation.currentFrameIndex, animation.finished]).toEqual([0, true]);
  expect(animation.timeInCurrentFrame).toBeCloseTo(0.1);
});
