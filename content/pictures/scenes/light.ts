/*
 * Gives the scenes their light: it draws skies for day, dusk and night and tints the land to
 * match. `drawSky` makes the backdrop from bands, stars, moon or sun, and clouds, all fed by the
 * caller's `random`, so the order of the calls decides the result. `composeScene` then stacks sky,
 * tinted land and lamps. The sky is not tinted there, since its colours already depend on the
 * period.
 */
import type { Random } from "../../../src/shared/random";
import {
  type Colour,
  colour,
  createPicture,
  fillRect,
  type Picture,
  setPixel,
  stamp,
} from "../../drawing/picture";
import { INK } from "../../drawing/ramps";
import { fillEllipse } from "../../drawing/shapes";
import { mix, recoloured } from "../../drawing/tint";

export type Period = "day" | "dusk" | "night";

/** Under the sky, or where no sun sets: below water, in caves and among the stars. */
export type Place = "open" | "closed";

/** How a time of day changes colours: dark ones turn towards one tone, bright ones towards another. */
interface Light {
  /**
   * How far a colour moves towards its tone: 0 leaves it as it is, 1 would replace it.
   */
  readonly strength: number;
  readonly shadow: Colour;
  readonly shine: Colour;
}

function light(strength: number, shadow: string, shine: string): Light {
  return { strength, shadow: colour(shadow), shine: colour(shine) };
}

const LIGHTS: Readonly<Record<Place, Readonly<Record<Period, Light>>>> = {
  open: {
    day: light(0, "#000000", "#ffffff"),
    dusk: light(0.44, "#4a1f62", "#ffab82"),
    night: light(0.8, "#0c0e33", "#6482bd"),
  },
  closed: {
    day: light(0, "#000000", "#ffffff"),
    dusk: light(0.35, "#2a1550", "#c98ad0"),
    night: light(0.6, "#0a0c2c", "#5d7cc0"),
  },
};

/**
 * Weighs red, green and blue and ignores alpha. The weights add up to 1, so the result runs from 0
 * for black to 1 for white; pure green gives 0.59.
 */
function brightness(value: Colour): number {
  return ((value >>> 24) * 0.3 + ((value >>> 16) & 0xff) * 0.59 + ((value >>> 8) & 0xff) * 0.11) / 255;
}

/** The same picture in the light of a time of day. */
function inLight(picture: Picture, period: Period, place: Place): Picture {
  const { strength, shadow, shine } = LIGHTS[place][period];
  // By day the very same picture comes back, not a copy, so callers must not paint on the result.
  if (strength === 0) return picture;
  // The pixel's own brightness picks a tone between shadow and shine. At dusk in the open, black
  // goes 44% of the way to the shadow tone and white 44% of the way to the shine.
  return recoloured(picture, (value) => mix(value, mix(shadow, shine, brightness(value)), strength));
}

const SKIES: Readonly<Record<Period, readonly string[]>> = {
  day: ["#78bde6", "#8fcdec", "#a8dcef", "#c3e9ee", "#dbf2ea"],
  dusk: ["#6a5a9e", "#9a6aa6", "#cf8099", "#f0a384", "#fbcb94"],
  night: ["#11163c", "#18204c", "#212e60", "#2d3f75", "#3d5488"],
};

/** Bands from top to bottom; the rows between two bands mix them like woven cloth. */
export function fillBands(picture: Picture, top: number, bottom: number, bands: readonly Colour[]): void {
  const height = (bottom - top) / bands.length;
  for (let y = top; y < bottom; y++) {
    const band = Math.min(bands.length - 1, Math.floor((y - top) / height));
    const nextStart = top + (band + 1) * height;
    for (let x = 0; x < picture.width; x++) {
      // Only the last row of a band is woven. With bands 10 rows high, row 9 takes every second
      // pixel from the next band. The lowest band has no next one, so the fallback below keeps its
      // own colour.
      const isWoven = nextStart - y <= 1 && (x + y) % 2 === 0;
      setPixel(picture, x, y, bands[isWoven ? band + 1 : band] ?? bands[band] ?? 0);
    }
  }
}

function drawStars(picture: Picture, bottom: number, random: Random): void {
  for (let star = 0; star < picture.width * 0.27; star++) {
    // The power of 1.5 crowds the stars towards the top: a random 0.25 lands at 0.125 of the way
    // down. A width of 96 gets 26 stars.
    const [x, y] = [Math.floor(random() * picture.width), Math.floor(random() ** 1.5 * bottom)];
    setPixel(picture, x, y, colour(random() < 0.3 ? "#e8f0ff" : "#7f98cc"));
  }
}

