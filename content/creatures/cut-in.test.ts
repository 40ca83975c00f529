import { expect, it } from "vitest";
import { createPicture, fillRect, pixelAt } from "../drawing/picture";
import { buildCutIns } from "../rosters/cut-ins";
import { readSpeciesBook } from "../species/book";
import { addCutIn, CUT_IN_FRAME, drawCutIn } from "./cut-in";

const sheet = createPicture(240, 16);
for (let cell = 0; cell < 15; cell++) fillRect(sheet, cell * 16, 0, 16, 16, cell + 1);

it("puts the steps first and the strike eleventh, on the ground of its frame", () => {
  const strip = drawCutIn(sheet);
  const { width, height } = CUT_IN_FRAME;
  expect([strip.width, strip.height]).toEqual([12 * width, height]);
  const shown = [0, 1, 10].map((frame) => pixelAt(strip, frame * width + 30, height - 1) - 1);
  expect(shown).toEqual([0, 1, 7]);
});

it("is found by its species", () => {
  const files = new Map();
  addCutIn(files, "metal-torvane-virus", sheet);
  const { metaltorvanevirus, ...others } = buildCutIns(files, readSpeciesBook());
  expect(others).toEqual({});
  expect(files.has(`public/${metaltorvanevirus?.assetPath}`)).toBe(true);
});
