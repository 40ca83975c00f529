/*
 * Checks the pure calculations behind the fusion panels: positions, backdrop tiles, emblem choice
 * and glow colour. No canvas is needed, as the functions take plain numbers, names or pixel bytes.
 */
import { expect, it } from "vitest";
import type { FusionIntroDescriptor } from "../../../data/battle-scene";
import { glowColourOf } from "./image-effects";
import { getMultiFusionArt } from "./multi-panel";
import { getBlastCover, tileBackdrop } from "./pair-panel";
import { getComponentSlide } from "./transformation";

/**
 * Starting at y 50 exposes a calculation that forgets the panel's own offset.
 */
const panel = { x: 0, y: 50, w: 96, h: 46 };

it("slides components across from alternating sides, resting in the middle", () => {
  const path = (index: number) =>
    [0, 0.3, 0.7, 1].map((progress) => getComponentSlide(index, panel, progress).x);
  expect([path(0), path(1)]).toEqual([
    [-32, 32, 32, 96],
    [96, 32, 32, -32],
  ]);
});

it("drops the blast from above the panel, through its middle and out of the bottom", () => {
  // At 0.56 the blast is centred: 50 + (46 - 64) / 2 = 41.
  expect([0, 0.56, 1].map((progress) => getBlastCover(progress, panel).y)).toEqual([-14, 41, 96]);
});

// The offsets differ by the image's height of 320, so they have to wrap to the same place.
it.each([10, 330, -310])("tiles the backdrop alike at offset %i", (offset) => {
  expect(tileBackdrop({ width: 128, height: 320 }, panel, offset)).toEqual([{ x: -16, y: -77 }]);
});

it("covers the panel where two copies of the backdrop meet", () => {
  expect(tileBackdrop({ width: 128, height: 320 }, panel, 150).map(({ y }) => y)).toEqual([-257, 63]);
});

it.each([
  ["Crestel X3GM", "Torvane (2010)", "wendal-fusion/quorl-heart-vantor.png"],
  ["Siege Torvane", "Torvane (2010)", "wendal-fusion/vantor.png"],
  ["Oracan", "Torvane", "OmbriQuorl5.png"],
])("chooses the emblem for %s from %s", (result, component, file) => {
  const fusion = {
    result: { name: result },
    components: [{ name: component }],
  } as unknown as FusionIntroDescriptor;
  expect(getMultiFusionArt(fusion)).toContain(file);
});

it("takes a glow from the coloured, visible pixels", () => {
  // Grey has no colour spread and the blue pixel is transparent, so both weigh 0. The first pixel
  // leaves ratios of 1, 0.5 and 0, and 255 * 0.5 ** 4 rounds to 16.
  expect(glowColourOf(Uint8ClampedArray.of(100, 50, 0, 255, 9, 9, 9, 255, 0, 0, 255, 0))).toBe(
    "rgb(255 16 0)",
  );
});
