/*
 * Pins down how rosters are built, from single requirement texts up to whole charts. The first
 * cases cover the parsing of guide texts, then come the shared defaults, the generated charts, the
 * rebuild from source rows, the default quest areas and the promotion to stage 7. Small invented
 * species such as Ab and Cc keep the expected routes short. Many cases compare only part of a
 * record, so fields they leave out are not checked by them.
 */
import { describe, expect, it } from "vitest";
import type { EvolutionRequirement, RosterRecord, SpeciesEntry } from "../../src/data/rosters";
import { buildFiveStageGeneratedRoster, buildSixStageGeneratedRoster, stripDeviceLinePrefix } from "./charts";
import { buildRosterFromSourceList, buildRosterFromSourceListWithGeneratedEdges } from "./rebuild";
import {
  addDuskBackground,
  applySpeciesDefaults,
  BAZOK_TIMERS,
  QUAC_TIMERS,
  QUAZ_TIMERS,
  tagRequirementSource,
} from "./records";
import { parseRequirement, sourceTextOf } from "./requirement-text";
import {
  attributeForStage,
  basePowerForStage,
  buildDefaultQuestAreas,
  minWeightForStage,
  promoteStageSevenSpecies,
} from "./stages";
import type { EvolutionRuleRow, SpeciesSourceRow } from "./tables";

const FAQ = " (See FAQ for details on lower Win Ratios)";

/**
 * The spread comes last so that a case can override any field, including with a zero.
 */
function row(name: string, stage: number, more: Partial<SpeciesSourceRow> = {}): SpeciesSourceRow {
  return {
    name,
    stage,
    code: name.toLowerCase(),
    chartName: name,
    localizedName: name,
    stageLabel: "",
    api: {},
    ...more,
  };
}
const rule = (from: string, to: string): EvolutionRuleRow => ({
  from,
  to,
  requirements: { sourceText: "…" },
});
const chart: RosterRecord = {
  id: "x",
  startOmbrix: "Ab Egg",
  deviceType: "quac",
  ombrixData: [],
  questsData: [],
};
/**
 * A name that is not in the roster also gives an empty list, so an expected [] does not prove that
 * the species is there.
 */
const routesOf = (roster: RosterRecord, name: string) =>
  roster.ombrixData.find((entry) => entry.name === name)?.nextEvolutions ?? [];

// Each case gives the guide text, the parsed requirement and the wording. An open range such as
// 32+ ends at 999. The win ratio becomes a mere flag, without its 80, and its wording gains the
// FAQ note. In a choice, each part after the heading becomes one alternative of anyOf, and the
// commas inside a part join conditions that belong together.
it.each<[string, EvolutionRequirement, string]>([
  ["", {}, "No requirements"],
  [
    "0-3 Care Mistakes, 32+ Training",
    { careMistakes: [0, 3], trainingCount: [32, 999] },
    "0-3 Care Mistakes, 32+ Training",
  ],
  [
    "15+ Battles, 80%+ Win Ratio",
    { currentStageBattles: [15, 999], winRatioChance: true },
    `15+ Battles, 80%+ Win Ratio${FAQ}`,
  ],
  [
    "Choose one: | 4+ Care Mistakes, 0-4 Training | 3+ Overfeed",
    {
      anyOf: [{ careMistakes: [4, 999], trainingCount: [0, 4] }, { overfeedCount: [3, 999] }],
    },
    "Choose one: | 4+ Care Mistakes, 0-4 Training | 3+ Overfeed",
  ],
  ["Kinvex with Ab from Ver.2", { kinvex: { with: "Ab from Ver.2" } }, "Kinvex with Ab from Ver.2"],
])("parses and words the requirement %j", (text, requirement, wording) => {
  expect(parseRequirement(text)).toEqual(requirement);
  expect(sourceTextOf(text)).toBe(wording);
});

