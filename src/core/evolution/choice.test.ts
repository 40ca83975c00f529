/*
 * Tests how a species' routes lead to its next form: the choice when evolution is due, the check
 * of a target picked by name, the fallback after a failed roll, the fusion with a partner and the
 * branches with their requirement labels. Nearly all cases share one state with 2 care mistakes
 * and a locked Oracan, so the route lists make the difference. The random source is fixed, which
 * makes the results repeatable.
 */
import { describe, expect, it } from "vitest";
import type { RequirementState } from "../../data/evolution";
import type { EvolutionRoute, SpeciesEntry } from "../../data/rosters";
import {
  checkEvolutionCandidate,
  chooseNaturalEvolution,
  findFusionEvolution,
  getEvolutionBranches,
  listEvolutionCandidates,
  rollEvolution,
} from "./choice";

/**
 * A draw this high fails the 0.5 chance of Fenwick, so no test passes by luck.
 */
const LOSE = () => 0.999;

function from(...nextEvolutions: EvolutionRoute[]): SpeciesEntry {
  return { name: "Brindle", stage: 3, nextEvolutions };
}

/** Quest 1 is not cleared, so Oracan stays locked. */
const STATE: RequirementState = {
  ombrixData: [{ name: "Oracan", stage: 4, unlockQuestId: "1", asset: "oracan.png" }],
  questsData: [{ id: 1, enemies: ["Slouch"] }],
  careMistakes: 2,
};

const careful: EvolutionRoute = { name: "Gallowan", requirements: { careMistakes: [0, 3] } };
const careless: EvolutionRoute = { name: "Slouch", requirements: { careMistakes: [4, 999] } };
/**
 * With 2 care mistakes this route is 6 short of its range, while `careless` is only 2 short and
 * therefore the closer one.
 */
const hopeless: EvolutionRoute = { name: "Pimble", requirements: { careMistakes: [8, 999] } };
const lucky: EvolutionRoute = { name: "Fenwick", requirements: { randomChance: 0.5 } };
const fallback: EvolutionRoute = { name: "Tufflet", requirements: { fallback: true } };
/**
 * None of the three ranges admits 2 care mistakes, yet the route is expected to act as a fallback,
 * although it isn't marked as one.
 */
const catchAll: EvolutionRoute = {
  name: "Tufflet",
  requirements: {
    anyOf: [{ careMistakes: [4, 999] }, { careMistakes: [5, 999] }, { careMistakes: [6, 999] }],
  },
};
/**
 * Without requirements, only the lock on the species can keep this route from being chosen.
 */
const locked: EvolutionRoute = { name: "Oracan", requirements: {} };
/**
 * Its range of 0 to 9 admits 2 care mistakes, as that of `careful` does; `quacAreaF` is what sets
 * it apart.
 */
const areaF: EvolutionRoute = {
  name: "Duomane",
  requirements: { anyOf: [{ quacAreaF: {} }, { careMistakes: [0, 9] }] },
};

describe("when evolution is due", () => {
  it.each([
    {
      of: "a met route over a fallback before it",
      routes: [fallback, careful],
      choice: "Gallowan",
      open: ["Gallowan"],
    },
    {
      of: "a fallback over a route that is only close",
      routes: [careless, fallback],
      choice: "Tufflet",
      open: ["Tufflet"],
    },
    {
      of: "a care-mistake catch-all",
      routes: [careless, catchAll],
      choice: "Tufflet",
      open: ["Tufflet"],
    },
    { of: "the closest of unmet routes", routes: [hopeless, careless], choice: "Slouch", open: ["Slouch"] },
    {
      of: "the earlier of equally close routes",
      routes: [careless, { ...careless, name: "Pimble" }],
      choice: "Slouch",
      open: ["Slouch"],
    },
    { of: "no locked species", routes: [locked, careless], choice: "Slouch", open: ["Slouch"] },
    { of: "nothing when the chance fails", routes: [lucky], choice: null, open: ["Fenwick"] },
    {
      of: "one of several met routes",
      routes: [careful, { ...careful, name: "Slouch" }],
      choice: "Gallowan",
      open: ["Gallowan", "Slouch"],
    },
    {
      of: "the area F route first",
      routes: [careful, areaF],
      choice: "Duomane",
      open: ["Duomane"],
    },
  ])("chooses $of", ({ routes, choice, open }) => {
    expect(chooseNaturalEvolution(STATE, from(...routes), LOSE)).toBe(choice);
    // The list leaves the chance open: Fenwick is still listed when the draw fails and the choice
    // is null.
    expect(listEvolutionCandidates(STATE, from(...routes))).toEqual(open);
  });

  it("checks a named target against its own routes only", () => {
    const species = from(careful, careless, lucky);
    // The name is matched without regard to case and outer spaces. Slouch is accepted although 2
    // care mistakes lie outside its range and the route to Gallowan is met.
    expect(checkEvolutionCandidate(STATE, species, " slouch ", LOSE)).toBe("Slouch");
    expect(checkEvolutionCandidate(STATE, species, "Fenwick", LOSE)).toBeNull();
    // Oracan exists in the roster data, but this species has no route to it.
    expect(checkEvolutionCandidate(STATE, species, "Oracan", LOSE)).toBeNull();
  });
});

