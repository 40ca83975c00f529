import { expect, it } from "vitest";
import { testRoster } from "../../core/testing";
import type { SpeciesEntry } from "../../data/rosters";
import { pickPartners, walkerAt } from "./showcase";

const grown = (name: string, changes: Partial<SpeciesEntry> = {}): SpeciesEntry => ({
  name,
  stage: 3,
  asset: `${name}.png`,
  ...changes,
});

it("shows grown creatures, each of another roster, as many as there are", () => {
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
  const namesFor = (random: number) => pickPartners(rosters, () => random).map(({ species }) => species.name);
  expect(namesFor(0)).toEqual(["Brindle", "Slouch"]);
  expect(namesFor(0.999)).toEqual(["Gallowan", "Brindle"]);
});

it("walks from one side to the other and begins again", () => {
  expect(walkerAt(0, 0)).toMatchObject({ isMovingRight: true, x: -29, y: 107 });
  expect(walkerAt(1, 0)).toMatchObject({ isMovingRight: false, x: 91 });
  // 240 pixels at 24 a second, less the 8 in 100 that are behind it.
  expect(walkerAt(0, 9199).x).toBe(192);
  expect(walkerAt(0, 9201).x).toBe(-48);
});
