/*
 * Tests the two steps that prepare evolution routes: routeRules, which rewrites requirements and
 * classifies routes, and fixVictoryRanges, which corrects a victory range in the roster data. Each
 * case builds a small roster or species, runs one step and compares the resulting routes. Both
 * steps depend on the roster id, so some cases repeat the same data under conditions where nothing
 * may change.
 */
import { describe, expect, it } from "vitest";
import type { QuestAdventureData } from "../../data/quests";
import type { EvolutionRequirement, EvolutionRoute, RosterRecord, SpeciesEntry } from "../../data/rosters";
import { fixVictoryRanges, routeRules } from "./route-requirements";

function roster(id: string, changes: Partial<RosterRecord> = {}): RosterRecord {
  return { id, startOmbrix: "Egg", ombrixData: [], ...changes };
}

/**
 * Gives the species a single route to "Oracan" that carries the requirements under test; the
 * changes may replace that route list.
 */
function species(requirements: EvolutionRequirement | undefined, changes: Partial<SpeciesEntry> = {}) {
  return { name: "Fenwick", stage: 6, nextEvolutions: [{ name: "Oracan", requirements }], ...changes };
}

/**
 * Has one numbered area and the special area "SP", so that both kinds of area requirement have a
 * quest to refer to.
 */
const QUEST: QuestAdventureData = { id: "gilov-xa-quest", areas: [{ id: 1 }, { id: "SP" }] };
const GILOV = roster("gilov-xa", { deviceType: "GILOV" });
/**
 * A natural requirement, meaning one that needs no grant from the server; cases combine it with
 * others to see which alternatives survive.
 */
const care = { careMistakes: [0, 3] } satisfies EvolutionRequirement;

describe("a route", () => {
  it.each<[string, EvolutionRequirement | undefined, Partial<EvolutionRoute>]>([
    ["with only natural requirements is unchanged", { anyOf: [care] }, { requirements: { anyOf: [care] } }],
    ["without requirements gets none", undefined, { requirements: undefined }],
    [
      "with tag battles requires the partner instead",
      { anyOf: [{ tagBattles: { with: "Slouch", count: 2 } }] },
      { requirements: { anyOf: [{ kinvex: { with: "Slouch" } }] } },
    ],
    [
      "through the special area gets an explicit area reference",
      { gilovAreaSpCleared: false },
      { requirements: { areaNotCleared: { adventureId: "gilov-xa-quest", area: "SP" } } },
    ],
    [
      "with plain area numbers refers to the roster's own quest",
      { anyOf: [{ clearArea: 1, areaNotCleared: 2 }] },
      {
        requirements: {
          anyOf: [
            {
              clearArea: { adventureId: QUEST.id, area: 1 },
              areaNotCleared: { adventureId: QUEST.id, area: 2 },
            },
          ],
        },
      },
    ],
    ["that requires a friend is a quest route", { befriend: "Slouch" }, { routeType: "quest_encounter" }],
    [
      "with only server-granted alternatives is an event route",
      { anyOf: [{ befriend: "Slouch" }, { gilovSpecialEncounterCleared: true }] },
      { routeType: "special_event" },
    ],
    [
      "with natural and server-granted alternatives keeps both",
      { anyOf: [{ gilovSpecialEncounterCleared: true }, care] },
      {
        requirements: { anyOf: [{ gilovSpecialEncounterCleared: true }, care] },
        serverNaturalRequirements: { anyOf: [care] },
      },
    ],
  ])("%s", (_, requirements, expected) => {
    const { nextEvolutions } = routeRules(GILOV, [QUEST])(species(requirements));
    // By default the requirements are expected back unchanged, and a row lists just what differs.
    // The "befriend" row, for example, expects its original requirement plus a routeType.
    const known = { requirements: requirements, ...expected };
    // toEqual ignores properties that are undefined but rejects other extras, so a routeType added
    // to a plain route would fail here.
    expect(nextEvolutions).toEqual([{ name: "Oracan", ...known }]);
  });

  it("from an area F source species requires that area and takes a day", () => {
    // The area is given as "f" and expected back as "F", so its case must not matter.
    const eitherWay = { anyOf: [{ clearArea: "f" }, care] };
    const source = species(eitherWay, {
      name: "TYRANNORN",
      nextEvolutions: [
        { name: "Quenmarok", requirements: eitherWay },
        { name: "Slouch", requirements: eitherWay },
      ],
    });
    const rules = routeRules(roster("quac-qmr"), []);
    // The rewritten requirement names its target as well as the area.
    const quacAreaF = { area: "F", target: "Quenmarok" };
    // Only the route to Quenmarok is rewritten; the one to Slouch keeps its clearArea although
    // both start with the same requirements. The 1440 minutes are one day.
    expect(rules(source)).toEqual({
      timeToEvolve: 1440,
      nextEvolutions: [
        { name: "Quenmarok", requirements: { anyOf: [{ quacAreaF }, care] } },
        { name: "Slouch", requirements: eitherWay },
      ],
    });
    // Same roster and same routes, but another source species: both the evolution time of 7 and
    // the routes must come through unchanged.
    const unrelated = { ...source, name: "Fenwick", timeToEvolve: 7 };
    expect(rules(unrelated)).toEqual({ timeToEvolve: 7, nextEvolutions: source.nextEvolutions });
  });
});

describe("a range of 12 to 15 victories", () => {
  // The text and the API data are included because they must change along with the range: the old
  // text moves into sourceApi and a new one takes its place.
  const required: EvolutionRequirement = {
    currentStageWins: [12, 15],
    sourceText: "12 - 15 victories",
    sourceApi: { device: 3 },
  };

  // The rows cover a range nested in anyOf, a bare range without text, and a similar range that
  // must stay as it is.
  it.each<[string, EvolutionRequirement, EvolutionRequirement]>([
    [
      "becomes 12 or more",
      { anyOf: [required] },
      {
        anyOf: [
          {
            currentStageWins: [12, 999],
            sourceText: "12+ Victories",
            sourceApi: { device: 3, sourceRequirementText: "12 - 15 victories" },
          },
        ],
      },
    ],
    ["is fixed without source text too", { currentStageWins: [12, 15] }, { currentStageWins: [12, 999] }],
    ["does not match 12 to 16", { currentStageWins: [12, 16] }, { currentStageWins: [12, 16] }],
  ])("%s", (_, requirements, expected) => {
    const ombrixData = [species(requirements)];
    const [fixed] = fixVictoryRanges(roster("fandu20-fula", { ombrixData })).ombrixData;
    // The evolution time of 2880 is expected in every row, even for 12 to 16, so it does not
    // depend on whether the range matched.
    expect(fixed).toMatchObject({ timeToEvolve: 2880, nextEvolutions: [{ requirements: expected }] });

    // The same species under another roster id must be left alone; toBe also requires that the
    // roster is returned itself and not as a copy.
    const other = roster("bazok-v1", { ombrixData });
    expect(fixVictoryRanges(other)).toBe(other);
  });
});
