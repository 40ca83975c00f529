import { clamp } from "../../shared/numbers";
import type { PixelData } from "../text/glyphs";

/** Dark icons for bright backgrounds, light ones for dark backgrounds. */
export type IconTheme = "dark" | "light";

/** The luminance at which white and black have equal contrast. */
const THRESHOLD = Math.sqrt(1.05 * 0.05) - 0.05;
/** The previous theme is kept while the luminance is this close to the threshold. */
const HYSTERESIS = 0.025;
const MIN_CONTRAST = 3;
const MIN_ALPHA = 0.25;
const MAX_ALPHA = 0.85;
const BISECTION_STEPS = 8;
const ICON_CACHE_LIMIT = 32;

/** Returns a value from 0 to 1. Transparent pixels count as black. */
export function meanLuminance({ data }: Pick<PixelData, "data">): number {
  if (data.length === 0) return 1;
  const light = (index: number, alpha: number) => srgbToLinear(((data[index] ?? 0) / 255) * alpha);
  let sum = 0;
  for (let index = 0; index < data.length; index += 4) {
    const alpha = (data[index + 3] ?? 0) / 255;
    sum += 0.2126 * light(index, alpha) + 0.7152 * light(index + 1, alpha) + 0.0722 * light(index + 2, alpha);
  }
  return sum / (data.length / 4);
}

function srgbToLinear(value: number): number {
  return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
}

function linearToSrgb(value: number): number {
  return value <= 0.0031308 ? value * 12.92 : 1.055 * value ** (1 / 2.4) - 0.055;
}

export function chooseIconTheme(luminance: number, previous?: IconTheme): IconTheme {
  const margin = previous === "light" ? HYSTERESIS : previous === "dark" ? -HYSTERESIS : 0;
  if (previous === "dark") return luminance >= THRESHOLD + margin ? "dark" : "light";
  return luminance <= THRESHOLD + margin ? "light" : "dark";
}

/** Returns the lowest opacity at which an inactive icon still has enough contrast. */
export function inactiveIconAlpha(theme: IconTheme, luminance: number): number {
  const isReadable = (alpha: number) => contrast(theme, luminance, alpha) >= MIN_CONTRAST;
  if (isReadable(MIN_ALPHA)) return MIN_ALPHA;
  if (!isReadable(MAX_ALPHA)) return MAX_ALPHA;
  let [faint, strong] = [MIN_ALPHA, MAX_ALPHA];
  for (let step = 0; step < BISECTION_STEPS; step += 1) {
    const middle = (faint + strong) / 2;
    if (isReadable(middle)) strong = middle;
    else faint = middle;
  }
  return strong;
}

function contrast(theme: IconTheme, luminance: number, alpha: number): number {
  const behind = clamp(luminance, 0, 1);
  // The canvas blends the encoded values, which leaves a light icon darker than a blend of the luminances.
  const icon =
    theme === "light" ? srgbToLinear(alpha + linearToSrgb(behind) * (1 - alpha)) : behind * (1 - alpha);
  return (Math.max(behind, icon) + 0.05) / (Math.min(behind, icon) + 0.05);
}

/**
 * A geometric mean: at the threshold, dark icons on the darkest slot and light icons on the brightest have
 * equal contrast.
 */
function middleLuminance(luminances: readonly number[]): number {
  const [darkest, brightest] = [Math.min(...luminances), Math.max(...luminances)];
  return Math.sqrt((darkest + 0.05) * (brightest + 0.05)) - 0.05;
}

export interface IconStyle {
  theme: IconTheme;
  /** Opacity of inactive icons. All share one value, so that only the selected icon stands out. */
  alpha: number;
}

/** Caches the style per background, because reading pixels back is slow. */
export class IconStyleCache {
  readonly #known = new Map<string, IconStyle>();
  #latest: IconTheme | undefined;

  find(background: string): IconStyle | undefined {
    const style = this.#known.get(background);
    if (style) this.#latest = style.theme;
    return style;
  }

  /** `luminances` are measured behind each icon. */
  compute(background: string, luminances: readonly number[]): IconStyle {
    const theme = chooseIconTheme(middleLuminance(luminances), this.#latest);
    const alpha = Math.max(...luminances.map((luminance) => inactiveIconAlpha(theme, luminance)));
    const style = { theme, alpha };
    this.#latest = theme;
    this.#known.set(background, style);
    const [oldest] = this.#known.keys();
    if (this.#known.size > ICON_CACHE_LIMIT && oldest !== undefined) this.#known.delete(oldest);
    return style;
  }
}
