/*
 * Converts colours between RGB channels of 0 to 255, hex text and HSV. The percent functions build
 * on the others and are the pair for whole-number HSV values.
 */
import { clamp, wrapIndex } from "../../shared/numbers";

export type Rgb = readonly [r: number, g: number, b: number];

/** Hue in degrees. Saturation and value are fractions, or percentages where a function's name says so. */
export interface Hsv {
  h: number;
  s: number;
  v: number;
}

export function rgbToHsv([r, g, b]: Rgb): Hsv {
  const max = Math.max(r, g, b);
  const range = max - Math.min(r, g, b);
  const v = max / 255;
  if (range === 0) return { h: 0, s: 0, v };
  let sector = (r - g) / range + 4;
  // The largest channel picks the third of the colour wheel. For 255, 0, 128 the sector is about
  // -0.5, which wrapIndex turns from -30 into 330 degrees.
  if (max === r) sector = (g - b) / range;
  else if (max === g) sector = (b - r) / range + 2;
  return { h: wrapIndex(60 * sector, 360), s: range / max, v };
}

export function hsvToRgb({ h, s, v }: Hsv): Rgb {
  const sector = wrapIndex(h, 360) / 60;
  const c = v * s;
  const x = c * (1 - Math.abs((sector % 2) - 1));
  // Each list holds one channel's share for the six sectors. Hue 90 at full saturation and value
  // is sector 1.5, so red gets x = 0.5 and the result is 128, 255, 0.
  const channel = (bySector: readonly number[]) =>
    Math.round(((bySector[Math.floor(sector)] ?? 0) + (v - c)) * 255);
  return [channel([c, x, 0, 0, x, c]), channel([x, c, c, x, 0, 0]), channel([0, 0, x, c, c, x])];
}

/** Reads three or six hex digits, with or without "#". */
export function parseHexColor(text: string): Rgb | null {
  const digits = text.trim().replace(/^#/, "");
  // Doubles each digit, so "f80" becomes "ff8800".
  const full = digits.length === 3 ? digits.replace(/./g, "$&$&") : digits;
  if (!/^[0-9a-f]{6}$/i.test(full)) return null;
  const value = Number.parseInt(full, 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}

export function rgbToHex(rgb: Rgb): string {
  return `#${rgb.map((channel) => channel.toString(16).padStart(2, "0")).join("")}`.toUpperCase();
}

/** Invalid text gives white. */
export function hexToHsvPercent(text: string): Hsv {
  const { h, s, v } = rgbToHsv(parseHexColor(text) ?? [255, 255, 255]);
  // A hue of 359.6 rounds to 360, which the remainder turns into 0.
  return { h: Math.round(h) % 360, s: Math.round(s * 100), v: Math.round(v * 100) };
}

export function hsvPercentToHex({ h, s, v }: Hsv): string {
  return rgbToHex(hsvToRgb({ h, s: clamp(s, 0, 100) / 100, v: clamp(v, 0, 100) / 100 }));
}
