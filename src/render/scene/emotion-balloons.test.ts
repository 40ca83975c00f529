/*
 * Checks balloon placement for a 32-pixel pet and a 32-pixel balloon on a square screen of 96
 * pixels, where only the pet's x, the side and the emotion vary.
 */
import { expect, it } from "vitest";
import { BalloonEmotion } from "../../core/care/emotion-balloon";
import { placeEmotionBalloon } from "./emotion-balloons";

const { HUNGRY, SLEEPING, CONFUSION } = BalloonEmotion;

// At x 64 the right place would be 64 + 32 - 4 = 92 and end at 124, so the left place, 36, is
// used.
it.each([
  ["in front of the head", 32, "right", HUNGRY, { x: 60, y: 16, flipBase: true }],
  ["on the left", 32, "left", HUNGRY, { x: 4, y: 16, flipBase: false }],
  ["on the free side at the edge", 64, "right", HUNGRY, { x: 36, y: 16, flipBase: false }],
  ["left of the middle when sleeping", 32, "right", SLEEPING, { x: 20, y: 16, flipBase: false }],
  ["over the head when confused", 32, "right", CONFUSION, { x: 32, y: 0, flipBase: false }],
] as const)("is placed %s", (_, x, side, emotion, place) => {
  const sprite = { x, y: 32, w: 32, h: 32 };
  const screen = { width: 96, height: 96 };
  expect(placeEmotionBalloon({ sprite, balloonSize: 32, emotion, side, screen })).toEqual(place);
});
