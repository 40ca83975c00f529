import { type Colour, fillRect, type Picture, setPixel } from "../drawing/picture";
import { BATTLE_GLYPHS } from "./glyphs";
import { textGlyph } from "./sheets";

const SPACE = 2;

/** Width of a text without the empty column after its last letter. */
export function measureText(text: string): number {
  return [...text].reduce((x, character) => x + advance(character), 0) - 1;
}

function advance(character: string): number {
  return character === " " ? SPACE : Math.max(...textGlyph(character).map((row) => row.length)) + 1;
}

/** Writes text into a picture in the letters that the game writes with; `y` is the top of the capitals. */
export function writeText(picture: Picture, text: string, x: number, y: number, ink: Colour): void {
  let left = x;
  for (const character of text) {
    if (character !== " ") {
      textGlyph(character).forEach((row, dy) => {
        [...row].forEach((letter, dx) => {
          if (letter === "#") setPixel(picture, left + dx, y + dy, ink);
        });
      });
    }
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
    BATTLE_GLYPHS[character]?.forEach((row, dy) => {
      [...row].forEach((letter, dx) => {
        if (letter === "#")
          fillRect(picture, x + (index * 5 + dx) * scale, y + dy * scale, scale, scale, ink);
      });
    });
  });
}
