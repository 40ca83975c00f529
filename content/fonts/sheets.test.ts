/*
 * Checks the generated font sheets against what their users rely on: glyphs that can be split by
 * the key colour, text that fits fixed widths, and shapes that stay distinct. The text sheet is
 * drawn and split once, and the resulting columns, in the order of `TEXT_CHARACTERS`, are shared
 * by the text font tests.
 */
import { describe, expect, it } from "vitest";
import { type Image, pixelAt } from "../drawing/image";
import { BATTLE_GLYPHS, GLYPHS } from "./glyphs";
import { drawBattleFont, drawTextFont, TEXT_CHARACTERS } from "./sheets";

/** Finds each glyph's columns as the renderer does: by the key colour in the top row. */
function splitGlyphs(sheet: Image): { x: number; width: number }[] {
  const key = pixelAt(sheet, 0, 0);
  const letters: { x: number; width: number }[] = [];
  let x = 1;
  while (x < sheet.width) {
    const start = x;
    while (x < sheet.width && pixelAt(sheet, x, 0) !== key) x++;
    // Two key pixels in a row would enclose no columns, so no glyph is recorded for them.
    if (x > start) letters.push({ x: start, width: x - start });
    x++;
  }
  return letters;
}

const sheet = drawTextFont();
const letters = splitGlyphs(sheet);

function textWidth(text: string): number {
  // Each width includes its spacing column; a character without a glyph counts as 0.
  return [...text].reduce(
    (sum, character) => sum + (letters[TEXT_CHARACTERS.indexOf(character)]?.width ?? 0),
    0,
  );
}

describe("the text font", () => {
  it("has one glyph per character, wide enough on average for a two-pixel space", () => {
    expect([sheet.width, sheet.height]).toEqual([468, 7]);
    expect(letters).toHaveLength(92);
    // The 468 columns are 93 key columns and 375 glyph columns, so the mean is 375 / 92 ≈ 4.08,
    // which floors to 4 and halves to 2.
    const mean = letters.reduce((sum, { width }) => sum + width, 0) / letters.length;
    expect(Math.floor(Math.floor(mean) / 2)).toBe(2);
  });

  it("leaves the top row and the last column of every glyph empty", () => {
    for (const { x, width } of letters) {
      for (let column = x; column < x + width; column++) expect(pixelAt(sheet, column, 0)).toBe(0);
      for (let y = 0; y < sheet.height; y++) expect(pixelAt(sheet, x + width - 1, y)).toBe(0);
    }
  });

  it.each([
    ["PUBLISH", 29],
    ["DECLINE", 30],
    ["SHOOT3/5", 42 - 2],
  ])("fits %s into its %d pixels", (text, room) => {
    expect(textWidth(text)).toBeLessThanOrEqual(room);
  });

  it("has a distinct glyph for every character except lowercase letters and lookalikes", () => {
    const shapes = letters.map(({ x, width }) =>
      Array.from({ length: width * 7 }, (_, i) =>
        pixelAt(sheet, x + (i % width), Math.floor(i / width)) ? "#" : ".",
      )
        .join("")
        .concat(String(width)),
    );
    // Of the 92 shapes, 25 lowercase letters and the 2 lookalikes repeat others, which leaves 65.
    expect(new Set(shapes).size).toBe(92 - 25 - 2);
  });
});

describe("the battle font", () => {
  it("has no empty cell", () => {
    const battle = drawBattleFont();
    expect([battle.width, battle.height]).toEqual([144, 8]);
    for (let cell = 0; cell < 36; cell++) {
      // Cells are 4 × 8 pixels, so `i` from 0 to 31 gives column `i % 4` and row `i >> 2`.
      const ink = Array.from({ length: 32 }, (_, i) => pixelAt(battle, cell * 4 + (i % 4), i >> 2));
      expect(ink.some((value) => value !== 0)).toBe(true);
    }
  });
});

// At the size of these fonts, two digits that differ in one or two pixels are misread.
it.each([
  ["text", GLYPHS],
  ["battle", BATTLE_GLYPHS],
])("keeps the digits of the %s font clearly distinct", (_, glyphs) => {
  const digits = [..."0123456789"].map((digit) => [digit, glyphs[digit]?.join("") ?? ""] as const);
  // `other > digit` compares each pair once; a pair such as 3 and 8 would be listed as "38" if
  // fewer than three pixels differed.
  const alike = digits.flatMap(([digit, pixels]) =>
    digits
      .filter(([other]) => other > digit)
      .filter(([, others]) => [...pixels].filter((pixel, at) => pixel !== others[at]).length < 3)
      .map(([other]) => digit + other),
  );
  expect(alike).toEqual([]);
});