// A plain number is an exact range, so 3 Care Mistakes gives [3, 3]. Effort is the exception among
// the open ranges: it ends at 4, so 4+ Effort gives [4, 4] and not [4, 999]. A kinvex text that
// ends in a stage name, such as Free Adult, gives attributes and a stage, while Data Ab is kept
// whole as a partner's name.
it.each<[string, EvolutionRequirement]>([
  ["4+ Effort, 3 Care Mistakes", { effort: [4, 4], careMistakes: [3, 3] }],
  [
    "2-4 Effort, 0+ Care Mistakes, 50+ Victories",
    { effort: [2, 4], careMistakes: [0, 999], currentStageWins: [50, 999] },
  ],
  ["Area 15 cleared, Area 22 not cleared, Level 8", { clearArea: 15, areaNotCleared: 22, level: [8, 8] }],
  ["Defeat 0 Stage VI Ombrix in Quest Mode", { gilovQuestStageSixDefeats: [0, 0] }],
  ["Wait 10 minutes, Library slot 6 unlocked", { waitMinutes: 10, slotUnlocked: 6 }],
  ["Library slot 6 not unlocked, Library slots 7/8 not unlocked", { slotLocked: 6, slotsLocked: [7, 8] }],
  ["Kinvex with Vaccine or Free Adult", { kinvex: { attributes: ["Vaccine", "Free"], stage: 4 } }],
  ["Level 6, Kinvex with Data Ab", { level: [6, 6], kinvex: { with: "Data Ab" } }],
  ["5 Tag Battles with Ab, Battle against Cd", { tagBattles: { count: 5, with: "Ab" }, battleAgainst: "Cd" }],
  [
    "10+ Blue Kelsites, Without Fragment, 50% Chance",
    { zurgoKelsites: { color: "blue", min: 10, max: 999 }, zurgoFragmentActive: false, randomChance: 0.5 },
  ],
  [
    "World F cleared, Ab in album, Cd not in album, Other conditions not met",
    { worldCleared: "F", albumSpecies: ["Ab"], albumSpeciesMissing: ["Cd"], fallback: true },
  ],
])("parses the requirement %j", (text, requirement) => expect(parseRequirement(text)).toEqual(requirement));

// The first text has no readable number and the second sets the level twice, which must fail
// rather than let one value replace the other. The message has to contain the whole text so that
// the faulty guide entry can be found.
it.each(["Three Care Mistakes", "Level 2, Level 3"])("throws on the requirement %j", (text) => {
  expect(() => parseRequirement(text)).toThrow(text);
});

describe("the shared records", () => {
  it("default only the fields that an entry omits", () => {
    // The sleepTime key is present but undefined, so the test would fail if a default time were
    // put in its place.
    const entry: SpeciesEntry = { name: "Dark Ab", stage: 4, sleepTime: undefined };
    expect(applySpeciesDefaults(entry, QUAC_TIMERS)).toEqual({
      name: "Dark Ab",
      stage: 4,
      sleepTime: undefined,
      attribute: "Free",
      type: "Unknown",
      skill: 1,
      basePower: 10,
      minWeight: 20,
      stomachCapacity: 24,
      lifeExpectancy: 80,
      asset: "darkab.png",
      timeToEvolve: 1920,
      nextEvolutions: [],
    });
  });

  // The stage alone does not decide the time: stage 6 takes 99999 minutes with the QUAC timers but
  // 2880 with the QUAZ timers.
  it.each([
    [QUAC_TIMERS, 6, 99999],
    [QUAZ_TIMERS, 6, 2880],
    [BAZOK_TIMERS, 7, 99999],
  ])("set the evolution time of the last stages", (timers, stage, minutes) => {
    expect(applySpeciesDefaults({ name: "Ab", stage }, timers).timeToEvolve).toBe(minutes);
  });

  it("tag a requirement only once, and never an empty one", () => {
    expect(tagRequirementSource({}, "guide")).toEqual({});
    expect(tagRequirementSource({ source: "guide" }, "other")).toEqual({ source: "guide" });
    // The generated-playable source also sets the generated flag, which the chart tests below look
    // for.
    expect(tagRequirementSource({ fallback: true }, "generated-playable")).toMatchObject({
      fallback: true,
      source: "generated-playable",
      generated: true,
    });
  });

  it("replace an existing dusk background", () => {
    const roster = { ...chart, settings: { backgrounds: { day: "a.png", dusk: "b.png" } } };
    expect(addDuskBackground(roster).settings).toEqual({
      backgrounds: { day: "a.png", dusk: "background-dusk.png" },
    });
  });
});

