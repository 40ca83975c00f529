/*
 * Arranges pictures from left to right and top to bottom, measuring all rows first because the
 * sheet's size must be known before stamping.
 */
import { type Colour, colour, createPicture, type Picture, stamp } from "../drawing/picture";

const GROUND = colour("#9fb0a6");
const GAP = 2;

/** Pictures in rows on one quiet ground, to be looked at. */
export function drawContactSheet(rows: readonly (readonly Picture[])[], ground: Colour = GROUND): Picture {
  const widths = rows.map((row) => row.reduce((sum, picture) => sum + picture.width + GAP, GAP));
  const heights = rows.map((row) => Math.max(0, ...row.map((picture) => picture.height)) + GAP);
  // Without rows the sheet is still 1 pixel wide and GAP high.
  const sheet = createPicture(
    Math.max(1, ...widths),
    heights.reduce((sum, height) => sum + height, GAP),
    ground,
  );
  let y = GAP;
  // Pictures of unequal height align at the top of their row.
  rows.forEach((row, index) => {
    let x = GAP;
    for (const picture of row) {
      stamp(sheet, picture, x, y);
      x += picture.width + GAP;
    }
    y += heights[index] ?? 0;
  });
  return sheet;
}
