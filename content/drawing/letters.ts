import { type Colour, createPicture, type Picture, pictureFromRows, pixelAt, setPixel } from "./picture";
import { INK, RAMPS, type RampName } from "./ramps";
import { colourTable, TONES } from "./tones";

/** What the letters of a row table mean under three ramps: `odmlh` main, `ODMLH` second, `01234` accent. */
function letterColours(main: RampName, second = main, accent = second): Record<string, Colour> {
  const colours = colourTable([main, second, accent]);
  return Object.fromEntries(Object.entries(TONES).map(([letter, tone]) => [letter, colours[tone] ?? 0]));
}

/** A picture from a block of text, one line a row; blank lines at either end are only there for reading. */
export function drawLetters(text: string, ...ramps: Parameters<typeof letterColours>): Picture {
  const rows = text.split("\n").map((row) => row.trim());
  while (rows[0] === "") rows.shift();
  while (rows.at(-1) === "") rows.pop();
  return pictureFromRows(rows, letterColours(...ramps));
}

const OUTLINES = new Map<Colour, Colour>(
  Object.values(RAMPS).flatMap((ramp) =>
    Object.values(ramp).map((tone): [Colour, Colour] => [tone, ramp.outline]),
  ),
);

/** Closes a figure with the darkest tone of the ramp that each edge touches. */
export function outlined(picture: Picture): Picture {
  const result = createPicture(picture.width, picture.height);
  for (let y = 0; y < picture.height; y++) {
    for (let x = 0; x < picture.width; x++) {
      const own = pixelAt(picture, x, y);
      const touched = [
        [0, 1],
        [1, 0],
        [-1, 0],
        [0, -1],
      ]
        .map(([dx = 0, dy = 0]) => pixelAt(picture, x + dx, y + dy))
        .find((value) => value !== 0);
      setPixel(result, x, y, own !== 0 || touched === undefined ? own : (OUTLINES.get(touched) ?? INK.black));
    }
  }
  return result;
}

/** A picture from a block of text as a closed figure. */
export function drawFigure(...letters: Parameters<typeof drawLetters>): Picture {
  return outlined(drawLetters(...letters));
}
