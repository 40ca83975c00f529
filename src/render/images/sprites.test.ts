/*
 * Checks centring and whole-pixel rounding in `fitIntoSquare`.
 */
import { expect, it } from "vitest";
import { fitIntoSquare } from "./sprites";

// At 300 × 1 the height would round to 0, so it is held at 1.
it.each([
  [32, 16, { x: 5, y: 11, w: 16, h: 8 }],
  [8, 16, { x: 9, y: 7, w: 8, h: 16 }],
  [300, 1, { x: 5, y: 14, w: 16, h: 1 }],
])("fits an image of %i × %i", (width, height, box) => {
  expect(fitIntoSquare({ width, height }, 5.5, 7, 16)).toEqual(box);
});
