import { createImage, fillRect, type Image, stamp } from "./image";

/** Packs frames into a grid of equal cells, row by row. */
export function sheetOf(frames: readonly Image[], columns = frames.length): Image {
  const width = Math.max(...frames.map((frame) => frame.width));
  const height = Math.max(...frames.map((frame) => frame.height));
  const sheet = createImage(width * columns, height * Math.ceil(frames.length / columns));
  frames.forEach((frame, index) => {
    stamp(sheet, frame, (index % columns) * width, Math.floor(index / columns) * height);
  });
  return sheet;
}

/** Returns a transparent image of the given size with `image` drawn at (x, y). */
export function placed(image: Image, width: number, height: number, x: number, y: number): Image {
  const background = createImage(width, height);
  stamp(background, image, x, y);
  return background;
}

/** Adds a one-pixel transparent border, to make room for an outline. */
export function padded(image: Image): Image {
  return placed(image, image.width + 2, image.height + 2, 1, 1);
}

export function crop(image: Image, x: number, y: number, width: number, height: number): Image {
  return placed(image, width, height, -x, -y);
}

/** Nearest-neighbour scaling by a whole factor. */
export function enlarge(image: Image, factor: number): Image {
  const large = createImage(image.width * factor, image.height * factor);
  for (let y = 0; y < image.height; y++)
    for (let x = 0; x < image.width; x++)
      fillRect(large, x * factor, y * factor, factor, factor, image.pixels[y * image.width + x] ?? 0);
  return large;
}
