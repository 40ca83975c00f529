/*
 * Draws the handheld's frame and the brick wall that goes behind it. For the frame, rimAt measures
 * how deep each pixel lies inside the shell and shellTone turns that into a colour; drawDevice
 * then paints slots, plate, lettering and buttons on top and opens the screen last. The wall is
 * laid row by row from random brick sizes that lengths makes add up to the tile's side.
 * DEVICE_IMAGES ties both to their paths as functions, so nothing is drawn until an entry is
 * called.
 */
import { randomFromKey } from "../../src/shared/random";
import { type Colour, createImage, fillRect, type Image, pixelAt, setPixel } from "../drawing/image";
import { outlined } from "../drawing/letters";
import { INK, RAMPS, type Ramp } from "../drawing/ramps";
import { fillEllipse, fillRounded } from "../drawing/shapes";
import { mix } from "../drawing/tint";
import { writeHeadline } from "../fonts/text";
import type { ImageTable } from "./table";

const SIZE = 160;
/**
 * The opening covers pixels 32 to 127 in both directions.
 */
const WINDOW = { start: 32, size: 96 };
const MIDDLE = 79.5;
const HALF = { width: 75, height: 76 };

/** Superellipse exponent of the shell: 2 is an ellipse, higher values approach a square. */
const ROUNDNESS = { pebble: 4.2, disc: 3.1 };

export interface DeviceLook {
  readonly form: keyof typeof ROUNDNESS;
  readonly shell: Ramp;
  readonly plate: Ramp;
  readonly buttons: Ramp;
}

interface Rim {
  /** Pixels from the edge of the shell, inwards. */
  readonly depth: number;
  /** 1 where the surface faces the light at the upper left, -1 where it faces away. */
  readonly facing: number;
}

/**
 * The level is 1 on the shell's edge and falls inwards, so dividing its distance from 1 by the
 * local steepness gives an approximate depth in pixels. For a pebble at x 5, y 80 the level is
 * about 0.97 and the steepness 0.055, which makes the depth about 0.5 and the facing 0.71. Outside
 * the shell the depth is negative.
 */
function rimAt(x: number, y: number, roundness: number): Rim {
  const [u, v] = [(x - MIDDLE) / HALF.width, (y - MIDDLE - 1) / HALF.height];
  const level = Math.abs(u) ** roundness + Math.abs(v) ** roundness;
  const slopeX = (roundness * Math.sign(u) * Math.abs(u) ** (roundness - 1)) / HALF.width;
  const slopeY = (roundness * Math.sign(v) * Math.abs(v) ** (roundness - 1)) / HALF.height;
  const steepness = Math.hypot(slopeX, slopeY) || 1e-6;
  return { depth: (1 - level) / steepness, facing: -(slopeX + slopeY) / steepness / Math.SQRT2 };
}

function shellTone({ depth, facing }: Rim, ramp: Ramp): Colour {
  if (depth < 1) return 0;
  // Facing runs from 1 to -1: the left edge gets about 0.71 and the highlight, the upper right
  // corner about 0 and the light tone, the right edge about -0.71 and the dark tone.
  if (depth < 4) return facing > 0.3 ? ramp.highlight : facing > -0.35 ? ramp.light : ramp.dark;
  if (depth < 7)
    return facing > 0.3 ? ramp.light : facing > -0.35 ? ramp.mid : mix(ramp.dark, ramp.mid, 0.45);
  return ramp.mid;
}

export function drawButton(
  image: Image,
  x: number,
  y: number,
  radius: number,
  ramp: Ramp,
  rim: Colour,
): void {
  // Painted from the back forwards. This ellipse sits one pixel lower and reaches one pixel wider
  // than the outline, so it shows only at the sides and below.
  fillEllipse(image, x, y + 1, radius + 2, radius + 1, rim);
  fillEllipse(image, x, y, radius + 1, radius + 1, ramp.outline);
  fillEllipse(image, x, y, radius, radius, ramp.dark);
  fillEllipse(image, x, y - 1, radius, radius - 1, ramp.mid);
  fillRect(image, x - radius + 2, y - radius + 1, radius, 1, ramp.light);
  fillRect(image, x - radius + 1, y - radius + 2, 2, 2, ramp.light);
}

/** Centre x, centre y and radius of the three buttons. */
const BUTTONS: Readonly<Record<DeviceLook["form"], readonly (readonly [number, number, number])[]>> = {
  pebble: [
    [56, 146, 5],
    [80, 148, 5],
    [104, 146, 5],
  ],
  disc: [
    [62, 147, 4],
    [80, 147, 6],
    [98, 147, 4],
  ],
};

