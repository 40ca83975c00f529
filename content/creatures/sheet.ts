import { crop } from "../drawing/arrange";
import { createImage, type Image } from "../drawing/image";
import { colourTable } from "../drawing/tones";
import { drawPoses } from "./compose";
import { drawEggCells } from "./egg";
import { CELL } from "./figure";
import type { CreatureLook } from "./look";
import type { PoseName } from "./poses";
import type { StampBook } from "./stamps";

/** The poses of a sprite sheet, in the order that the game expects. */
export const SHEET_POSES: readonly PoseName[] = [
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
export function drawCreatureSheet(book: StampBook, look: CreatureLook): Image {
  const colours = colourTable(look.ramps);
  const cells = book.egg.has(look.torso) ? drawEggCells(book, look) : drawPoses(book, look, SHEET_POSES);
  const sheet = createImage(cells.length * CELL, CELL);
  cells.forEach((cell, place) => {
    cell.forEach((tone, index) => {
      const x = place * CELL + (index % CELL);
      sheet.pixels[Math.floor(index / CELL) * sheet.width + x] = colours[tone] ?? 0;
    });
  });
  return sheet;
}

/** Returns the sprite-sheet cells at the given indexes. */
export function drawCreatureCells(book: StampBook, look: CreatureLook, places: readonly number[]): Image[] {
  const sheet = drawCreatureSheet(book, look);
  return places.map((place) => crop(sheet, place * CELL, 0, CELL, CELL));
}
