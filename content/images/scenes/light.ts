/*
 * Supplies the light and sky of a scene for a time of day. drawSky paints bands, stars or sun or
 * moon, and clouds in colours already chosen for the period, while composeScene tints the land and
 * stacks the layers. The lamps go on last and untinted, which is why they glow against a darkened
 * land. Layouts depend on the random generator passed in, so the order of its calls is part of the
 * result.
 */
import type { Random } from "../../../src/shared/random";
import { type Colour, colour, createImage, fillRect, type Image, setPixel, stamp } from "../../drawing/image";
import { INK } from "../../drawing/ramps";
import { fillEllipse } from "../../drawing/shapes";
import { mix, recoloured } from "../../drawing/tint";

export type Period = "day" | "dusk" | "night";

/** "closed" scenes have no visible sky: underwater, caves and space. */
export type Place = "open" | "closed";

/** The tint of a time of day: dark colours blend towards `shadow`, bright ones towards `shine`. */
interface Light {
  /**
   * Share of the tint in the final colour: 0 leaves the land as it is, and 1 would replace its
   * colours entirely.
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

function brightness(value: Colour): number {
  // Red sits in the top byte, then green, then blue; the lowest byte is ignored. The weights add
  // up to 1, so white gives 1, black 0 and pure green 0.59.
  return ((value >>> 24) * 0.3 + ((value >>> 16) & 0xff) * 0.59 + ((value >>> 8) & 0xff) * 0.11) / 255;
}

/** Returns the image tinted for a time of day. */
function tinted(image: Image, period: Period, place: Place): Image {
  const { strength, shadow, shine } = LIGHTS[place][period];
  // Daylight returns the image itself, not a copy, and its shadow and shine are never used.
  if (strength === 0) return image;
  return recoloured(image, (value) => mix(value, mix(shadow, shine, brightness(value)), strength));
}

const SKIES: Readonly<Record<Period, readonly string[]>> = {
  day: ["#78bde6", "#8fcdec", "#a8dcef", "#c3e9ee", "#dbf2ea"],
  dusk: ["#6a5a9e", "#9a6aa6", "#cf8099", "#f0a384", "#fbcb94"],
  night: ["#11163c", "#18204c", "#212e60", "#2d3f75", "#3d5488"],
};

/** Fills horizontal bands from top to bottom, dithering the row between two bands. */
export function fillBands(image: Image, top: number, bottom: number, bands: readonly Colour[]): void {
  const height = (bottom - top) / bands.length;
  for (let y = top; y < bottom; y++) {
    const band = Math.min(bands.length - 1, Math.floor((y - top) / height));
    const nextStart = top + (band + 1) * height;
    for (let x = 0; x < image.width; x++) {
      // Just one row per band is dithered. With five bands over rows 0 to 49, row 9 mixes bands 0
      // and 1 in a checkerboard. Row 49 has no band after it and falls back to its own colour.
      const isDithered = nextStart - y <= 1 && (x + y) % 2 === 0;
      setPixel(image, x, y, bands[isDithered ? band + 1 : band] ?? bands[band] ?? 0);
    }
  }
}

function drawStars(image: Image, bottom: number, random: Random): void {
  for (let star = 0; star < image.width * 0.27; star++) {
    // The power of 1.5 crowds the stars towards the top: a random 0.5 lands at about 0.35 of the
    // way down.
    const [x, y] = [Math.floor(random() * image.width), Math.floor(random() ** 1.5 * bottom)];
    setPixel(image, x, y, colour(random() < 0.3 ? "#e8f0ff" : "#7f98cc"));
  }
}

function drawMoon(image: Image, x: number, y: number): void {
  const light = colour("#fdf6d8");
  fillEllipse(image, x, y, 6, 6, light);
  for (const [dx, dy] of [
    [-2, -2],
    [-1, -2],
    [2, 1],
    [1, 3],
    [2, 3],
    [-3, 2],
  ] as const) {
    setPixel(image, x + dx, y + dy, colour("#ddd2b4"));
  }
}

function drawSun(image: Image, x: number, y: number, radius: number, value: Colour, halo: Colour): void {
  // The halo goes first, because the disc drawn over it must leave only a two-pixel ring.
  fillEllipse(image, x, y, radius + 2, radius + 2, halo);
  fillEllipse(image, x, y, radius, radius, value);
}

/** Puffs on a flat base, lit from the upper left. */
export function drawCloud(
  image: Image,
  x: number,
  y: number,
  width: number,
  light: Colour,
  shade: Colour,
): void {
  // Each puff is its centre along the cloud, its radius and its vertical offset, all as shares of
  // the width.
  const puffs = [
    [0.25, 0.16, 0],
    [0.52, 0.24, -0.12],
    [0.78, 0.15, 0.02],
  ] as const;
  // The shaded pass comes first and reaches row y + 1, while the lit pass stops at row y, so a
  // shaded edge shows under the base.
  for (const [value, drop] of [
    [shade, 1],
    [light, 0],
  ] as const) {
    for (const [at, size, lift] of puffs) {
      const [radius, centre] = [size * width, y + lift * width + drop];
      for (let row = Math.ceil(centre - radius); row <= y; row++) {
        // Half the circle's width at this row. For width 20, the middle lit puff has radius 4.8
        // and is 8 pixels wide at the base. The max prevents the root of a negative number.
        const half = radius * Math.sqrt(Math.max(0, 1 - ((row - centre) / radius) ** 2));
        fillRect(
          image,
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

/** Draws the sky down to the horizon, with its clouds, sun, moon and stars. */
export function drawSky(period: Period, width: number, horizon: number, random: Random): Image {
  const image = createImage(width, 96);
  fillBands(image, 0, horizon, SKIES[period].map(colour));
  // This is drawn for every period, so day and dusk place their clouds alike from the same seed.
  // At night the stars use up numbers first.
  const side = random() < 0.5 ? 20 : 76;
  if (period === "night") {
    drawStars(image, horizon, random);
    drawMoon(image, side, 27);
  }
  if (period === "dusk") drawSun(image, side, horizon - 12, 7, colour("#fff0c0"), colour("#fbd9a0"));
  const clouds: Record<Period, [string, string]> = {
    day: ["#f6fbf4", "#cfe9f1"],
    dusk: ["#f6b8a0", "#b97aa0"],
    night: ["#33457c", "#273566"],
  };
  const [lit, shaded] = clouds[period];
  for (let cloud = 0; cloud < image.width / 32; cloud++) {
    const size = 18 + Math.floor(random() * 14);
    const x = Math.floor(cloud * 34 + random() * 16) - 8;
    // The moon's radius is 6, so the margin of 9 leaves a small gap. With side 20, a cloud from
    // column 8 to 26 is dropped.
    const hidesMoon = period === "night" && x < side + 9 && x + size > side - 9;
    if (hidesMoon) continue;
    drawCloud(image, x, 30 + Math.floor(random() * 9), size, colour(lit), colour(shaded));
  }
  return image;
}

/** Layers the sky, the land (tinted for the time of day) and the lamps (untinted). */
export function composeScene(sky: Image, land: Image, lamps: Image, period: Period, place: Place): Image {
  // Pixels that no layer covers stay black.
  const scene = createImage(land.width, land.height, INK.black);
  stamp(scene, sky, 0, 0);
  stamp(scene, tinted(land, period, place), 0, 0);
  if (period !== "day") stamp(scene, lamps, 0, 0);
  return scene;
}
