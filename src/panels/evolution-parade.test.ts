/*
 * Checks which species the parade lists, and in what order, with a small roster that has branches,
 * a loop and a species without a sprite.
 */
import { expect, test } from "vitest";
import type { RosterRecord } from "../data/rosters";
import { paradeSpecies } from "./evolution-parade";

const to = (name: string, eggRoute?: string | string[]) => ({
  name,
  requirements: eggRoute ? { eggRoute } : {},
});
/**
 * Left leads back to Nib, so a search that did not remember visited names would not end. Right
 * spells its route "both", which must still find Both.
 */
const roster: RosterRecord = {
  id: "heath",
  startOmbrix: "Egg",
  ombrixData: [
    { name: "Egg", stage: 0, asset: "e.png", nextEvolutions: [to("Nib")] },
    { name: "Stray", stage: 2, asset: "s.png" },
    {
      name: "Nib",
      stage: 1,
      asset: "n.png",
      nextEvolutions: [to("Left", ["one", "three"]), to("Right", "two"), to("Both")],
    },
    { name: "Right", stage: 2, asset: "r.png", nextEvolutions: [to("both")] },
    { name: "Left", stage: 2, asset: "l.png", nextEvolutions: [to("Both"), to("Nib")] },
    { name: "Both", stage: 3, asset: "b.png" },
    { name: "Unseen", stage: 3 },
  ],
};
const names = (egg?: { id: string; species: string }) => paradeSpecies(roster, egg).map(({ name }) => name);

test("lists each species an egg can become once", () => {
  expect(names({ id: "one", species: "Egg" })).toEqual(["Nib", "Left", "Both"]);
  expect(names({ id: "two", species: "Egg" })).toEqual(["Nib", "Right", "Both"]);
});

test("without an egg, lists every hatched species that has a sprite", () => {
  // The order is that of the roster, so Stray comes first; Egg is left out for its stage 0 and
  // Unseen for its missing asset.
  expect(names()).toEqual(["Stray", "Nib", "Right", "Left", "Both"]);
});