// Power and weight do not keep rising: after 110 and 50 at stage 6, stage 7 is back at 10 and 20.
it.each([
  [0, "Free", 10, 5],
  [2, "Free", 10, 10],
  [3, "Vaccine", 30, 20],
  [5, "Virus", 85, 40],
  [6, "Vaccine", 110, 50],
  [7, "Data", 10, 20],
])("has defaults for stage %i", (stage, attribute, power, weight) => {
  expect([attributeForStage(stage), basePowerForStage(stage), minWeightForStage(stage)]).toEqual([
    attribute,
    power,
    weight,
  ]);
});

describe("generated charts", () => {
  // The cases cover a prefix in lower case, a double space after the prefix, and "Ver." spelled
  // out once the prefix is gone.
  it.each([
    ["Ombrix Color Ver. 3", "Version 3"],
    ["quavel color Wardo", "Wardo"],
    ["Xelcord KDX  Zovrin", "Zovrin"],
  ])("shorten %s to %s", (name, short) => expect(stripDeviceLinePrefix(name)).toBe(short));

  it("route a child to every adult, with the last as the fallback", () => {
    const adults = ["A", "B", "C"];
    // The position in the list is the stage. Slot 0 stays empty because the egg is passed as an
    // argument of its own.
    const roster = buildFiveStageGeneratedRoster("bazok-v2", "Ombrix Color Ver. 2", "Ab Egg", [
      [],
      ["Ab"],
      ["Bb"],
      ["Cc", "Dd"],
      adults,
      ["P"],
    ]);
    expect(roster).toMatchObject({ name: "Version 2", description: "Version 2 official roster profile." });
    // The ranges follow the adult's index: A at 0 needs 0 to 3 mistakes and no training, B at 1
    // needs 1 to 4 mistakes and 8 training. C is last and so takes whatever is left.
    expect(routesOf(roster, "Cc")).toMatchObject([
      { name: "A", requirements: { careMistakes: [0, 3], trainingCount: [0, 999], generated: true } },
      { name: "B", requirements: { careMistakes: [1, 4], trainingCount: [8, 999] } },
      { name: "C", requirements: { fallback: true } },
    ]);
    // The route from the egg has no conditions, and tagging must leave it that way, without a
    // source.
    expect(routesOf(roster, "Ab Egg")).toEqual([{ name: "Ab", requirements: {} }]);
  });

  it("of the Quavel line skip the second baby and limit care mistakes for the last stage", () => {
    // Slot 2 is empty and the builder ignores it, so the later stages keep their usual positions.
    const roster = buildSixStageGeneratedRoster("quac-bvn", "Quavel Color Bolvane", "Ab Egg", [
      [],
      ["Ab"],
      [],
      ["Cc", "Dd"],
      ["A"],
      ["P"],
      ["U"],
    ]);
    expect(routesOf(roster, "Ab")).toEqual([{ name: "Cc", requirements: {} }]);
    // The 15 battles come from the shared promotion requirement, and the mistake limit is added on
    // top of it.
    expect(routesOf(roster, "P")).toMatchObject([
      { name: "U", requirements: { careMistakes: [0, 1], currentStageBattles: [15, 999] } },
    ]);
    // The first entry is the egg. This builder gives it no values for the young, so it gets the
    // general defaults, where the Color line would set 5 and 4.
    expect(roster.ombrixData[0]).toMatchObject({ minWeight: 20, stomachCapacity: 24 });
  });
});

