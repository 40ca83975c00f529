/*
 * Pins down how a sprite's size follows from its clip, the screen and the box it is drawn in.
 */
import { expect, it } from "vitest";
import { type SpriteBoxOptions, spriteClipSize, spriteDisplaySize, spriteDrawBox } from "./sprite-sizing";

// A side of 48 is three cells of 16 and counts as a strip, whereas 32 is below that limit and
// counts as one large cell.
it.each([
  [{ w: 48, h: 16 }, 16],
  [{ w: 32, h: 32 }, 32],
  [{ w: 240, h: 16 }, 16],
  [undefined, 16],
])("measures one cell of %j as %i pixels", (clip, size) => {
  expect(spriteClipSize(clip, { spriteSize: 16 })).toBe(size);
});

it("caps a pet at its share of the screen", () => {
  const screen = { width: 96, height: 96, scale: 2 };
  expect(spriteDisplaySize({ ...screen, clip: { w: 16, h: 16 } })).toBe(32);
  // The cap is 96 × 0.58, rounded down to 55.
  expect(spriteDisplaySize({ ...screen, clip: { w: 60, h: 60 } })).toBe(55);
});

// The 16-pixel cell wants to be 32. A 28-pixel limit holds one whole cell, so dx is 5 + (28 - 16)
// / 2 = 11. A 10-pixel limit holds none.
it.each<[string, SpriteBoxOptions, { drawSize: number; dx: number; dy: number }]>([
  ["doubles a cell where it fits", {}, { drawSize: 32, dx: 5, dy: 7 }],
  ["keeps whole pixels", { width: 28, height: 30 }, { drawSize: 16, dx: 11, dy: 14 }],
  ["overflows the box rather than shrinking", { width: 10, height: 10 }, { drawSize: 16, dx: 2, dy: 4 }],
  ["shrinks if allowed", { width: 10, height: 10, allowDownscale: true }, { drawSize: 10, dx: 5, dy: 7 }],
])("%s", (_, options, box) => {
  const bufferCanvas = { width: 96, height: 96 } as HTMLCanvasElement;
  const renderer = { activeRosterSettings: null, bufferCanvas };
  expect(spriteDrawBox(renderer, { w: 16, h: 16 }, { x: 5, y: 7, ...options })).toEqual(box);
});
