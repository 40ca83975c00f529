import { type Colour, colour, createPicture, fillRect, type Picture, setPixel } from "../drawing/picture";
import { INK } from "../drawing/ramps";
import { BATTLE_GLYPHS, GLYPHS, type Glyph, LOOKALIKES } from "./glyphs";

/** The renderer cuts the text sheet wherever the top row shows this colour. */
const KEY = colour("#ff00ff");
const TEXT_HEIGHT = 7;
/** Columns between two words. */
export const SPACE_WIDTH = 2;
const FIRST_CODE = 33;
const LAST_CODE = 122;
const BATTLE_CELL = { width: 4, height: 8 };
const BATTLE_CHARACTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";

/** The characters of the text sheet, in its order. */
export const TEXT_CHARACTERS: readonly string[] = [
  ...Array.from({ length: LAST_CODE - FIRST_CODE + 1 }, (_, index) =>
    String.fromCharCode(FIRST_CODE + index),
  ),
  ...Object.keys(LOOKALIKES),
];

export function textGlyph(character: string): Glyph {
  const glyph = GLYPHS[character] ?? GLYPHS[LOOKALIKES[character] ?? character.toUpperCase()];
  if (!glyph) throw new Error(`The text font has no letter for "${character}"`);
  return glyph;
}

/** Columns of a letter with the empty one that keeps it from the next. */
export function glyphAdvance(glyph: Glyph): number {
  return Math.max(...glyph.map((row) => row.length)) + 1;
}

/** Draws every pixel of a letter as a square of `scale` pixels. */
export function drawGlyph(
  picture: Picture,
  glyph: Glyph,
  x: number,
  y: number,
  ink: Colour,
  scale = 1,
): void {
  glyph.forEach((row, dy) => {
    [...row].forEach((letter, dx) => {
      if (letter === "#") fillRect(picture, x + dx * scale, y + dy * scale, scale, scale, ink);
    });
  });
}

/** One row of letters of different widths; each ends in an empty column, its distance to the next letter. */
export function drawTextFont(): Picture {
  const glyphs = TEXT_CHARACTERS.map(textGlyph);
  const widths = glyphs.map(glyphAdvance);
  const sheet = createPicture(
    widths.reduce((sum, width) => sum + width + 1, 1),
    TEXT_HEIGHT,
  );
  setPixel(sheet, 0, 0, KEY);
  let x = 1;
  glyphs.forEach((glyph, index) => {
    drawGlyph(sheet, glyph, x, 1, INK.black);
    x += widths[index] ?? 0;
    setPixel(sheet, x, 0, KEY);
    x += 1;
  });
  return sheet;
}

export function drawBattleFont(): Picture {
  const sheet = createPicture(BATTLE_CHARACTERS.length * BATTLE_CELL.width, BATTLE_CELL.height);
  [...BATTLE_CHARACTERS].forEach((character, index) => {
    drawGlyph(sheet, BATTLE_GLYPHS[character] ?? [], index * BATTLE_CELL.width, 1, INK.black);
  });
  return sheet;
}
