/*
 * Tests the choice of species with fixed random numbers, and the path of a runner at fixed times.
 */
import { expect, it } from "vitest";
import { testRoster } from "../../core/testing";
import type { SpeciesEntry } from "../../data/rosters";
import { pickShowcasePartners, runnerAt } from "./showcase";

/**
 * Builds a species that passes every condition, so that a test can break one at a time.
 */
const grown = (name: string, changes: Partial<SpeciesEntry> = {}): SpeciesEntry => ({
  name,
  stage: 3,
  asset: `${name}.png`,
  ...changes,
});

it("picks one grown species from each eligible roster", () => {
  // Each entry fails for its own reason: too low a stage, an egg in the name, not raiseable, a
  // hidden role, and no asset.
  const hidden = [
    grown("Tufflet", { stage: 2 }),
    grown("Old Egg"),
    grown("Far", { raiseable: false }),
    grown("Rare", { role: "mode-change" }),
    { name: "Shapeless", stage: 4 },
  ];
  const rosters = [
    testRoster({ id: "a", ombrixData: [...hidden, grown("Brindle")] }),
    testRoster({ id: "b", ombrixData: hidden }),
    testRoster({ id: "Alien-Crossover", ombrixData: [grown("Visitor")] }),
    testRoster({ id: "c", ombrixData: [grown("Slouch"), grown("Gallowan")] }),
  ];
  const namesFor = (random: number) =>
    pickShowcasePartners(rosters, () => random).map(({ species }) => species.name);
  // With 0 the first remaining roster and its first species are taken each time.
  expect(namesFor(0)).toEqual(["Brindle", "Slouch"]);
  // With 1 it is the last of each, which also shows that the index is kept within the list.
  expect(namesFor(1)).toEqual(["Gallowan", "Brindle"]);
});

it("walks across the canvas and wraps around", () => {
  // 8% of 238 pixels is 19.04, and less the size of 46 that rounds to -27.
  expect(runnerAt(0, 0)).toMatchObject({ movingRight: true, x: -27, y: 108 });
  expect(runnerAt(1, 0)).toMatchObject({ movingRight: false, x: 90 });
  // 238 pixels at 24 per second, starting 8% of the way across.
  expect(runnerAt(0, 9122).x).toBe(192);
  // Two milliseconds later the crossing is complete, and the runner is back just outside the left
  // edge.
  expect(runnerAt(0, 9124).x).toBe(-46);
});
