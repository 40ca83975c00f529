import { type Colour, colour, createPicture, fillRect, type Picture, stamp } from "../drawing/picture";

const GROUND = colour("#9fb0a6");
const GAP = 2;

/** Every pixel as a square of `factor` pixels. */
export function enlarge(picture: Picture, factor: number): Picture {
  const large = createPicture(picture.width * factor, picture.height * factor);
  for (let y = 0; y < picture.height; y++)
    for (let x = 0; x < picture.width; x++)
      fillRect(large, x * factor, y * factor, factor, factor, picture.pixels[y * picture.width + x] ?? 0);
  return large;
}

/** Part of a picture. */
export function cut(picture: Picture, x: number, y: number, width: number, height: number): Picture {
  const piece = createPicture(width, height);
  stamp(piece, picture, -x, -y);
  return piece;
}

/** Pictures in rows on one quiet ground, to be looked at. */
export function drawContactSheet(rows: readonly (readonly Picture[])[], ground: Colour = GROUND): Picture {
  const widths = rows.map((row) => row.reduce((sum, picture) => sum + picture.width + GAP, GAP));
  const heights = rows.map((row) => Math.max(0, ...row.map((picture) => picture.height)) + GAP);
  const sheet = createPicture(
    Math.max(1, ...widths),
    heights.reduce((sum, height) => sum + height, GAP),
    ground,
  );
  let y = GAP;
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
