import { describe, expect, it } from "vitest";
import { pixelAt } from "../drawing/picture";
import { readLooks } from "./look";
import { drawCreatureSheet } from "./sheet";
import { loadStamps } from "./stamps";

const stamps = loadStamps();
const CELL = 16;
const FLOOR = 15;

describe("creature sheets", () => {
  it.each(readLooks())("$key stands on the ground in every cell", ({ key, stage, look }) => {
    if (!look) throw new Error(`${key} has no look: run "npm run dress"`);
    const sheet = drawCreatureSheet(stamps, look);
    expect([sheet.width, sheet.height]).toEqual([(stage === 0 ? 3 : 15) * CELL, CELL]);
    for (let cell = 0; cell < sheet.width / CELL; cell++) {
      const ground = Array.from({ length: CELL }, (_, x) => pixelAt(sheet, cell * CELL + x, FLOOR));
      expect(ground.some((pixel) => pixel !== 0)).toBe(true);
    }
  });
});
