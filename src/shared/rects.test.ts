/*
 * Runs the same points through both hit tests, which may differ only on the right and bottom
 * edges.
 */
import { expect, it } from "vitest";
import { insideRect, insideRectClosed } from "./rects";

// The rectangle spans x 10 to 15 and y 20 to 23. NaN fails every comparison, so it counts as
// outside.
it.each([
  { at: "the top left corner", x: 10, y: 20, halfOpen: true, closed: true },
  { at: "the last point inside", x: 14.9, y: 22.9, halfOpen: true, closed: true },
  { at: "the right edge", x: 15, y: 21, halfOpen: false, closed: true },
  { at: "the bottom edge", x: 12, y: 23, halfOpen: false, closed: true },
  { at: "left of it", x: 9.9, y: 21, halfOpen: false, closed: false },
  { at: "below it", x: 12, y: 23.1, halfOpen: false, closed: false },
  { at: "no point at all", x: Number.NaN, y: 21, halfOpen: false, closed: false },
])("hit-tests $at", ({ x, y, halfOpen, closed }) => {
  const rect = { x: 10, y: 20, w: 5, h: 3 };
  expect(insideRect(rect, x, y)).toBe(halfOpen);
  expect(insideRectClosed(rect, x, y)).toBe(closed);
});
