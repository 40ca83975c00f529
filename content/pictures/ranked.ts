/*
 * Draws the pictures of the ranked ladder: podium, stadium, wall, frame and the player's marker.
 * `RANKED_PICTURES` ties each drawing function to its path, and each call starts from a new
 * picture. The helpers paint straight into the picture they are given, so later calls cover
 * earlier ones and their order matters. Sizes are fixed numbers that recur in the helpers: the
 * beams, crowd and bars all count on a width of 96.
 */
import { randomFromKey } from "../../src/shared/random";
import { outlined } from "../drawing/letters";
import { type Colour, createPicture, fillRect, type Picture, setPixel } from "../drawing/picture";
import { INK, RAMPS, type RampName } from "../drawing/ramps";
import { mix } from "../drawing/tint";
import { measureText, writeHeadline, writeText } from "../fonts/text";
import { drawOnlooker } from "./arena";
import type { PictureTable } from "./table";

const { coal, corn, sky, steel, violet } = RAMPS;
const NIGHT = mix(violet.outline, sky.outline, 0.5);

/**
 * Draws one block from row `y` down to row 29, the last of the podium. The outline fills the whole
 * block and the later fills leave its edge free. With `y` at 7, the block is 23 rows high and its
 * front covers the 18 rows from 11 to 28.
 */
function drawStep(
  picture: Picture,
  x: number,
  y: number,
  width: number,
  place: string,
  ramp: RampName,
): void {
  const { outline, dark, mid, light, highlight } = RAMPS[ramp];
  fillRect(picture, x, y, width, 30 - y, outline);
  fillRect(picture, x + 1, y + 1, width - 2, 3, light);
  fillRect(picture, x + 2, y + 1, width - 8, 1, highlight);
  fillRect(picture, x + 1, y + 4, width - 2, 25 - y, mid);
  fillRect(picture, x + width - 3, y + 4, 2, 25 - y, dark);
  // The dark copy goes first and one row lower, so it remains as a shadow under the bright one.
  writeHeadline(picture, place, x + Math.floor(width / 2) - 2, y + 6, 1, dark);
  writeHeadline(picture, place, x + Math.floor(width / 2) - 2, y + 5, 1, highlight);
}

function drawPodium(): Picture {
  const picture = createPicture(88, 30);
  drawStep(picture, 2, 7, 29, "2", "steel");
  drawStep(picture, 57, 7, 29, "3", "amber");
  // The middle step covers columns 30 to 57 and so shares one outline column with each neighbour.
  // The base then hides the lower part of all three.
  drawStep(picture, 30, 0, 28, "1", "corn");
  fillRect(picture, 0, 20, 88, 10, coal.outline);
  fillRect(picture, 1, 21, 86, 8, coal.dark);
  fillRect(picture, 4, 21, 80, 8, coal.outline);
  return picture;
}

/** Heads of the onlookers: rows of round tops that get darker towards the front. */
function drawCrowd(picture: Picture, top: number, bottom: number): void {
  const random = randomFromKey("ranked", "crowd");
  const rows = 4;
  // Rows are painted from back to front, so nearer heads cover those behind. The last row is three
  // quarters of the way to `NIGHT`.
  for (let row = 0; row < rows; row++) {
    const value = mix(violet.dark, NIGHT, row / rows);
    const y = top + row * 5;
    // Odd rows start at column -4, half a head's spacing to the left, which staggers the heads and
    // still fills the left edge.
    for (let x = -(row % 2) * 4; x < 96; x += 8) {
      const head = drawOnlooker(picture, random, x, y, bottom, value);
      if (random() < 0.3)
        setPixel(picture, x + 3, head - 2, [corn.mid, sky.mid, RAMPS.rose.mid][row % 3] ?? corn.mid);
    }
  }
}

