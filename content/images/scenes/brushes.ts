import { clamp } from "../../../src/shared/numbers";
import type { Random } from "../../../src/shared/random";
import { type Colour, colour, fillRect, type Image, pixelAt, setPixel, stamp } from "../../drawing/image";
import { drawLetters } from "../../drawing/letters";
import { RAMPS, type RampName } from "../../drawing/ramps";
import { mix, recoloured } from "../../drawing/tint";

export const SCREEN = 96;
export const PANORAMA = 2 * SCREEN;
/** The care icons cover the rows from here down. */
const ICON_BAR_TOP = 81;
const HAZE = colour("#c4e2e2");

/** `brightness` runs from the ramp's outline (0) to its highlight (1); `distance` fades it into haze (0 to 1). */
export function toneOf(ramp: RampName, brightness: number, distance = 0): Colour {
  const { outline, dark, mid, light, highlight } = RAMPS[ramp];
  const tones = [outline, dark, mid, light, highlight];
  const at = clamp(brightness * 4, 0, 3.999);
  const tone = mix(tones[Math.floor(at)] ?? mid, tones[Math.floor(at) + 1] ?? light, at % 1);
  return mix(tone, HAZE, distance);
}

/** Fades an image into haze; `distance` is 0 to 1. */
export function hazed(image: Image, distance: number): Image {
  return recoloured(image, (value) => mix(value, HAZE, distance));
}

/** Draws a scenery prop, faded by its distance. */
export function prop(text: string, ramps: readonly [RampName, RampName?, RampName?], distance = 0): Image {
  const image = drawLetters(text, ...ramps);
  return distance === 0 ? image : hazed(image, distance);
}

/** Draws a prop with its bottom centre at (x, y). */
export function plant(scene: Image, item: Image, x: number, y: number, mirrored = false): void {
  stamp(scene, item, Math.round(x - item.width / 2), y - item.height + 1, mirrored);
}

/** The y of the terrain's surface for every column of a panorama. */
type Skyline = readonly number[];

/** Repeats positions once per screen width of the scene. Each position's first number is its x. */
export function along<Place extends readonly number[]>(scene: Image, places: readonly Place[]): number[][] {
  const screens = Math.ceil(scene.width / SCREEN);
  return Array.from({ length: screens }, (_, screen) =>
    places.map(([x = 0, ...rest]) => [x + screen * SCREEN, ...rest]),
  ).flat();
}

/** Draws a prop at the given positions, repeated once per screen width. */
export function plantAlong(
  scene: Image,
  item: Image,
  places: readonly (readonly [x: number, y: number])[],
  mirrored = false,
): void {
  for (const [x = 0, y = 0] of along(scene, places)) plant(scene, item, x, y, mirrored);
}

export function rollingHills(random: Random, top: number, swell: number): Skyline {
  const [first, second] = [random() * 6.3, random() * 6.3];
  return Array.from({ length: PANORAMA }, (_, x) =>
    Math.round(top + swell * (0.6 * Math.sin(x / 15 + first) + 0.4 * Math.sin(x / 6.5 + second))),
  );
}

/** Sharp peaks with straight sides. */
export function peaks(random: Random, top: number, bottom: number, distance: number): Skyline {
  const tips: [number, number][] = [];
  for (let x = -distance * random(); x < PANORAMA + distance; x += distance * (0.7 + random() * 0.6)) {
    tips.push([x, top + random() * (bottom - top) * 0.5]);
  }
  return Array.from({ length: PANORAMA }, (_, x) => {
    const rows = tips.map(([at, tip]) => tip + Math.abs(x - at) * 0.95);
    return Math.round(Math.min(bottom, ...rows));
  });
}

/** Fills mountains under a skyline, shading the slopes that fall to the right. */
export function fillPeaks(
  scene: Image,
  skyline: Skyline,
  light: Colour,
  shade: Colour,
  bottom: number,
): void {
  skyline.forEach((top, x) => {
    const isShaded = (skyline[x + 1] ?? top) > top || (skyline[x - 1] ?? top) < top;
    fillRect(scene, x, top, 1, bottom - top, isShaded ? shade : light);
  });
}

/** Fills the land under a skyline, with `rim` as the colour of its top row. */
export function fillLand(
  scene: Image,
  skyline: Skyline,
  value: Colour,
  rim: Colour = value,
  bottom = 96,
): void {
  skyline.forEach((top, x) => {
    fillRect(scene, x, top, 1, bottom - top, value);
    setPixel(scene, x, top, rim);
  });
}

/** Strips of ground that widen towards the viewer, each a little different in tone. */
export function fillGround(scene: Image, random: Random, top: number, near: Colour, far: Colour): void {
  let y = top;
  let height = 2;
  const phase = random() * 6;
  for (let strip = 0; y < 96; strip++) {
    const value = mix(far, near, Math.min(1, strip / 5));
    for (let x = 0; x < scene.width; x++) {
      const wave = strip === 0 ? 0 : Math.round(Math.sin(x / (9 + strip * 3) + phase + strip * 2) * 0.8);
      fillRect(scene, x, y + wave, 1, 96 - y, value);
    }
    y += height;
    height += 2;
  }
}

/** Scatters small props over the ground, avoiding the row where the pet stands and the care icons. */
export function scatter(
  scene: Image,
  random: Random,
  items: readonly Image[],
  count: number,
  top = 60,
): void {
  const places = Array.from(
    { length: Math.round((count * scene.width) / SCREEN) },
    () => [random() * scene.width, top + random() * (ICON_BAR_TOP - top)] as const,
  );
  for (const [x, y] of places.sort((a, b) => a[1] - b[1])) {
    const item = items[Math.floor(random() * items.length)];
    if (item && Math.abs(y - 66) > 2) plant(scene, item, x, Math.round(y), random() < 0.5);
  }
}

/** Short flashes of light on water. */
export function glitter(
  scene: Image,
  random: Random,
  top: number,
  bottom: number,
  value: Colour,
  count: number,
): void {
  for (let flash = 0; flash < (count * scene.width) / SCREEN; flash++) {
    const y = top + Math.floor(random() * (bottom - top));
    const length = 2 + Math.floor(((y - top) / (bottom - top)) * 5 + random() * 3);
    const x = Math.floor(random() * scene.width);
    for (let column = x; column < x + length; column++)
      if (pixelAt(scene, column, y)) setPixel(scene, column, y, value);
  }
}
