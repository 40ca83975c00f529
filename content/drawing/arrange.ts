import { createPicture, fillRect, type Picture, stamp } from "./picture";

/** Frames of a sheet: equal cells, read row by row. */
export function sheetOf(frames: readonly Picture[], columns = frames.length): Picture {
  const width = Math.max(...frames.map((frame) => frame.width));
  const height = Math.max(...frames.map((frame) => frame.height));
  const sheet = createPicture(width * columns, height * Math.ceil(frames.length / columns));
  frames.forEach((frame, index) => {
    stamp(sheet, frame, (index % columns) * width, Math.floor(index / columns) * height);
  });
  return sheet;
}

/** A picture on an empty ground of another size, at a place of its own. */
export function placed(picture: Picture, width: number, height: number, x: number, y: number): Picture {
  const ground = createPicture(width, height);
  stamp(ground, picture, x, y);
  return ground;
}

/** A picture with a free pixel on every side, where an outline finds room. */
export function padded(picture: Picture): Picture {
  return placed(picture, picture.width + 2, picture.height + 2, 1, 1);
}

/** Part of a picture. */
export function cut(picture: Picture, x: number, y: number, width: number, height: number): Picture {
  return placed(picture, width, height, -x, -y);
}

/** Every pixel as a square of `factor` pixels. */
export function enlarge(picture: Picture, factor: number): Picture {
  const large = createPicture(picture.width * factor, picture.height * factor);
  for (let y = 0; y < picture.height; y++)
    for (let x = 0; x < picture.width; x++)
      fillRect(large, x * factor, y * factor, factor, factor, picture.pixels[y * picture.width + x] ?? 0);
  return large;
}
