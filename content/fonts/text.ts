import type { Colour, Image } from "../drawing/image";
import { BATTLE_GLYPHS } from "./glyphs";
import { drawGlyph, glyphAdvance, SPACE_WIDTH, textGlyph } from "./sheets";

/** The text's width, without the spacing after the last glyph. */
export function measureText(text: string): number {
  return [...text].reduce((x, character) => x + advance(character), 0) - 1;
}

function advance(character: string): number {
  return character === " " ? SPACE_WIDTH : glyphAdvance(textGlyph(character));
}

/** Draws text in the game's small font; `y` is the top of the capitals. */
export function writeText(image: Image, text: string, x: number, y: number, ink: Colour): void {
  let left = x;
  for (const character of text) {
    if (character !== " ") drawGlyph(image, textGlyph(character), left, y, ink);
    left += advance(character);
  }
}

/** Draws text in the battle font, enlarged by `scale`. */
export function writeHeadline(
  image: Image,
  text: string,
  x: number,
  y: number,
  scale: number,
  ink: Colour,
): void {
  [...text].forEach((character, index) => {
    drawGlyph(image, BATTLE_GLYPHS[character] ?? [], x + index * 5 * scale, y, ink, scale);
  });
}
