/*
 * Checks the giants roster built from the species book: its size, its encounter groups, the
 * layering of species values and the fragment evolutions. One roster is built at module load and
 * shared. The last cases run the natural evolution choice with a fixed draw, which makes the
 * random outcome repeatable.
 */
import { expect, it } from "vitest";
import { chooseNaturalEvolution } from "../../../src/core/evolution/choice";
import { readSpeciesBook } from "../../species/book";
import { buildKaijuRoster } from "./giants";

const [roster] = buildKaijuRoster(readSpeciesBook());
/**
 * A missing roster leaves an empty list, so the counts below fail instead of the module.
 */
const ombrixData = roster?.ombrixData ?? [];
const find = (name: string) => ombrixData.find((entry) => entry.name === name);
const FULL_BLUE = 112;

it("has its stages, 75 routes and 41 enemies in 10 areas", () => {
  const stages = [0, 1, 2, 3, 4, 5, 6, 7].map((stage) => ombrixData.filter((entry) => entry.stage === stage));
  expect(stages.map(({ length }) => length)).toEqual([1, 1, 1, 3, 11, 10, 7, 1]);
  expect(ombrixData.flatMap(({ nextEvolutions }) => nextEvolutions)).toHaveLength(75);
  expect(ombrixData.filter(({ nextEvolutions }) => nextEvolutions?.length === 0)).toHaveLength(11);
  expect(roster?.questsData?.map(({ enemies }) => enemies?.length)).toEqual([3, 3, 3, 4, 4, 4, 5, 5, 5, 5]);
  expect(roster?.questsData?.at(-1)?.name).toBe("AREA F");
});

// The 27 entries are those with a care override; the egg, the babies and the remaining species
// have no group. The default of -1 matches no group, so a missing number fails here instead of
// passing as group 0.
it("gives every encounter group its times and a rotation of 16 turns", () => {
  const meeting = ombrixData.filter((entry) => "encounterTimeGroup" in entry);
  expect(meeting).toHaveLength(27);
  for (const { encounterTimeGroup = -1, encounterOpponentGroup = -1 } of meeting) {
    expect(roster?.randomEncounterTimeGroups?.[encounterTimeGroup]?.length).toBeGreaterThan(3);
    expect(roster?.randomEncounterOpponentGroups?.[encounterOpponentGroup]).toHaveLength(16);
  }
});

// Viaduke has no care override and shows the defaults of 45 minutes and bedtime 21, while Kelsarch
// has the full energy of 50 through its name.
it.each([
  ["Tholgrath Egg Bovella", { sleepTime: null, timeToEvolve: 0, evolutionSeconds: 8, role: "bovella" }],
  ["Kelsip", { hungerLossMinutes: 10, sleepTime: 20, healDoses: 1, maxEnergy: 20 }],
  ["Viaduke", { hungerLossMinutes: 45, sleepTime: 21, maxEnergy: 40 }],
  ["Kelsarch", { basePower: 130, maxEnergy: 50, encounterOpponentGroup: 5 }],
  ["Tholgrath Zenith", { stageLabel: "Stage VI+", sleepTime: 0, timeToEvolve: 99999 }],
])("lays the values of %s over the defaults", (name, values) => {
  expect(find(name)).toMatchObject({ fieldGuideCategory: "crossover", lifeExpectancy: 160, ...values });
});

// With five care mistakes the draw decides between the two fragment forms. With four, the same
// draw of 0.4 leads to Tholgar instead.
it.each([
  [5, 0.4, "Kelsarch"],
  [5, 0.6, "Hollowthol"],
  [4, 0.4, "Tholgar"],
])(
  "evolves a child with a fragment, %i care mistakes and a draw of %d into %s",
  (careMistakes, draw, name) => {
    // The fragment and the points stay the same across the cases, so mistakes and draw alone
    // explain the result.
    const state = { ombrixData, careMistakes, zurgoFragmentActive: true, zurgoKelsitePoints: FULL_BLUE };
    expect(chooseNaturalEvolution(state, find("Tholkin"), () => draw)).toBe(name);
  },
);