/** The handheld around the game's screen: its shell, the plate around the screen, and the buttons. */
export function drawDevice({ form, shell, plate, buttons }: DeviceLook): Image {
  const body = createImage(SIZE, SIZE);
  for (let y = 0; y < SIZE; y++) {
    for (let x = 0; x < SIZE; x++) setPixel(body, x, y, shellTone(rimAt(x, y, ROUNDNESS[form]), shell));
  }
  // The outline is taken from the bare silhouette, before any detail is painted on it.
  const image = outlined(body);
  for (const x of [30, 34, 38]) {
    for (const column of [x, SIZE - 1 - x]) {
      fillRect(image, column - 1, 13, 2, 6, mix(shell.dark, shell.mid, 0.2));
      fillRect(image, column, 13, 1, 6, shell.light);
    }
  }
  fillRounded(image, 22, 22, 116, 116, 10, mix(shell.dark, shell.mid, 0.35));
  fillRounded(image, 23, 23, 114, 114, 9, plate.outline);
  fillRounded(image, 24, 24, 112, 112, 8, plate.light);
  // One pixel smaller than the light layer and shifted by one, so that layer survives only as a
  // thin edge at the top and left.
  fillRounded(image, 25, 25, 111, 111, 8, plate.mid);
  fillRounded(image, 29, 29, 102, 102, 4, plate.outline);
  fillRounded(image, 30, 30, 100, 100, 3, INK.black);
  writeHeadline(image, "ZELVO", 68, 13, 1, shell.light);
  writeHeadline(image, "ZELVO", 68, 12, 1, shell.outline);
  const rim = mix(shell.dark, shell.mid, 0.35);
  for (const [x, y, radius] of BUTTONS[form]) drawButton(image, x, y, radius, buttons, rim);
  // Has to come last, because the plate layers fill the window too. It leaves a black border two
  // pixels wide.
  cutOutScreen(image);
  return image;
}

export function cutOutScreen(image: Image): void {
  fillRect(image, WINDOW.start, WINDOW.start, WINDOW.size, WINDOW.size, 0);
}

const TILE = 236;

/** Splits the tile's side into `count` random lengths of similar size. */
function lengths(random: () => number, count: number, spread: number): number[] {
  const parts = Array.from({ length: count }, () => Math.round(TILE / count + (random() - 0.5) * spread));
  const rest = TILE - parts.reduce((sum, part) => sum + part, 0);
  // Spreads the rounding error so that the parts add up to TILE exactly. With a rest of 3 and 7
  // parts the last three grow by 1; with a rest of -2 the first two shrink by 1.
  return parts.map((part, index) => part + Math.floor((rest + index) / count));
}

/** The wall behind the device; it tiles in both directions. */
function drawBrickWall(): Image {
  const random = randomFromKey("brick", "wall");
  const { outline, dark, mid } = RAMPS.coal;
  const joint = mix(outline, dark, 0.55);
  const wall = createImage(TILE, TILE, joint);
  let y = 0;
  for (const [row, height] of lengths(random, 14, 2).entries()) {
    let x = (row % 2) * 17 + Math.floor(random() * 6);
    for (const width of lengths(random, 7, 10)) {
      const tone = mix(dark, mid, random() * 0.22);
      for (let dy = 0; dy < height - 2; dy++) {
        for (let dx = 0; dx < width - 2; dx++) {
          const isCorner = (dx === 0 || dx === width - 3) && (dy === 0 || dy === height - 3);
          if (isCorner) continue;
          const isLit = dy === 0 || dx === 0;
          const isShaded = dy === height - 3 || dx === width - 3;
          const value = isLit ? mix(tone, mid, 0.3) : isShaded ? mix(tone, outline, 0.3) : tone;
          // Only x wraps around, since a row starts at an offset; the row heights already add up
          // to the tile's side.
          setPixel(wall, (x + dx) % TILE, y + dy, value);
        }
      }
      for (let chip = 0; chip < 2; chip++) {
        const [cx, cy] = [
          (x + 4 + Math.floor(random() * (width - 10))) % TILE,
          y + 3 + Math.floor(random() * (height - 8)),
        ];
        fillRect(wall, cx, cy, 2, 1, mix(pixelAt(wall, cx, cy), outline, 0.22));
      }
      x += width;
    }
    y += height;
  }
  return wall;
}

const COMMON_DEVICE: DeviceLook = {
  form: "pebble",
  shell: RAMPS.sky,
  plate: RAMPS.cream,
  buttons: RAMPS.corn,
};

export const DEVICE_IMAGES: ImageTable = {
  "common/Frame/frame.png": () => drawDevice(COMMON_DEVICE),
  "common/Frame/mini.png": () => drawDevice(COMMON_DEVICE),
  "common/Frame/brick.png": drawBrickWall,
};
