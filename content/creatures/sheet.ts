import { cut } from "../drawing/arrange";
import { createPicture, type Picture } from "../drawing/picture";
import { colourTable } from "../drawing/tones";
import { drawPoses } from "./compose";
import { drawEggCells } from "./egg";
import { CELL } from "./figure";
import type { CreatureLook } from "./look";
import type { PoseName } from "./poses";
import type { StampBook } from "./stamps";

/** The cells of a creature's strip, in the order in which the game reads them. */
export const STRIP: readonly PoseName[] = [
  "step",
  "stride",
  "cheer",
  "angry",
  "brace",
  "push",
  "windUp",
  "strike",
  "bite",
  "chew",
  "refuse",
  "breatheOut",
  "breatheIn",
  "sick",
  "gasp",
];

/** One row of cells, 16 pixels each; an egg has three. */
export function drawCreatureSheet(book: StampBook, look: CreatureLook): Picture {
  const colours = colourTable(look.ramps);
  const cells = book.egg.has(look.torso) ? drawEggCells(book, look) : drawPoses(book, look, STRIP);
  const sheet = createPicture(cells.length * CELL, CELL);
  cells.forEach((cell, place) => {
    cell.forEach((tone, index) => {
      const x = place * CELL + (index % CELL);
      sheet.pixels[Math.floor(index / CELL) * sheet.width + x] = colours[tone] ?? 0;
    });
  });
  return sheet;
}

/** Single cells of a creature's strip, in any order. */
export function drawCreatureCells(book: StampBook, look: CreatureLook, places: readonly number[]): Picture[] {
  const sheet = drawCreatureSheet(book, look);
  return places.map((place) => cut(sheet, place * CELL, 0, CELL, CELL));
}
