/*
 * Draws the pictures of the ranked ladder: podium, stadium, wall, frame and the player's marker.
 * Each is built by painting from back to front on a small canvas, so the order of the calls
 * decides what stays visible. The stadium and the wall share one night colour, which lets them
 * join without a seam.
 */
import { randomFromKey } from "../../src/shared/random";
import { type Colour, createImage, fillRect, type Image, setPixel } from "../drawing/image";
import { outlined } from "../drawing/letters";
import { INK, RAMPS, type RampName } from "../drawing/ramps";
import { mix } from "../drawing/tint";
import { measureText, writeHeadline, writeText } from "../fonts/text";
import { drawSpectator } from "./arena";
import type { ImageTable } from "./table";

const { coal, corn, sky, steel, violet } = RAMPS;
const NIGHT = mix(violet.outline, sky.outline, 0.5);

/**
 * The step reaches from `y` to row 29, whatever its height: the face is 25 - `y` rows tall, which
 * leaves the last row as outline. The place is written twice, the dark copy one row lower as its
 * shadow.
 */
function drawStep(image: Image, x: number, y: number, width: number, place: string, ramp: RampName): void {
  const { outline, dark, mid, light, highlight } = RAMPS[ramp];
  fillRect(image, x, y, width, 30 - y, outline);
  fillRect(image, x + 1, y + 1, width - 2, 3, light);
  fillRect(image, x + 2, y + 1, width - 8, 1, highlight);
  fillRect(image, x + 1, y + 4, width - 2, 25 - y, mid);
  fillRect(image, x + width - 3, y + 4, 2, 25 - y, dark);
  writeHeadline(image, place, x + Math.floor(width / 2) - 2, y + 6, 1, dark);
  writeHeadline(image, place, x + Math.floor(width / 2) - 2, y + 5, 1, highlight);
}

function drawPodium(): Image {
  const image = createImage(88, 30);
  // The steps share their border columns, 30 and 57, and the winner's is painted last so that its
  // outline wins. The base then hides everything from row 20 down.
  drawStep(image, 2, 7, 29, "2", "steel");
  drawStep(image, 57, 7, 29, "3", "amber");
  drawStep(image, 30, 0, 28, "1", "corn");
  fillRect(image, 0, 20, 88, 10, coal.outline);
  fillRect(image, 1, 21, 86, 8, coal.dark);
  fillRect(image, 4, 21, 80, 8, coal.outline);
  return image;
}

/** Rows of spectators' heads, darker towards the front. */
function drawCrowd(image: Image, top: number, bottom: number): void {
  const random = randomFromKey("ranked", "crowd");
  const rows = 4;
  for (let row = 0; row < rows; row++) {
    // Goes from violet in the back row to three quarters of the way to night in the front one.
    const value = mix(violet.dark, NIGHT, row / rows);
    const y = top + row * 5;
    // Odd rows start 4 pixels further left, so heads appear in the gaps of the row behind.
    for (let x = -(row % 2) * 4; x < 96; x += 8) {
      const head = drawSpectator(image, random, x, y, bottom, value);
      if (random() < 0.3)
        setPixel(image, x + 3, head - 2, [corn.mid, sky.mid, RAMPS.rose.mid][row % 3] ?? corn.mid);
    }
  }
}

/**
 * Widens on its way down, from 2 pixels either side of the centre to about 11 at row 59. It tints
 * what is already there, so it must follow the crowd, and crossing beams add up.
 */
function drawLightBeam(image: Image, x: number, lean: number, bottom: number): void {
  for (let y = 0; y < bottom; y++) {
    const centre = x + y * lean;
    const half = 2 + y * 0.16;
    for (let column = Math.round(centre - half); column <= centre + half; column++) {
      // The index assumes an image 96 pixels wide. Without the check on `column`, a beam leaving
      // one side would read a pixel from the neighbouring row.
      const below = image.pixels[y * 96 + column];
      if (column >= 0 && column < 96 && below !== undefined)
        setPixel(image, column, y, mix(below, sky.light, 0.14));
    }
  }
}

function drawStadium(): Image {
  const image = createImage(96, 79, NIGHT);
  for (let band = 0; band < 4; band++)
    fillRect(image, 0, band * 9, 96, 9, mix(coal.outline, NIGHT, band / 4));
  drawCrowd(image, 34, 60);
  drawLightBeam(image, 6, 0.62, 60);
  drawLightBeam(image, 89, -0.62, 60);
  fillRect(image, 0, 60, 96, 19, NIGHT);
  fillRect(image, 0, 60, 96, 1, violet.mid);
  fillRect(image, 0, 61, 96, 2, violet.dark);
  return image;
}

/** The wall under the stadium, tiled behind the player list. */
function drawWall(): Image {
  const image = createImage(96, 32, NIGHT);
  const line = mix(NIGHT, violet.dark, 0.45);
  for (let y = 0; y < 32; y++) {
    for (let x = 0; x < 96; x++) {
      // Distance from the centre of a 16-pixel tile: a sum of 8 traces a diamond, and below 2 a
      // small cross. Both image sides are multiples of 16, so the pattern repeats cleanly.
      const [dx, dy] = [Math.abs((x % 16) - 8), Math.abs((y % 16) - 8)];
      if (dx + dy === 8) setPixel(image, x, y, line);
      if (dx + dy < 2) setPixel(image, x, y, line);
    }
  }
  return image;
}

/**
 * `lineRow` is the edge facing the list. When that is the bar's top row, the white shine gives way
 * to the outline.
 */
function drawBar(image: Image, top: number, height: number, lineRow: number): void {
  fillRect(image, 0, top, 96, height, steel.highlight);
  fillRect(image, 0, top, 96, 1, lineRow === top ? steel.outline : INK.white);
  fillRect(image, 0, lineRow, 96, 1, steel.outline);
}

/**
 * Rows 13 to 82 stay transparent, so the list shows through.
 */
function drawFrame(): Image {
  const image = createImage(96, 96);
  drawBar(image, 0, 13, 12);
  drawBar(image, 83, 13, 83);
  fillRect(image, 0, 11, 96, 1, corn.light);
  fillRect(image, 0, 84, 96, 1, corn.light);
  return image;
}

/**
 * The shape keeps one pixel free all round for its outline. The text follows the outlining, so the
 * letters get none.
 */
function drawMarker(): Image {
  const image = createImage(16, 12);
  const body: Colour = RAMPS.leaf.mid;
  fillRect(image, 1, 1, 14, 7, body);
  fillRect(image, 5, 8, 6, 1, body);
  fillRect(image, 6, 9, 4, 1, body);
  fillRect(image, 7, 10, 2, 1, body);
  const marker = outlined(image);
  writeText(marker, "YOU", Math.round((16 - measureText("YOU")) / 2), 2, INK.white);
  return marker;
}

/** The ladder of ranked battles. */
export const RANKED_IMAGES: ImageTable = {
  "common/Podium.png": drawPodium,
  "common/RankedBg1.png": drawStadium,
  "common/RankedBg2.png": drawWall,
  "common/RankedFrame.png": drawFrame,
  "common/RankedYou.png": drawMarker,
};
