import type { Colour, Picture } from "../drawing/picture";
import { BATTLE_GLYPHS } from "./glyphs";
import { drawGlyph, glyphAdvance, SPACE_WIDTH, textGlyph } from "./sheets";

/** Width of a text without the empty column after its last letter. */
export function measureText(text: string): number {
  return [...text].reduce((x, character) => x + advance(character), 0) - 1;
}

function advance(character: string): number {
  return character === " " ? SPACE_WIDTH : glyphAdvance(textGlyph(character));
}

/** Writes text into a picture in the letters that the game writes with; `y` is the top of the capitals. */
export function writeText(picture: Picture, text: string, x: number, y: number, ink: Colour): void {
  let left = x;
  for (const character of text) {
    if (character !== " ") drawGlyph(picture, textGlyph(character), left, y, ink);
    left += advance(character);
  }
}

/** Writes a headline in the battle letters, every pixel `scale` wide; one column of it stands between letters. */
export function writeHeadline(
  picture: Picture,
  text: string,
  x: number,
  y: number,
  scale: number,
  ink: Colour,
): void {
  [...text].forEach((character, index) => {
    drawGlyph(picture, BATTLE_GLYPHS[character] ?? [], x + index * 5 * scale, y, ink, scale);
  });
}
