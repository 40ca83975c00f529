/*
 * Checks the built rosters, the archive, the Area F rules and the adventures against written-out
 * expectations and a few rules of balance. The species book and the rosters are built once, while
 * the module loads, because it.each needs its rows before a test runs; a builder that throws
 * therefore stops the whole suite from loading. The tests share these objects, so a test must not
 * change them.
 */
import { describe, expect, it } from "vitest";
import { ALWAYS_PASS, chooseNaturalEvolution } from "../../src/core/evolution/choice";
import { areaEncounters, isNonBattleEncounter } from "../../src/core/quests/encounters";
import { customRosterList, originalRosterList } from "../../src/data/built-in/authored-rosters";
import type { RequirementState } from "../../src/data/evolution";
import type { RosterRecord, SpeciesEntry } from "../../src/data/rosters";
import { readSpeciesBook } from "../species/book";
import { buildArchiveRoster } from "./archive";
import { buildAreaFRules } from "./area-f";
import { buildLegacyRosters } from "./legacy";
import { buildChart } from "./lines/color";
import { parseAdventure, readAdventures } from "./quests";
import { readChartTable } from "./tables";

const book = readSpeciesBook();
const legacy = buildLegacyRosters(book);
const all: readonly RosterRecord[] = [...legacy, ...originalRosterList, ...customRosterList];

function speciesOf(roster: RosterRecord | undefined, name: string): SpeciesEntry | undefined {
  return roster?.ombrixData.find((entry) => entry.name === name);
}

function evolve(roster: RosterRecord | undefined, name: string, state: RequirementState) {
  const ombrixData = roster?.ombrixData;
  return chooseNaturalEvolution({ ombrixData, ...state }, speciesOf(roster, name), ALWAYS_PASS);
}

// toEqual compares the whole object, so a roster that is added, removed or renamed fails here
// until the list follows.
it("has the expected number of species in every roster", () => {
  const counts = Object.fromEntries(all.map(({ id, ombrixData }) => [id, ombrixData.length]));
  // Expands a shorthand for rosters of equal size: line fandu20, size 7 and editions "fula buru"
  // give fandu20-fula: 7 and fandu20-buru: 7.
  const sized = (line: string, size: number, editions: string) =>
    Object.fromEntries(editions.split(" ").map((edition) => [`${line}-${edition}`, size]));
  expect(counts).toEqual({
    "alien-crossover": 22,
    "bazok-v1": 19,
    "bazok-v2": 19,
    "bazok-v3": 21,
    "bazok-v4": 20,
    "bazok-v5": 20,
    "quac-bvn": 33,
    "quac-kdt": 33,
    "quac-gln": 33,
    "quac-fwn": 33,
    "quac-vnt": 33,
    "quac-zlm": 34,
    "quac-qmr": 35,
    "quac-wrd": 33,
    "quaz-bvn": 44,
    "quaz-kdt": 42,
    "quaz-gln": 44,
    "quaz-fwn": 42,
    "quaz-vnt": 44,
    "quaz-zlm": 44,
    zurgo: 35,
    wendal: 52,
    "gilov-xa": 31,
    "gilov-xb": 31,
    "gilov-xc": 45,
    "gilov-xd": 45,
    "gilov-xe": 46,
    "gilov-xf": 46,
    ...sized("fandu20", 7, "fula buru binu fida"),
    ...sized("fandu20", 8, "foma bedo beno fese lorvek nerrit"),
    ...sized("qua20", 7, "fonu femu fero fotu"),
    ...sized("qua20", 8, "fida fodu fatu"),
    ...sized("qua20", 16, "g20 biso"),
    "qua20-z20": 14,
    "qua20-fula": 17,
    "qua20-k": 11,
    "qua20-binu": 9,
    ...sized("xckd", 18, "zov kdw fote bani fanu fone busi fimi bidu fesu foso fisi bomu fodu grv fvr"),
    ...sized(
      "xckd",
      18,
      "bame-ex bulu-ex buno-ex fonu-ex fito-ex badi-ex boni-ex belu-ex fudi-ex basu-ex feni-ex",
    ),
    ...sized("xckd", 15, "bumi bamu fasa"),
    ...sized("xckd", 9, "buno-gp buto-gp fito-gp filu-gp"),
    ...sized("xckd", 8, "bele foli"),
    ...sized("xczf", 24, "bumi 25th bamu fasa beto fita fedi buta bosu fodu binu bome bitu firu"),
    "xczf-fadu": 14,
    vaddorin: 31,
    bivvel: 11,
  });
});