describe("a roster rebuilt from its guide", () => {
  // Bb has a power of 0 to tell a given zero from an omitted value: it must stay 0, while Ab,
  // which omits it, gets 5.
  const rows = [row("Ab", 1), row("Bb", 2, { basePower: 0 }), row("Cc", 3), row("Dd", 4), row("Ee", 4)];

  it("keeps a row's values and gives a baby no default sleep time", () => {
    const { ombrixData } = buildRosterFromSourceList(chart, rows, [], BAZOK_TIMERS);
    // No row is an egg, yet the rebuilt list starts with one.
    expect(ombrixData.map(({ name }) => name)).toEqual(["Ab Egg", "Ab", "Bb", "Cc", "Dd", "Ee"]);
    expect(ombrixData[1]).toMatchObject({ sourceCode: "ab", basePower: 5, sleepTime: undefined });
    expect(ombrixData[2]?.basePower).toBe(0);
  });

  it("replaces existing routes with the rules, dropping those with an unknown target", () => {
    // The only rule for Cc leads to a species without a row. Cc ends with no route although Dd and
    // Ee are in the next stage, so a dropped rule is not made up for by generated routes.
    const rules = [rule("Ab", "Cc"), rule("Cc", "Nobody"), rule("Bb", "Cc")];
    const roster = buildRosterFromSourceList(chart, rows, rules, BAZOK_TIMERS);
    expect(["Ab", "Bb", "Cc"].map((name) => routesOf(roster, name).map((route) => route.name))).toEqual([
      ["Cc"],
      ["Cc"],
      [],
    ]);
  });

  it("routes to every species of the next stage when there are no rules", () => {
    const roster = buildRosterFromSourceListWithGeneratedEdges(chart, rows, QUAC_TIMERS);
    // Cc is the only target here and still has conditions, unlike in the generated charts, where a
    // single target would be the fallback.
    expect(routesOf(roster, "Bb")).toMatchObject([
      { requirements: { conditionHearts: [4, 4], effort: [0, 4] } },
    ]);
    expect(routesOf(roster, "Cc")).toMatchObject([
      { name: "Dd", requirements: { conditionHearts: [3, 4], effort: [0, 4] } },
      { name: "Ee", requirements: { fallback: true } },
    ]);
  });
});

describe("buildDefaultQuestAreas", () => {
  // S0 is of stage 3 and S1 to S4 are of stage 4. The first area starts with S0, the second takes
  // the first three of stage 4, and the third gets the one that is left.
  const species = [3, 4, 4, 4, 4].map((stage, index) => ({ name: `S${index}`, stage }));

  it("fills up to three areas with the available species", () => {
    expect(buildDefaultQuestAreas(species).map(({ enemies }) => enemies)).toEqual([
      ["S0", "S1", "S2"],
      ["S1", "S2", "S3"],
      ["S4"],
    ]);
  });

  // One species alone would not fill two areas, so the second area is there because the existing
  // list had it.
  it("keeps a longer existing list, replacing its common backgrounds", () => {
    const existing = [
      { id: 1, background: "common/a.png" },
      { id: 2, background: "own.png" },
    ];
    expect(buildDefaultQuestAreas(species.slice(0, 1), existing).map(({ background }) => background)).toEqual(
      ["background.png", "own.png"],
    );
  });
});

it.each([
  ["quac", [6, 7, 7, 6]],
  ["GILOV", [6, 6, 6, 6]],
])("promotes the targets of stage-6 species on the %s line", (deviceType, stages) => {
  // Each case builds new entries, because the promotion changes them in place and the cases would
  // otherwise affect each other.
  const species = (name: string, ...targets: string[]): SpeciesEntry => ({
    name,
    stage: 6,
    nextEvolutions: targets.map((target) => ({ name: target })),
  });
  // D is reached only from this stage-5 species and therefore stays at 6.
  const child: SpeciesEntry = { name: "Child", stage: 5, nextEvolutions: [{ name: "D" }] };
  const roster = {
    ...chart,
    deviceType,
    ombrixData: [species("A", "B"), species("B", "C"), species("C"), species("D"), child],
  };
  promoteStageSevenSpecies([roster]);
  // C rises to 7 although its source B rises as well, so B must still count as a stage-6 source.
  // On the GILOV line nothing is promoted.
  expect(roster.ombrixData.slice(0, 4).map(({ stage }) => stage)).toEqual(stages);
});