function drawMoon(picture: Picture, x: number, y: number): void {
  const light = colour("#fdf6d8");
  fillEllipse(picture, x, y, 6, 6, light);
  for (const [dx, dy] of [
    [-2, -2],
    [-1, -2],
    [2, 1],
    [1, 3],
    [2, 3],
    [-3, 2],
  ] as const) {
    setPixel(picture, x + dx, y + dy, colour("#ddd2b4"));
  }
}

function drawSun(picture: Picture, x: number, y: number, radius: number, value: Colour, halo: Colour): void {
  // The halo must come first; the smaller disc then leaves a ring of it, two pixels wide.
  fillEllipse(picture, x, y, radius + 2, radius + 2, halo);
  fillEllipse(picture, x, y, radius, radius, value);
}

/** Puffs on a flat base, lit from the upper left. */
export function drawCloud(
  picture: Picture,
  x: number,
  y: number,
  width: number,
  light: Colour,
  shade: Colour,
): void {
  // Each puff holds its middle, radius and lift as shares of the cloud's width; a negative lift
  // raises it. At width 25 the middle puff has radius 6 and its centre 3 rows above `y`.
  const puffs = [
    [0.25, 0.16, 0],
    [0.52, 0.24, -0.12],
    [0.78, 0.15, 0.02],
  ] as const;
  // The shade is painted first and lower, so the light covers all but its lower edge.
  for (const [value, drop] of [
    [shade, 1],
    [light, 0],
  ] as const) {
    for (const [at, size, lift] of puffs) {
      const [radius, centre] = [size * width, y + lift * width + drop];
      // Stopping at `y` cuts the circles off, which makes the flat base.
      for (let row = Math.ceil(centre - radius); row <= y; row++) {
        // Half the circle's width at this row; the `Math.max` keeps rounding or a row outside the
        // circle from turning the root into NaN.
        const half = radius * Math.sqrt(Math.max(0, 1 - ((row - centre) / radius) ** 2));
        fillRect(
          picture,
          Math.round(x + at * width - half),
          row + drop,
          Math.max(1, Math.round(half * 2) - drop),
          1,
          value,
        );
      }
    }
  }
}

/** The sky of a time of day down to a horizon, with what stands in it. */
export function drawSky(period: Period, width: number, horizon: number, random: Random): Picture {
  const picture = createPicture(width, 96);
  fillBands(picture, 0, horizon, SKIES[period].map(colour));
  // Sun and moon share this column, left or right of the middle of the first screen.
  const side = random() < 0.5 ? 20 : 76;
  if (period === "night") {
    drawStars(picture, horizon, random);
    drawMoon(picture, side, 27);
  }
  if (period === "dusk") drawSun(picture, side, horizon - 12, 7, colour("#fff0c0"), colour("#fbd9a0"));
  const clouds: Record<Period, [string, string]> = {
    day: ["#f6fbf4", "#cfe9f1"],
    dusk: ["#f6b8a0", "#b97aa0"],
    night: ["#33457c", "#273566"],
  };
  const [lit, shaded] = clouds[period];
  for (let cloud = 0; cloud < picture.width / 32; cloud++) {
    const size = 18 + Math.floor(random() * 14);
    const x = Math.floor(cloud * 34 + random() * 16) - 8;
    // The moon has a radius of 6, and 9 leaves a gap around it. With the moon at 20, a cloud from
    // 7 to 25 reaches into 11 to 29 and is skipped.
    const hidesMoon = period === "night" && x < side + 9 && x + size > side - 9;
    if (hidesMoon) continue;
    drawCloud(picture, x, 30 + Math.floor(random() * 9), size, colour(lit), colour(shaded));
  }
  return picture;
}

/** Puts land, lit by the time of day, and lamps, which keep their colour, before a sky. */
export function composeScene(
  sky: Picture,
  land: Picture,
  lamps: Picture,
  period: Period,
  place: Place,
): Picture {
  const scene = createPicture(land.width, land.height, INK.black);
  stamp(scene, sky, 0, 0);
  stamp(scene, inLight(land, period, place), 0, 0);
  // Lamps go on after the tinting, which is how they keep their colour, and are left out by day.
  if (period !== "day") stamp(scene, lamps, 0, 0);
  return scene;
}