// The table, the chart and the adults are prepared in the describe body, not in a hook, because
// the rows of it.each are evaluated during collection and already contain the adults.
describe("the first Color roster", () => {
  const table = readChartTable("bazok-v1", book);
  const chart = buildChart("bazok-v1", table, [1, 1, 2, 7, 3, 0]);
  const rebuilt = legacy.find(({ id }) => id === "bazok-v1");
  // Adults are picked by their place among the stage 4 species in table order, here the first
  // three and the seventh. Reordering that row of the table changes what the cases expect.
  const [adult1, adult2, adult3, , , , adult7] = table.species.filter(({ stage }) => stage === 4);

  it.each([
    [{ careMistakes: 2, trainingCount: 20 }, adult3],
    [{ careMistakes: 2, trainingCount: 32 }, adult1],
    [{ careMistakes: 5, trainingCount: 10, overfeedCount: 3, sleepDisturbances: 2 }, adult2],
    [{ careMistakes: 5, trainingCount: 40, overfeedCount: 0 }, adult7],
  ])("evolves its first child the same state by chart and by guide: %o", (state, adult) => {
    expect(evolve(chart, "Pyrrel", state)).toBe(adult?.name);
    expect(evolve(rebuilt, "Pyrrel", state)).toBe(adult?.name);
  });

  it("lets two final forms fuse into the same species, each with a partner from the other version", () => {
    const other = legacy.find(({ id }) => id === "bazok-v2");
    for (const roster of [rebuilt, other])
      expect(speciesOf(roster, "Aurothane")).toMatchObject({ stage: 7, stageLabel: "Stage VII" });
    const route = speciesOf(rebuilt, "Torvanax")?.nextEvolutions?.[0];
    expect(route).toMatchObject({
      name: "Aurothane",
      requirements: {
        kinvex: { with: "Heliorax from Ver.2" },
        sourceText: "Kinvex with Heliorax from Ver.2",
      },
    });
  });
});

it.each(all)("makes every species of $id stronger than those of the stages below", ({ ombrixData }) => {
  // The two giants that only a fragment leads to are meant to outgrow their stage.
  const ordinary = ombrixData.filter(
    ({ name, raiseable }) => raiseable !== false && name !== "Kelsarch" && name !== "Hollowthol",
  );
  // Stage 3 is at index 0. A species without a base power counts as 0.
  const powers = [3, 4, 5, 6, 7].map((stage) =>
    ordinary.filter((entry) => entry.stage === stage).map(({ basePower = 0 }) => basePower),
  );
  // slice(1) shifts the indexes, so powers[index] is the stage directly below: index 0 pairs stage
  // 4 with stage 3. The weakest must beat the strongest below, and a tie fails. An empty stage
  // below gives -Infinity and passes.
  for (const [index, stronger] of powers.slice(1).entries())
    if (stronger.length > 0)
      expect(Math.min(...stronger)).toBeGreaterThan(Math.max(...(powers[index] ?? [])));
});

it("unlocks one species with eight sources after the last stage of Qasseth, in two rosters", () => {
  // The order of the keys is part of the check, and so is the absence of rules for other rosters.
  // Sources are counted through a set, so a repeated one does not help to reach eight.
  const rules = buildAreaFRules(all);
  expect(Object.keys(rules)).toEqual(["quac-qmr", "quac-wrd"]);
  for (const { sources } of Object.values(rules)) expect(new Set(sources).size).toBe(8);
});

