/*
 * Tests the strip made by drawCutIn, and that buildCutIns finds a file stored by addCutIn.
 */
import { expect, it } from "vitest";
import { createImage, fillRect, pixelAt } from "../drawing/image";
import { buildCutIns } from "../rosters/cut-ins";
import { readSpeciesBook } from "../species/book";
import { addCutIn, CUT_IN_FRAME, drawCutIn } from "./cut-in";

const sheet = createImage(240, 16);
// Cell n is filled with n + 1, since 0 is a blank pixel; subtracting 1 later recovers the cell.
for (let cell = 0; cell < 15; cell++) fillRect(sheet, cell * 16, 0, 16, 16, cell + 1);

it("puts the walk cycle first and the strike eleventh, aligned to the bottom", () => {
  const strip = drawCutIn(sheet);
  const { width, height } = CUT_IN_FRAME;
  expect([strip.width, strip.height]).toEqual([12 * width, height]);
  // Column 30 lies inside the enlarged sprite even in the strike frame, which is placed further
  // left.
  const shown = [0, 1, 10].map((frame) => pixelAt(strip, frame * width + 30, height - 1) - 1);
  expect(shown).toEqual([0, 1, 7]);
});

it("is listed under its species key", () => {
  const files = new Map();
  addCutIn(files, "metal-torvane-virus", sheet);
  const { metaltorvanevirus, ...others } = buildCutIns(files, readSpeciesBook());
  expect(others).toEqual({});
  expect(files.has(`public/${metaltorvanevirus?.assetPath}`)).toBe(true);
});
