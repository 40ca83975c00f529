/*
 * Checks the choice between dark and light icons, the opacity of inactive ones and the cache of
 * results. The expected opacities follow from the contrast (lighter + 0.05) / (darker + 0.05) and
 * its target of 3.
 */
import { expect, it } from "vitest";
import {
  chooseIconTheme,
  IconStyleCache,
  type IconTheme,
  inactiveIconAlpha,
  meanLuminance,
} from "./icon-contrast";

// The threshold is about 0.179, and the previous theme shifts it by 0.025: light icons stay up to
// about 0.204, dark ones down to about 0.154.
it.each<[number, IconTheme | undefined, IconTheme]>([
  [0.19, "light", "light"],
  [0.19, "dark", "dark"],
  [0.19, undefined, "dark"],
  [0.21, "light", "dark"],
  [0.15, "dark", "light"],
])("luminance %f with previous theme %s gives %s icons", (luminance, previous, theme) => {
  expect(chooseIconTheme(luminance, previous)).toBe(theme);
});

it.each<[IconTheme, number, number]>([
  ["dark", 0, 0.85],
  ["dark", 0.3, 0.7796875],
  ["dark", 1, 0.7],
])("draws an inactive %s icon over %f with opacity %f", (theme, luminance, alpha) => {
  expect(inactiveIconAlpha(theme, luminance)).toBeCloseTo(alpha, 2);
});

it.each([0, 25, 48, 70, 90, 115])("keeps inactive light icons readable on a canvas of grey %d", (grey) => {
  const luminanceOf = (value: number) => meanLuminance({ data: [value, value, value, 255] });
  const alpha = inactiveIconAlpha("light", luminanceOf(grey));
  // Blends white over the grey in encoded values, as the canvas does, and only then converts to
  // luminance.
  const icon = luminanceOf(grey + alpha * (255 - grey));
  expect((icon + 0.05) / (luminanceOf(grey) + 0.05)).toBeCloseTo(3, 1);
});

it("picks the theme with the best worst-case contrast and one opacity for all icons", () => {
  // The middle is sqrt(0.07 * 0.45) - 0.05, about 0.127, which is below the threshold.
  const style = new IconStyleCache().compute("night", [0.02, 0.02, 0.02, 0.4]);
  expect(style.theme).toBe("light");
  expect(style.alpha).toBe(inactiveIconAlpha("light", 0.4));
  expect(new IconStyleCache().compute("evening", [0.12, 0.9, 0.12]).theme).toBe("dark");
});

it("counts transparent pixels as black", () => {
  expect(meanLuminance({ data: [255, 255, 255, 255, 255, 255, 255, 0] })).toBeCloseTo(0.5);
});

it("caches the styles of the last 32 backgrounds", () => {
  const styles = new IconStyleCache();
  // Even scenes are black and odd ones white. The 33rd entry pushes out the first.
  for (let index = 0; index < 33; index += 1) styles.compute(`scene ${index}`, [index % 2, index % 2]);
  expect(styles.find("scene 0")).toBeUndefined();
  expect(styles.find("scene 1")?.theme).toBe("dark");
  expect(styles.find("scene 2")?.theme).toBe("light");
});