it("uses the fallback after a failed roll only if there was no other candidate", () => {
  // Fenwick loses its roll in both cases. Tufflet steps in at first, but once the met route to
  // Gallowan is there as well, the failed roll gives null.
  expect(rollEvolution(STATE, from(lucky, fallback), "Fenwick", LOSE)).toBe("Tufflet");
  expect(rollEvolution(STATE, from(lucky, fallback, careful), "Fenwick", LOSE)).toBeNull();
});

it("finds the fusion for a partner, preferring routes that name it", () => {
  const species = from(
    { name: "Slouch", requirements: { kinvex: { attributes: ["Data"] } } },
    { name: "Gallowan", requirements: { anyOf: [{ careMistakes: 0 }, { kinvex: { with: "Fenwick" } }] } },
    { name: "Oracan", requirements: { kinvex: { attributes: ["Virus"] } } },
  );
  const fusionWith = (name: string, attribute: string) =>
    findFusionEvolution(STATE, species, { name, attribute }, LOSE);

  // Both Slouch, by attribute, and Gallowan, by name, fit this partner; the named route wins
  // although it comes later and sits inside `anyOf`.
  expect(fusionWith("Fenwick", "Data")).toBe("Gallowan");
  expect(fusionWith("Pimble", "Data")).toBe("Slouch");
  // The Virus attribute fits only the route to Oracan, which is locked.
  expect(fusionWith("Pimble", "Virus")).toBeNull();
});

describe("the branches of a species", () => {
  it("are sorted by care range, and a fallback is met only while nothing else is", () => {
    const story: EvolutionRoute = { name: "Pimble", requirements: {}, routeType: "story" };
    const branches = getEvolutionBranches(STATE, from(story, careless, catchAll, careful, locked));

    // Slouch, whose range starts at 4, moves from second place to last; the others keep the order
    // in which they were passed in.
    expect(branches.map(({ name, routeKind, met, locked }) => ({ name, routeKind, met, locked }))).toEqual([
      { name: "PIMBLE", routeKind: "story", met: true, locked: false },
      { name: "TUFFLET", routeKind: "natural", met: false, locked: false },
      { name: "GALLOWAN", routeKind: "natural", met: true, locked: false },
      { name: "ORACAN", routeKind: "natural", met: false, locked: true },
      { name: "SLOUCH", routeKind: "natural", met: false, locked: false },
    ]);
    // The three care ranges of the catch-all are shown as one fallback line, unmet because Pimble
    // and Gallowan are met.
    expect(branches[1]).toMatchObject({ fallback: true, reqs: [{ label: "FALLBACK", met: false }] });
    expect(branches[3]?.asset).toBe("oracan.png");
  });

  it("split a route that has both natural and fusion alternatives", () => {
    const either: EvolutionRoute = {
      name: "Duomane",
      requirements: {
        trainingCount: [8, 999],
        anyOf: [{ kinvex: { with: "Fenwick" } }, { careMistakes: [0, 2] }],
      },
    };
    // The training requirement stands outside `anyOf`, so it is repeated in both branches, and
    // both point back to route 0. Only the natural one is met, as 8 training and 2 care mistakes
    // are enough there while the other still needs a partner.
    const branches = getEvolutionBranches({ ...STATE, trainingCount: 8 }, from(either));
    expect(branches).toMatchObject([
      {
        routeKind: "natural",
        sourceRouteIndex: 0,
        met: true,
        reqs: [{ label: "TRAINING: 8/8" }, { label: "CARE MISTAKES: 2/0-2" }],
      },
      {
        routeKind: "kinvex",
        sourceRouteIndex: 0,
        met: false,
        reqs: [{ label: "TRAINING: 8/8" }, { label: "KINVEX: Fenwick" }],
      },
    ]);
  });

  it("use serverNaturalRequirements for the natural branch", () => {
    const route: EvolutionRoute = {
      name: "Gallowan",
      requirements: { anyOf: [{ befriend: "Slouch" }, { careMistakes: [0, 2] }] },
      serverNaturalRequirements: { anyOf: [{ careMistakes: [0, 2] }] },
    };
    // The befriend alternative is gone from the result, and only the care range of the override is
    // left.
    expect(getEvolutionBranches(STATE, from(route))).toMatchObject([
      { reqs: [{ label: "CARE MISTAKES: 2/0-2" }] },
    ]);
  });
});
