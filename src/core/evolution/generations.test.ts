/*
 * Checks what a pet passes on to its successors. The parent's trait must be rolled before the
 * child inherits, because the child reads the outcome from the parent.
 */
import { describe, expect, it } from "vitest";
import { testEnvironment, testPet } from "../testing";
import { rollEggTrait } from "./generations";
import { inheritOnEvolution, inheritOnRebirth } from "./successors";

const TWO_DAYS = 172_800;

describe("on the daily-roll lines", () => {
  const roster = { id: "gilov-xa" };

  // Two full days are the threshold, and one second less earns nothing. The third case earned the
  // bonus but shows none at stage 1.
  it.each([
    { lived: TWO_DAYS - 1, stage: 2, level: 1, experience: 0 },
    { lived: TWO_DAYS, stage: 2, level: 3, experience: 150 },
    { lived: TWO_DAYS, stage: 1, level: 1, experience: 0 },
  ])(
    "the child of a pet that lived $lived s starts stage $stage at level $level",
    ({ lived, stage, level, experience }) => {
      const parent = testPet("Gallowan", { roster, state: { evolvedTime: lived, gilovLevel: 6 } });
      rollEggTrait(parent);
      const child = testPet("Mossegg", { roster });
      inheritOnRebirth(child, parent);
      const grown = testPet(stage === 1 ? "Pimble" : "Tufflet", { roster });
      // The bonus passes through the egg, so it has to survive two handovers.
      inheritOnEvolution(grown, child);
      expect(grown).toMatchObject({ gilovLevel: level, gilovExperience: experience });
    },
  );
});

describe("on the crossover device", () => {
  const roster = { id: "zurgo", fragmentDonors: ["duomane"] };

  // Oracan's chance ends between 0.2 and 0.3. Duomane, the listed donor, leaves a fragment at 0.2,
  // where Oracan leaves a plain trait.
  it.each([
    { name: "Gallowan", draw: 0, trait: null },
    { name: "Oracan", draw: 0.2, trait: "traited" },
    { name: "Oracan", draw: 0.3, trait: null },
    { name: "Duomane", draw: 0.1, trait: "traited" },
    { name: "Duomane", draw: 0.2, trait: "fragment" },
  ])("$name leaves $trait on a roll of $draw", ({ name, draw, trait }) => {
    const environment = testEnvironment();
    const parent = testPet(name, { roster, environment, state: { zurgoKelsitePoints: 200 } });
    environment.draw(draw);
    rollEggTrait(parent);
    expect(parent.zurgoEggTrait).toBe(trait);

    const child = testPet("Mossegg", { roster });
    inheritOnRebirth(child, parent);
    // The parent's 200 points are not inherited. Its egg trait becomes the child's active trait,
    // while the child's own egg trait starts empty.
    expect(child).toMatchObject({
      zurgoKelsitePoints: 0,
      zurgoEggTrait: null,
      zurgoTraitActive: trait !== null,
      zurgoFragmentActive: trait === "fragment",
    });
  });
});
