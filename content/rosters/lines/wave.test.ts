/*
 * Checks the first roster that the wave builder makes from the species book, then one roster built
 * by hand. The tests in the first group share `species` and `routes`, which are derived once from
 * that record, and several of them run the evolution functions on it. Table data and builder are
 * thus tested together, and the expected counts and powers follow the data: a changed table row
 * can break them with the code untouched.
 */
import { describe, expect, it } from "vitest";
import { findFusionEvolution, listEvolutionCandidates } from "../../../src/core/evolution/choice";
import { getKinvexRoutes, getNaturalRoutes, getRoutePaths } from "../../../src/core/evolution/routes";
import type { RequirementState } from "../../../src/data/evolution";
import { readSpeciesBook } from "../../species/book";
import { buildWaveRoster, buildWaveRosters } from "./wave";

const [first] = buildWaveRosters(readSpeciesBook());
/**
 * The egg sits at index 0 and library numbers start at 1, so `species[4]` is the species with
 * library 04.
 */
const species = first?.ombrixData ?? [];
const ofStage = (stage: number) => species.filter((entry) => entry.stage === stage);
const stageOf = (name: string | null) => species.find((entry) => entry.name === name)?.stage;
/**
 * Leaves out the egg. One route can have several paths, so `kinds` collects the kind of each path
 * that points back to the route's index. A route open both ways joins to `natural,kinvex`.
 */
const routes = species.slice(1).flatMap((entry) =>
  (entry.nextEvolutions ?? []).map((route, index) => ({
    ...route,
    from: entry,
    kinds: getRoutePaths(entry).flatMap((path) => (path.sourceRouteIndex === index ? path.routeKind : [])),
  })),
);

describe("Bolvane Z", () => {
  it("starts from the Pebbrin egg on the Bolvane map", () => {
    expect(first).toMatchObject({
      deviceName: "Ombrix Quavel Z Bolvane Z",
      startOmbrix: "Pebbrin Egg",
      defaultQuestAdventureId: "quac-bvn",
    });
    expect(ofStage(1)).toMatchObject([
      { basePower: 5, sleepTime: undefined, nextEvolutions: [{ requirements: { waitMinutes: 10 } }] },
    ]);
  });

  it.each([
    [3, 6, 6, 18],
    [4, 9, 26, 54],
    [5, 10, 64, 100],
    [6, 10, 116, 156],
    [7, 6, 184, 210],
  ])("has at stage %i %i species with powers from %i to %i", (stage, ...expected) => {
    // A species without a power counts as 0, which would show up as the minimum and fail the row.
    const powers = ofStage(stage).map(({ basePower = 0 }) => basePower);
    expect([powers.length, Math.min(...powers), Math.max(...powers)]).toEqual(expected);
  });

  it("has 90 rules: 43 by care, 42 by fusion and 5 by either", () => {
    const count = (kinds: string) => routes.filter((route) => route.kinds.join() === kinds).length;
    // The three counts add up to 90, so no route is without a path or lists a kind twice.
    expect([routes.length, count("natural"), count("kinvex"), count("natural,kinvex")]).toEqual([
      90, 43, 42, 5,
    ]);
    const fusing = species.filter((entry) => getKinvexRoutes(entry).length > 0);
    expect(fusing).toMatchObject(Array(22).fill({ kinvexCapable: true }));
    expect(fusing.filter((entry) => getNaturalRoutes(entry).length === 0).map(({ stage }) => stage)).toEqual([
      6, 6, 7,
    ]);
  });

  it.each<[RequirementState, number]>([
    [{ careMistakes: 2, effort: 1, unlockedSlots: [] }, 4],
    [{ careMistakes: 2, effort: 1, unlockedSlots: [6] }, 6],
    [{ careMistakes: 1, effort: 4, unlockedSlots: [] }, 5],
    [{ careMistakes: 1, effort: 4, unlockedSlots: [6, 7] }, 7],
  ])("evolves a baby with %j into the species of library %i", (state, library) => {
    expect(listEvolutionCandidates(state, ofStage(2)[0])).toEqual([species[library]?.name]);
  });

  it("lets a child with 50 wins skip to stage 7", () => {
    const prodigy = routes.find(({ from, name }) => from.stage === 3 && stageOf(name) === 7)?.from;
    // The fiftieth win swaps the candidates: the usual step to stage 4 closes when the jump to
    // stage 7 opens.
    const stagesAfter = (stageWins: number) =>
      listEvolutionCandidates({ effort: 4, stageWins }, prodigy).map(stageOf);
    expect([stagesAfter(49), stagesAfter(50)]).toEqual([[4], [7]]);
  });

  it("fuses every adult with any other adult, and with no perfect", () => {
    for (const adult of ofStage(4))
      for (const attribute of ["Vaccine", "Data", "Virus", "Free"]) {
        const fuse = (stage: number) => findFusionEvolution({}, adult, { stage, attribute }, Math.random);
        // Only the stage is compared, as the pick may be random. A failed fusion gives null, which
        // `stageOf` turns into undefined rather than 5.
        expect([stageOf(fuse(4)), fuse(5)], `${adult.name} with ${attribute}`).toEqual([5, null]);
      }
  });
});

it("names the egg of a wave roster without babies after the roster", () => {
  const source = { id: "ab", name: "Ab", description: "", wave: 1, bovellaCode: "x", entries: [], rules: [] };
  expect(buildWaveRoster(source)).toMatchObject({
    startOmbrix: "Ab Egg",
    defaultQuestAdventureId: "ab",
    ombrixData: [{ name: "Ab Egg", sourceCode: "x", nextEvolutions: [] }],
  });
});
