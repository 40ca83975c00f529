import { type Colour, colour, createImage, fillRect, type Image, setPixel } from "../drawing/image";
import { INK } from "../drawing/ramps";
import { BATTLE_GLYPHS, GLYPHS, type Glyph, LOOKALIKES } from "./glyphs";

/** The renderer splits the font sheet into glyphs wherever the top row has this colour. */
const KEY = colour("#ff00ff");
const TEXT_HEIGHT = 7;
export const SPACE_WIDTH = 2;
const FIRST_CODE = 33;
const LAST_CODE = 122;
const BATTLE_CELL = { width: 4, height: 8 };
const BATTLE_CHARACTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";

/** The characters of the font sheet, in order. */
export const TEXT_CHARACTERS: readonly string[] = [
  ...Array.from({ length: LAST_CODE - FIRST_CODE + 1 }, (_, index) =>
    String.fromCharCode(FIRST_CODE + index),
  ),
  ...Object.keys(LOOKALIKES),
];

export function textGlyph(character: string): Glyph {
  const glyph = GLYPHS[character] ?? GLYPHS[LOOKALIKES[character] ?? character.toUpperCase()];
  if (!glyph) throw new Error(`The text font has no glyph for "${character}"`);
  return glyph;
}

/** The glyph's width plus one column of spacing. */
export function glyphAdvance(glyph: Glyph): number {
  return Math.max(...glyph.map((row) => row.length)) + 1;
}

export function drawGlyph(image: Image, glyph: Glyph, x: number, y: number, ink: Colour, scale = 1): void {
  glyph.forEach((row, dy) => {
    [...row].forEach((letter, dx) => {
      if (letter === "#") fillRect(image, x + dx * scale, y + dy * scale, scale, scale, ink);
    });
  });
}

/** One row of variable-width glyphs, each followed by an empty column for spacing. */
export function drawTextFont(): Image {
  const glyphs = TEXT_CHARACTERS.map(textGlyph);
  const widths = glyphs.map(glyphAdvance);
  const sheet = createImage(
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

export function drawBattleFont(): Image {
  const sheet = createImage(BATTLE_CHARACTERS.length * BATTLE_CELL.width, BATTLE_CELL.height);
  [...BATTLE_CHARACTERS].forEach((character, index) => {
    drawGlyph(sheet, BATTLE_GLYPHS[character] ?? [], index * BATTLE_CELL.width, 1, INK.black);
  });
  return sheet;
}
