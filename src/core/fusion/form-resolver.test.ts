/*
 * These tests run getAvailableForms on small rosters and recipes made for each case, then check
 * the built-in recipe table against the real catalogue. The helper formsOf turns each form into
 * one string with its name, its source and the sources of its components, so an expected value
 * such as "Oracan roster active+storage" shows which recipe won and where each component came
 * from.
 */
import { describe, expect, it } from "vitest";
import { FUSION_RECIPES } from "../../data/built-in/fusion-recipes";
import type { KinvexRequirement } from "../../data/rosters";
import { testRoster } from "../testing";
import { type FusionSources, getAvailableForms } from "./form-resolver";
import { rosters } from "./testing";

/**
 * Each entry gets its own petId, so repeating a name stands for two separate pets of one species.
 */
const stored = (...names: string[]) => names.map((name, index) => ({ petId: index + 1, name }));

/**
 * The defaults offer nothing to fuse with, and the case's own sources are spread after them, so a
 * form can only come from what the case supplies.
 */
function formsOf(name: string, sources: Partial<FusionSources>): string[] {
  const defaults = {
    rosters: [testRoster()],
    recipes: [],
    storageMaterials: [],
    collectionNames: [],
  } as const;
  return getAvailableForms(name, { ...defaults, ...sources }).map(
    (form) => `${form.name} ${form.source} ${form.componentRefs.map(({ source }) => source).join("+")}`,
  );
}

/**
 * Tufflet is a base here as well, so the case for a young pet comes out empty because of its stage
 * and not for want of a recipe.
 */
const authored = testRoster({
  ombriquorl: [{ name: "Oracan", bases: ["Brindle", "Tufflet"], components: ["Slouch"] }],
});
const recipe = (...materials: string[]) => [{ result: "Oracan", materials }];

// The collection can stand in for a component of the roster's recipe but not for a material of a
// shared recipe, which is why the two collection cases differ. When both kinds of recipe give
// Oracan, the roster's is the one kept, with the stored pet preferred to the collected name.
it.each<[string, string, Partial<FusionSources>, string[]]>([
  ["a pet below stage 3", "Tufflet", { rosters: [authored], storageMaterials: stored("Slouch") }, []],
  ["an unknown species", "Nobody", { storageMaterials: stored("Fenwick") }, []],
  ["a missing component", "Brindle", { rosters: [authored] }, []],
  [
    "a collected component",
    "Brindle",
    { rosters: [authored], collectionNames: ["slouch"] },
    ["Oracan roster active+collection"],
  ],
  [
    "one result from two sources",
    "Brindle",
    {
      rosters: [authored],
      recipes: recipe("Brindle", "Slouch"),
      storageMaterials: stored("Slouch"),
      collectionNames: ["Slouch"],
    },
    ["Oracan roster active+storage"],
  ],
  [
    "a shared recipe with a material that is only collected",
    "Brindle",
    { recipes: recipe("Brindle", "Slouch"), collectionNames: ["Slouch"] },
    [],
  ],
  [
    "one pet for two places",
    "Brindle",
    { recipes: recipe("Slouch", "Brindle", "Slouch"), storageMaterials: stored("Slouch") },
    [],
  ],
  [
    "two pets for two places, and a variant's name",
    "Brindle",
    { recipes: recipe("Slouch", "Brindle (Spade)", "Slouch"), storageMaterials: stored("Slouch", "Slouch") },
    ["Oracan super-quorl-wars active+storage+storage"],
  ],
])("lists the forms for %s", (_, name, sources, forms) => {
  expect(formsOf(name, sources)).toEqual(forms);
});

// The empty requirement must match nobody, although none of its conditions fails.
it.each<[KinvexRequirement, boolean]>([
  [{ with: "Fenwick from Ver.2" }, true],
  [{ stage: 4, attributes: ["Data", "virus"] }, true],
  [{ with: "Fenwick", stage: 5 }, false],
  [{}, false],
])("matches a stored partner against %j", (kinvex, matches) => {
  // Every species receives the same route to Duomane, so the outcome depends on the requirement
  // alone.
  const ombrixData = testRoster().ombrixData.map((species) => ({
    ...species,
    nextEvolutions: [{ name: "Duomane", requirements: { anyOf: [{ kinvex }] } }],
  }));
  const forms = formsOf("Brindle", {
    rosters: [testRoster({ ombrixData })],
    storageMaterials: stored("Gallowan", "Fenwick"),
  });
  expect(forms).toEqual(matches ? ["Duomane kinvex active+storage"] : []);
});

describe("the shared recipes", () => {
  it("have 2 to 5 materials, and one result has two", () => {
    const sizes = [2, 3, 4, 5].map(
      (size) => FUSION_RECIPES.filter(({ materials }) => materials.length === size).length,
    );
    // The four counts add up to 217, one more than the 216 distinct results, so one result has two
    // recipes.
    expect(sizes).toEqual([62, 88, 51, 16]);
    expect(new Set(FUSION_RECIPES.map(({ result }) => result)).size).toBe(216);
  });

  it("name only species of the catalogue, and need only those that can be raised", () => {
    const species = rosters.flatMap(({ ombrixData }) => ombrixData);
    const known = new Set(species.map(({ name }) => name));
    // Only an explicit false rules a species out; a species without the field counts as raiseable.
    // Results need only be known, while materials must also be raiseable.
    const raised = new Set(species.filter(({ raiseable }) => raiseable !== false).map(({ name }) => name));
    const broken = FUSION_RECIPES.filter(
      ({ result, materials }) => !known.has(result) || !materials.every((name) => raised.has(name)),
    );
    expect(broken).toEqual([]);
  });
});