it("archives the first Color roster without the form that was added later", () => {
  const { ombrixData } = buildArchiveRoster(book);
  // The counts expected below add up to 18, one less than the 19 species of bazok-v1 in the size
  // test.
  const stages = [0, 1, 2, 3, 4, 5, 6].map((stage) => ombrixData.filter((entry) => entry.stage === stage));
  expect(stages.map(({ length }) => length)).toEqual([1, 1, 1, 2, 7, 3, 3]);
  // toMatchObject also compares the array length, so there must be exactly three final forms, and
  // their route lists must be empty.
  expect(stages[6]).toMatchObject(Array(3).fill({ nextEvolutions: [], timeToEvolve: 99999 }));
  expect(ombrixData.filter(({ unlockQuestId }) => unlockQuestId)).toHaveLength(7);
});

describe("the adventures", () => {
  const adventures = readAdventures(book);
  const areasOf = (id: string) => adventures.find((adventure) => adventure.id === id)?.areas ?? [];

  it("contain the areas and enemies that unlock frames and backdrops", () => {
    expect(areasOf("bazok-zabro-island")).toHaveLength(16);
    for (const id of ["bvn", "kdt", "gln", "fwn", "vnt", "zlm"])
      expect(areasOf(`quac-${id}`)).toHaveLength(10);
    expect(areasOf("quac-qasseth-sky")).toHaveLength(1);
    const night = areasOf("bazok-zabro-island")[12];
    expect(night).toMatchObject({ name: "Grasslands Night", rosterId: "bazok-v1", levelBand: "Night" });
    expect(night?.enemies?.[2]).toMatchObject({ name: "Metal Torvane (Virus)", afterRound: 66 });
  });

  // World rows produce no record of their own but set the world of the battles after them, so
  // seven rows give five enemies. Torvane is expected as a Boss although its row is worded like
  // Pyrrel's and a friend and an event still follow it.
  it("may have worlds, and meetings between the battles", () => {
    const rows = [
      "World 1",
      "1 10 Pyrrel",
      "Story THE CAMP",
      "World F",
      "2 20 Torvane",
      "Friend Moggurn",
      "Event TRAP = a:b",
    ];
    const { areas } = parseAdventure("a-b", `A\nmap.png\n\nB: c CaveDay\n${rows.join("\n")}`, book);
    expect(areas[0]?.enemies).toMatchObject([
      { type: "Battle", name: "Pyrrel", world: "1" },
      { type: "Story", name: "THE CAMP", world: "1" },
      { type: "Boss", name: "Torvane", world: "F" },
      { type: "Friend", name: "Moggurn", stage: 3 },
      { type: "Event", name: "TRAP", eventRef: "a:b" },
    ]);
  });

  it.each(adventures)(
    "$id ends every area with a boss and has its strongest enemy in the last",
    ({ areas }) => {
      const strongest: number[] = [];
      for (const { enemies = [], id } of areas) {
        const records = areaEncounters({ enemies }).filter((enemy) => !isNonBattleEncounter(enemy));
        const bosses = records.map(({ type }) => type === "Boss");
        // Among the battles, the last and no other must be a boss: three battles have to give
        // false, false, true.
        expect(bosses, `area ${id}`).toEqual(records.map((_, index) => index === records.length - 1));
        const orders = records.map(({ routeOrder = 0 }) => routeOrder);
        // The copy matters because sort works in place; without it the list would be compared with
        // itself. Equal orders pass.
        expect(orders).toEqual([...orders].sort((a, b) => a - b));
        strongest.push(Math.max(...records.map(({ power = 0 }) => power)));
      }
      // A tie passes: strongest powers of 40, 90 and 90 are accepted, 90 and 40 are not.
      expect(strongest.at(-1)).toBe(Math.max(...strongest));
    },
  );
});
