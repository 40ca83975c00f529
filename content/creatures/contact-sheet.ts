/*
 * Packs rows of images into one sheet as wide as the widest row, with GAP pixels around and
 * between them.
 */
import { type Colour, colour, createImage, type Image, stamp } from "../drawing/image";

const BACKGROUND = colour("#9fb0a6");
const GAP = 2;

/** Lays out rows of images on a plain background, for review. */
export function drawContactSheet(
  rows: readonly (readonly Image[])[],
  background: Colour = BACKGROUND,
): Image {
  // Two images 16 pixels wide give 2 + 18 + 18 = 38.
  const widths = rows.map((row) => row.reduce((sum, image) => sum + image.width + GAP, GAP));
  // The 0 keeps an empty row from yielding -Infinity.
  const heights = rows.map((row) => Math.max(0, ...row.map((image) => image.height)) + GAP);
  const sheet = createImage(
    Math.max(1, ...widths),
    heights.reduce((sum, height) => sum + height, GAP),
    background,
  );
  let y = GAP;
  rows.forEach((row, index) => {
    let x = GAP;
    for (const image of row) {
      stamp(sheet, image, x, y);
      x += image.width + GAP;
    }
    y += heights[index] ?? 0;
  });
  return sheet;
}