function drawLightBeam(picture: Picture, x: number, lean: number, bottom: number): void {
  for (let y = 0; y < bottom; y++) {
    const centre = x + y * lean;
    // The beam widens on its way down: from column 6 with a lean of 0.62, row 59 has its centre at
    // 42.58 and reaches 11.44 to either side.
    const half = 2 + y * 0.16;
    for (let column = Math.round(centre - half); column <= centre + half; column++) {
      const below = picture.pixels[y * 96 + column];
      // Pixels lie row after row, so column -1 or 96 would belong to a neighbouring row; the
      // column check keeps the beam from wrapping round.
      if (column >= 0 && column < 96 && below !== undefined)
        setPixel(picture, column, y, mix(below, sky.light, 0.14));
    }
  }
}

function drawStadium(): Picture {
  const picture = createPicture(96, 79, NIGHT);
  for (let band = 0; band < 4; band++)
    fillRect(picture, 0, band * 9, 96, 9, mix(coal.outline, NIGHT, band / 4));
  drawCrowd(picture, 34, 60);
  // The beams tint what is already there, so they must follow the crowd. The floor comes last and
  // covers everything from row 60 on.
  drawLightBeam(picture, 6, 0.62, 60);
  drawLightBeam(picture, 89, -0.62, 60);
  fillRect(picture, 0, 60, 96, 19, NIGHT);
  fillRect(picture, 0, 60, 96, 1, violet.mid);
  fillRect(picture, 0, 61, 96, 2, violet.dark);
  return picture;
}

/** The wall under the stadium, repeated as far as the list of players goes. */
function drawWall(): Picture {
  const picture = createPicture(96, 32, NIGHT);
  const line = mix(NIGHT, violet.dark, 0.45);
  for (let y = 0; y < 32; y++) {
    for (let x = 0; x < 96; x++) {
      // Distances are taken from the middle of a 16-pixel tile. A sum of 8 gives a diamond,
      // through (8, 0) and (4, 4) for example, and a sum below 2 gives a dot of five pixels in its
      // middle. Both sides of the picture are multiples of 16, so copies join without a seam.
      const [dx, dy] = [Math.abs((x % 16) - 8), Math.abs((y % 16) - 8)];
      if (dx + dy === 8) setPixel(picture, x, y, line);
      if (dx + dy < 2) setPixel(picture, x, y, line);
    }
  }
  return picture;
}

/**
 * `lineRow` is a row of the picture, not of the bar. If it equals `top`, the dark line takes the
 * place of the white edge.
 */
function drawBar(picture: Picture, top: number, height: number, lineRow: number): void {
  fillRect(picture, 0, top, 96, height, steel.highlight);
  fillRect(picture, 0, top, 96, 1, lineRow === top ? steel.outline : INK.white);
  fillRect(picture, 0, lineRow, 96, 1, steel.outline);
}

function drawFrame(): Picture {
  const picture = createPicture(96, 96);
  drawBar(picture, 0, 13, 12);
  drawBar(picture, 83, 13, 83);
  fillRect(picture, 0, 11, 96, 1, corn.light);
  fillRect(picture, 0, 84, 96, 1, corn.light);
  return picture;
}

function drawMarker(): Picture {
  const picture = createPicture(16, 12);
  const body: Colour = RAMPS.leaf.mid;
  fillRect(picture, 1, 1, 14, 7, body);
  fillRect(picture, 5, 8, 6, 1, body);
  fillRect(picture, 6, 9, 4, 1, body);
  fillRect(picture, 7, 10, 2, 1, body);
  // The body leaves one pixel free on all sides for the outline. The text is written afterwards,
  // so it gets no outline of its own.
  const marker = outlined(picture);
  writeText(marker, "YOU", Math.round((16 - measureText("YOU")) / 2), 2, INK.white);
  return marker;
}

/** The ladder of ranked battles. */
export const RANKED_PICTURES: PictureTable = {
  "common/Podium.png": drawPodium,
  "common/RankedBg1.png": drawStadium,
  "common/RankedBg2.png": drawWall,
  "common/RankedFrame.png": drawFrame,
  "common/RankedYou.png": drawMarker,
};
