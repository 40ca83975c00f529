import { type LayerShift, normalizeColorShift } from "../../core/avatar/appearance";
import { type AvatarCategory, COLOR_GROUPS, type ColorGroup, type TamerColorShift } from "../../data/avatar";
import { clamp } from "../../shared/numbers";
import { hsvToRgb, parseHexColor, type Rgb, rgbToHex, rgbToHsv } from "./colors";

/** The colours that the sheets are drawn with. Each group starts with its base colour. */
const PALETTES: Partial<Record<AvatarCategory, Partial<Record<ColorGroup, string>>>> = {
  eyes: {
    main: "314a7b 5263bd 3a6b73 84c5d6 3a6b3a 63a563 192908 4a5a31 4a2910 734231 e67b31 665a56 7b6394 af94c5",
  },
  hair: { main: "e0a638 87630e edd77e" },
  shirt: {
    main: "623137 9b3746 572b31 88313e",
    details: "eecd48 d09e37 deaa32 cc933c 7e5c47 a97654",
    details2:
      "a8b0bd d3d7de c0bfca bab9c6 e1e0eb 696969 7f7f7f f4f4f4 d3d3d3 474a58 5c5f70 dcd1dc f7eaf7 bcbcbc 6a6a6a dbdbdb 585858 ecf2f1 cbd0d1",
  },
  pants: {
    main: "623137 9b3746",
    details: "eecd48 d09e37",
    details2: "a8b0bd d3d7de 9b9b9b c3c3c3 383950 4b4f63",
  },
  hat: { main: "686577 4d3b44 665a56", details: "8f8c9d c3c2c7", details2: "2c1a37" },
  accessory: { main: "3a73c5 294a84 7ba5d6 9ca5a5 e6efef 7e5c47 a97654 a8b0bd d3d7de" },
};

/** Never recoloured. */
const OUTLINE: Rgb = [44, 26, 55];
const FALLBACK_BASE_COLOR: Rgb = [216, 224, 229];
const MAX_SQUARED_DISTANCE = 18 ** 2;
const MIN_DIVISOR = 0.0001;

interface PaletteColor {
  group: ColorGroup;
  color: Rgb;
}

function paletteOf(category: AvatarCategory): PaletteColor[] {
  return COLOR_GROUPS.flatMap((group) =>
    (PALETTES[category]?.[group] ?? "").split(" ").flatMap((hex) => {
      const color = parseHexColor(hex);
      return color ? [{ group, color }] : [];
    }),
  );
}

function squaredDistance(a: Rgb, b: Rgb): number {
  return (a[0] - b[0]) ** 2 + (a[1] - b[1]) ** 2 + (a[2] - b[2]) ** 2;
}

/** The nearest colour within reach; of two equally near, the later one. */
function matchPaletteColor(palette: readonly PaletteColor[], pixel: Rgb): PaletteColor | null {
  let match: PaletteColor | null = null;
  let best = MAX_SQUARED_DISTANCE;
  for (const entry of palette) {
    const distance = squaredDistance(entry.color, pixel);
    if (distance <= best) [match, best] = [entry, distance];
  }
  return match;
}

function shiftColor(color: Rgb, shift: TamerColorShift): Rgb {
  const { h, s, v } = rgbToHsv(color);
  return hsvToRgb({ h: h + shift.h, s: clamp(s * shift.s, 0, 1), v: clamp(v * shift.v, 0, 1) });
}

/** Snaps RGBA pixels to the category's palette and shifts them, in place. */
export function recolorTamerLayer(
  pixels: Uint8ClampedArray,
  category: AvatarCategory,
  shift: LayerShift,
): void {
  if (!shift) return;
  const palette = paletteOf(category);
  for (let at = 0; at < pixels.length; at += 4) {
    const [r = 0, g = 0, b = 0, alpha] = pixels.subarray(at, at + 4);
    if (alpha === 0 || squaredDistance([r, g, b], OUTLINE) === 0) continue;
    const match = matchPaletteColor(palette, [r, g, b]);
    if (match) pixels.set(shiftColor(match.color, "main" in shift ? shift[match.group] : shift), at);
  }
}

function paletteBaseColor(category: AvatarCategory, group: ColorGroup): Rgb {
  const palette = paletteOf(category);
  return (palette.find((entry) => entry.group === group) ?? palette[0])?.color ?? FALLBACK_BASE_COLOR;
}

/** Adapts a shift that was tuned on hair, so that it leads to the same hue from another group's base colour. */
export function shiftWithHairHue(
  category: AvatarCategory,
  group: ColorGroup,
  shift: TamerColorShift,
): TamerColorShift {
  if (shift.h === 0) return shift;
  const offset = rgbToHsv(paletteBaseColor("hair", "main")).h - rgbToHsv(paletteBaseColor(category, group)).h;
  return { ...shift, h: (shift.h + Math.round(offset)) % 360 };
}

/** The group's base colour after the shift. */
export function shiftedPaletteHex(
  category: AvatarCategory,
  group: ColorGroup,
  shift: TamerColorShift,
): string {
  return rgbToHex(shiftColor(paletteBaseColor(category, group), normalizeColorShift(shift)));
}

/** The shift that takes the group's base colour as close to this colour as the limits allow. */
export function shiftForHexColor(category: AvatarCategory, group: ColorGroup, hex: string): TamerColorShift {
  const color = parseHexColor(hex);
  if (!color) return normalizeColorShift({});
  const from = rgbToHsv(paletteBaseColor(category, group));
  const to = rgbToHsv(color);
  const turn = to.h - from.h;
  const factor = (target: number, base: number) => (base > MIN_DIVISOR ? target / base : target);
  return normalizeColorShift({
    h: Math.abs(turn) > 180 ? turn - 360 * Math.sign(turn) : turn,
    s: factor(to.s, from.s),
    v: factor(to.v, from.v),
  });
}
