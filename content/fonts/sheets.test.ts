import { describe, expect, it } from "vitest";
import { type Picture, pixelAt } from "../drawing/picture";
import { drawBattleFont, drawTextFont, TEXT_CHARACTERS } from "./sheets";

/** The columns of each letter, found the way the renderer finds them: by the colour of the top row. */
function cutLetters(sheet: Picture): { x: number; width: number }[] {
  const key = pixelAt(sheet, 0, 0);
  const letters: { x: number; width: number }[] = [];
  let x = 1;
  while (x < sheet.width) {
    const start = x;
    while (x < sheet.width && pixelAt(sheet, x, 0) !== key) x++;
    if (x > start) letters.push({ x: start, width: x - start });
    x++;
  }
  return letters;
}

const sheet = drawTextFont();
const letters = cutLetters(sheet);

function textWidth(text: string): number {
  return [...text].reduce(
    (sum, character) => sum + (letters[TEXT_CHARACTERS.indexOf(character)]?.width ?? 0),
    0,
  );
}

describe("the text font", () => {
  it("is cut into one letter a character, wide enough on average for a space of two", () => {
    expect([sheet.width, sheet.height]).toEqual([468, 7]);
    expect(letters).toHaveLength(92);
    const mean = letters.reduce((sum, { width }) => sum + width, 0) / letters.length;
    expect(Math.floor(Math.floor(mean) / 2)).toBe(2);
  });

  it("leaves the top row free and keeps letters apart by themselves", () => {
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

  it("draws every character differently, but for small letters and lookalikes", () => {
    const shapes = letters.map(({ x, width }) =>
      Array.from({ length: width * 7 }, (_, i) =>
        pixelAt(sheet, x + (i % width), Math.floor(i / width)) ? "#" : ".",
      )
        .join("")
        .concat(String(width)),
    );
    expect(new Set(shapes).size).toBe(92 - 25 - 2);
  });
});

describe("the battle font", () => {
  it("has ink in every cell", () => {
    const battle = drawBattleFont();
    expect([battle.width, battle.height]).toEqual([144, 8]);
    for (let cell = 0; cell < 36; cell++) {
      const ink = Array.from({ length: 32 }, (_, i) => pixelAt(battle, cell * 4 + (i % 4), i >> 2));
      expect(ink.some((value) => value !== 0)).toBe(true);
    }
  });
});
