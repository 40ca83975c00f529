import { clamp } from "../../shared/numbers";
import type { PixelData } from "../text/glyphs";

/** Dark icons for bright backgrounds, light ones for dark backgrounds. */
export type IconTheme = "dark" | "light";

/** The luminance on which white and black stand out equally well. */
const THRESHOLD = Math.sqrt(1.05 * 0.05) - 0.05;
/** A theme stays while the background lies this near to the threshold. */
const HYSTERESIS = 0.025;
const LEAST_CONTRAST = 3;
const FAINTEST = 0.25;
const STRONGEST = 0.85;
const HALVINGS = 8;
const MOST_LOOKS = 32;

/** The mean luminance of pixels, 0 to 1; a transparent one counts as black. */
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

export function chooseIconTheme(luminance: number, previous?: IconTheme): IconTheme {
  const margin = previous === "light" ? HYSTERESIS : previous === "dark" ? -HYSTERESIS : 0;
  if (previous === "dark") return luminance >= THRESHOLD + margin ? "dark" : "light";
  return luminance <= THRESHOLD + margin ? "light" : "dark";
}

/** How strongly an icon that rests is drawn: as faintly as it still stands out from what is behind it. */
export function inactiveIconAlpha(theme: IconTheme, luminance: number): number {
  const isReadable = (alpha: number) => contrast(theme, luminance, alpha) >= LEAST_CONTRAST;
  if (isReadable(FAINTEST)) return FAINTEST;
  if (!isReadable(STRONGEST)) return STRONGEST;
  let [faint, strong] = [FAINTEST, STRONGEST];
  for (let step = 0; step < HALVINGS; step += 1) {
    const middle = (faint + strong) / 2;
    if (isReadable(middle)) strong = middle;
    else faint = middle;
  }
  return strong;
}

function contrast(theme: IconTheme, luminance: number, alpha: number): number {
  const behind = clamp(luminance, 0, 1);
  const icon = (theme === "light" ? alpha : 0) + behind * (1 - alpha);
  return (Math.max(behind, icon) + 0.05) / (Math.min(behind, icon) + 0.05);
}

/** At the threshold it makes no difference whether dark icons are lost in the darkest place or light ones in the brightest. */
function middleLuminance(luminances: readonly number[]): number {
  const [darkest, brightest] = [Math.min(...luminances), Math.max(...luminances)];
  return Math.sqrt((darkest + 0.05) * (brightest + 0.05)) - 0.05;
}

/** How the icons look over one background. */
export interface IconLook {
  theme: IconTheme;
  /** Opacity of the icons that rest: the same for all, so that only the chosen one stands out. */
  alpha: number;
}

/** Remembers the look over each background, because reading pixels back is slow. */
export class IconLooks {
  readonly #known = new Map<string, IconLook>();
  #latest: IconTheme | undefined;

  find(background: string): IconLook | undefined {
    const look = this.#known.get(background);
    if (look) this.#latest = look.theme;
    return look;
  }

  /** `luminances` are those behind the icons. */
  learn(background: string, luminances: readonly number[]): IconLook {
    const theme = chooseIconTheme(middleLuminance(luminances), this.#latest);
    const alpha = Math.max(...luminances.map((luminance) => inactiveIconAlpha(theme, luminance)));
    const look = { theme, alpha };
    this.#latest = theme;
    this.#known.set(background, look);
    const [oldest] = this.#known.keys();
    if (this.#known.size > MOST_LOOKS && oldest !== undefined) this.#known.delete(oldest);
    return look;
  }
}
