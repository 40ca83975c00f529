import { clamp } from "../../../src/shared/numbers";
import type { Random } from "../../../src/shared/random";
import { drawLetters } from "../../drawing/letters";
import { type Colour, colour, fillRect, type Picture, pixelAt, setPixel, stamp } from "../../drawing/picture";
import { RAMPS, type RampName } from "../../drawing/ramps";
import { mix, recoloured } from "../../drawing/tint";

export const SCREEN = 96;
export const PANORAMA = 2 * SCREEN;
/** The care icons lie over the rows from here on. */
const CALM_FROM = 81;
const HAZE = colour("#c4e2e2");

/** A tone of a ramp, from its outline (0) to its highlight (1), paler the farther away it lies (1 is gone). */
export function toneOf(ramp: RampName, brightness: number, distance = 0): Colour {
  const { outline, dark, mid, light, highlight } = RAMPS[ramp];
  const tones = [outline, dark, mid, light, highlight];
  const at = clamp(brightness * 4, 0, 3.999);
  const tone = mix(tones[Math.floor(at)] ?? mid, tones[Math.floor(at) + 1] ?? light, at % 1);
  return mix(tone, HAZE, distance);
}

/** The same picture, paler with distance. */
export function hazed(picture: Picture, distance: number): Picture {
  return recoloured(picture, (value) => mix(value, HAZE, distance));
}

/** A thing of the scenery, drawn once and paler with distance. */
export function prop(text: string, ramps: readonly [RampName, RampName?, RampName?], distance = 0): Picture {
  const picture = drawLetters(text, ...ramps);
  return distance === 0 ? picture : hazed(picture, distance);
}

/** Sets a thing on the ground: `x` is its middle, `y` its lowest row. */
export function plant(scene: Picture, thing: Picture, x: number, y: number, mirrored = false): void {
  stamp(scene, thing, Math.round(x - thing.width / 2), y - thing.height + 1, mirrored);
}

/** The row of the land's surface for every column, as far as the widest picture reaches. */
type Skyline = readonly number[];

/** Things stand at the same places of every screen that a wide picture holds; the first number is the column. */
export function along<Place extends readonly number[]>(scene: Picture, places: readonly Place[]): number[][] {
  const screens = Math.ceil(scene.width / SCREEN);
  return Array.from({ length: screens }, (_, screen) =>
    places.map(([x = 0, ...rest]) => [x + screen * SCREEN, ...rest]),
  ).flat();
}

/** Plants one thing at the same places of every screen. */
export function plantAlong(
  scene: Picture,
  thing: Picture,
  places: readonly (readonly [x: number, y: number])[],
  mirrored = false,
): void {
  for (const [x = 0, y = 0] of along(scene, places)) plant(scene, thing, x, y, mirrored);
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

/** Fills mountains under a skyline: slopes that fall to the right lie in the shade. */
export function fillPeaks(
  scene: Picture,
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

/** Fills the land under a skyline; its top row catches the light. */
export function fillLand(
  scene: Picture,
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
export function fillGround(scene: Picture, random: Random, top: number, near: Colour, far: Colour): void {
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

/** Small marks strewn over the ground; it stays calm where the creature stands and under the care icons. */
export function strew(
  scene: Picture,
  random: Random,
  things: readonly Picture[],
  count: number,
  top = 60,
): void {
  const places = Array.from(
    { length: Math.round((count * scene.width) / SCREEN) },
    () => [random() * scene.width, top + random() * (CALM_FROM - top)] as const,
  );
  for (const [x, y] of places.sort((a, b) => a[1] - b[1])) {
    const thing = things[Math.floor(random() * things.length)];
    if (thing && Math.abs(y - 66) > 2) plant(scene, thing, x, Math.round(y), random() < 0.5);
  }
}

/** Short flashes of light on water. */
export function glitter(
  scene: Picture,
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
