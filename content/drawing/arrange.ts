import { createPicture, type Picture, stamp } from "./picture";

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
