import { type Colour, createImage, type Image, imageFromRows, pixelAt, setPixel } from "./image";
import { INK, RAMPS, type RampName } from "./ramps";
import { colourTable, TONES } from "./tones";

/** Maps pixel-art letters to colours: `odmlh` is the main ramp, `ODMLH` the second, `01234` the accent. */
function letterColours(main: RampName, second = main, accent = second): Record<string, Colour> {
  const colours = colourTable([main, second, accent]);
  return Object.fromEntries(Object.entries(TONES).map(([letter, tone]) => [letter, colours[tone] ?? 0]));
}

/** Draws pixel art from text, one line per row. Leading and trailing blank lines are ignored. */
export function drawLetters(text: string, ...ramps: Parameters<typeof letterColours>): Image {
  const rows = text.split("\n").map((row) => row.trim());
  while (rows[0] === "") rows.shift();
  while (rows.at(-1) === "") rows.pop();
  return imageFromRows(rows, letterColours(...ramps));
}

const OUTLINES = new Map<Colour, Colour>(
  Object.values(RAMPS).flatMap((ramp) =>
    Object.values(ramp).map((tone): [Colour, Colour] => [tone, ramp.outline]),
  ),
);

/** Adds an outline in the darkest tone of the ramp that each edge touches. */
export function outlined(image: Image): Image {
  const result = createImage(image.width, image.height);
  for (let y = 0; y < image.height; y++) {
    for (let x = 0; x < image.width; x++) {
      const own = pixelAt(image, x, y);
      const touched = [
        [0, 1],
        [1, 0],
        [-1, 0],
        [0, -1],
      ]
        .map(([dx = 0, dy = 0]) => pixelAt(image, x + dx, y + dy))
        .find((value) => value !== 0);
      setPixel(result, x, y, own !== 0 || touched === undefined ? own : (OUTLINES.get(touched) ?? INK.black));
    }
  }
  return result;
}

/** Like `drawLetters`, with an outline. */
export function drawFigure(...letters: Parameters<typeof drawLetters>): Image {
  return outlined(drawLetters(...letters));
}
