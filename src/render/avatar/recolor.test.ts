/*
 * Checks the recolouring of pixels and the conversions between picked colours, shifts and slider
 * values. Expected colours are worked out from the palettes' base colours, so changing a palette
 * entry can change these results.
 */
import { expect, test } from "vitest";
import type { AvatarCategory } from "../../data/avatar";
import { hexToHsvPercent, hsvPercentToHex } from "./colors";
import { recolorTamerLayer, shiftedPaletteHex, shiftForHexColor, shiftWithHairHue } from "./recolor";

const NEUTRAL = { h: 0, s: 1, v: 1 };
const DARK_DETAILS = { main: NEUTRAL, details: NEUTRAL, details2: { h: 0, s: 1, v: 0 } };

// The snapping row lies at squared distance 2² + 1² = 5 from its palette colour, well within 18² =
// 324. The last two rows differ by 1 in red: the exact outline is skipped, while its neighbour
// matches details2 and turns black.
test.each<[string, AvatarCategory, number[], Parameters<typeof recolorTamerLayer>[2], number[]]>([
  ["red hair", "hair", [224, 166, 56], { h: -35, s: 1.25, v: 1 }, [224, 29, 14]],
  ["black hair", "hair", [224, 166, 56], { h: 0, s: 0.35, v: 0.38 }, [85, 77, 63]],
  ["a colour near the palette snaps to it", "shirt", [100, 50, 55], DARK_DETAILS, [98, 49, 55]],
  ["a colour outside the palette stays", "shirt", [120, 120, 40], DARK_DETAILS, [120, 120, 40]],
  ["the outline stays", "hat", [44, 26, 55], DARK_DETAILS, [44, 26, 55]],
  ["a group takes its own shift", "hat", [45, 26, 55], DARK_DETAILS, [0, 0, 0]],
])("recolouring: %s", (_, category, rgb, shift, expected) => {
  // An alpha of 200 shows that recolouring leaves opacity alone.
  const pixels = new Uint8ClampedArray([...rgb, 200]);
  recolorTamerLayer(pixels, category, shift);
  expect([...pixels]).toEqual([...expected, 200]);
});

// White is out of reach for the dark hat colour: its brightest channel, 55, stops at three times
// its value, 165 or A5.
test.each([
  ["hair", "main", "#FF0000", "#FF0000"],
  ["shirt", "main", "#2040c0", "#2040C0"],
  ["hat", "details2", "#fff", "#A5A5A5"],
] as const)("picking a colour for %s %s: %s gives %s", (category, group, picked, shown) => {
  expect(shiftedPaletteHex(category, group, shiftForHexColor(category, group, picked))).toBe(shown);
});

test.each(["hair", "shirt", "eyes", "accessory"] as const)(
  "the shift that makes hair blue makes %s blue",
  (category) => {
    const shift = shiftWithHairHue(category, "main", { h: 175, s: 1.25, v: 1 });
    // Hair's base hue is about 39, and 39 + 175 = 214. A precision of -1 accepts a difference
    // below 5 degrees.
    expect(hexToHsvPercent(shiftedPaletteHex(category, "main", shift)).h).toBeCloseTo(214, -1);
  },
);

// A malformed colour reads as white, and a hue of 480 wraps to 120.
test("hex colours convert to and from slider values", () => {
  expect(hexToHsvPercent(" #f00 ")).toEqual({ h: 0, s: 100, v: 100 });
  expect(hexToHsvPercent("#ff00")).toEqual({ h: 0, s: 0, v: 100 });
  expect(hsvPercentToHex({ h: 480, s: 100, v: 100 })).toBe("#00FF00");
});
