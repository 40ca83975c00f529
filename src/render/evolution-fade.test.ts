import { expect, it } from "vitest";
import { getEvolutionBackgroundFade } from "./evolution-fade";

it.each([
  [0, "normal", 0],
  [0.45, "evolution", 1],
  [0.9, "evolution", 0],
  [2, "evolution", 0],
  [3.015, "evolution", 0.5],
  [3.25, "normal", 1],
  [5, "normal", 0],
])("after %f s shows the %s background, %f dark", (seconds, background, alpha) => {
  const fade = getEvolutionBackgroundFade(seconds);
  expect(fade.background).toBe(background);
  expect(fade.blackAlpha).toBeCloseTo(alpha, 1);
});
