import { expect, it } from "vitest";
import {
  chooseIconTheme,
  IconLooks,
  type IconTheme,
  inactiveIconAlpha,
  meanLuminance,
} from "./icon-contrast";

it.each<[number, IconTheme | undefined, IconTheme]>([
  [0.19, "light", "light"],
  [0.19, "dark", "dark"],
  [0.19, undefined, "dark"],
  [0.21, "light", "dark"],
  [0.15, "dark", "light"],
])("over luminance %f after %s come %s icons", (luminance, previous, theme) => {
  expect(chooseIconTheme(luminance, previous)).toBe(theme);
});

it.each<[IconTheme, number, number]>([
  ["dark", 0, 0.85],
  ["light", 0, 0.25],
  ["dark", 0.3, 0.7796875],
  ["dark", 1, 0.7],
  ["light", 0.2, 0.625],
])("draws a resting %s icon over %f with opacity %f", (theme, luminance, alpha) => {
  expect(inactiveIconAlpha(theme, luminance)).toBeCloseTo(alpha, 2);
});

it("takes the icons whose worst one can be read best, all equally strong", () => {
  const look = new IconLooks().learn("night", [0.02, 0.02, 0.02, 0.4]);
  expect(look.theme).toBe("light");
  expect(look.alpha).toBe(inactiveIconAlpha("light", 0.4));
  expect(new IconLooks().learn("evening", [0.12, 0.9, 0.12]).theme).toBe("dark");
});

it("counts what is transparent as black", () => {
  expect(meanLuminance({ data: [255, 255, 255, 255, 255, 255, 255, 0] })).toBeCloseTo(0.5);
});

it("remembers the looks over the latest 32 backgrounds", () => {
  const looks = new IconLooks();
  for (let index = 0; index < 33; index += 1) looks.learn(`scene ${index}`, [index % 2, index % 2]);
  expect(looks.find("scene 0")).toBeUndefined();
  expect(looks.find("scene 1")?.theme).toBe("dark");
  expect(looks.find("scene 2")?.theme).toBe("light");
});
