import { describe, expect, it } from "vitest";
import type { QuestAdventureData } from "../../data/quests";
import type { EvolutionRequirement, EvolutionRoute, RosterRecord, SpeciesEntry } from "../../data/rosters";
import { mendVictoryRanges, routeRules } from "./route-requirements";

function roster(id: string, changes: Partial<RosterRecord> = {}): RosterRecord {
  return { id, startOmbrix: "Egg", ombrixData: [], ...changes };
}

function species(requirements: EvolutionRequirement | undefined, changes: Partial<SpeciesEntry> = {}) {
  return { name: "Fenwick", stage: 6, nextEvolutions: [{ name: "Oracan", requirements }], ...changes };
}

const QUEST: QuestAdventureData = { id: "gilov-xa-quest", areas: [{ id: 1 }, { id: "SP" }] };
const GILOV = roster("gilov-xa", { deviceType: "GILOV" });
const care = { careMistakes: [0, 3] } satisfies EvolutionRequirement;

describe("a route", () => {
  it.each<[string, EvolutionRequirement | undefined, Partial<EvolutionRoute>]>([
    ["that a creature can live up to stays as it is", { anyOf: [care] }, { requirements: { anyOf: [care] } }],
    ["without requirements gets none", undefined, { requirements: undefined }],
    [
      "with battles at a partner's side asks for the partner",
      { anyOf: [{ tagBattles: { with: "Slouch", count: 2 } }] },
      { requirements: { anyOf: [{ kinvex: { with: "Slouch" } }] } },
    ],
    [
      "through the special area names it",
      { gilovAreaSpCleared: false },
      { requirements: { areaNotCleared: { adventureId: "gilov-xa-quest", area: "SP" } } },
    ],
    ["that asks for a friend is a quest's", { befriend: "Slouch" }, { routeType: "quest_encounter" }],
    [
      "of which only the server knows either half is an event's",
      { anyOf: [{ befriend: "Slouch" }, { gilovSpecialEncounterCleared: true }] },
      { routeType: "special_event" },
    ],
    [
      "with a way of its own beside the server's keeps both",
      { anyOf: [{ gilovSpecialEncounterCleared: true }, care] },
      {
        requirements: { anyOf: [{ gilovSpecialEncounterCleared: true }, care] },
        serverNaturalRequirements: { anyOf: [care] },
      },
    ],
  ])("%s", (_, requirements, expected) => {
    const { nextEvolutions } = routeRules(GILOV, [QUEST])(species(requirements));
    const known = { requirements: requirements, ...expected };
    expect(nextEvolutions).toEqual([{ name: "Oracan", ...known }]);
  });

  it("of an heir of Qasseth asks for the last stage of its sky, and is short", () => {
    const inAnyWay = { anyOf: [{ clearArea: "f" }, care] };
    const heir = species(inAnyWay, {
      name: "TYRANNORN",
      nextEvolutions: [
        { name: "Quenmarok", requirements: inAnyWay },
        { name: "Slouch", requirements: inAnyWay },
      ],
    });
    const rules = routeRules(roster("quac-qmr"), []);
    const quacAreaF = { area: "F", target: "Quenmarok" };
    expect(rules(heir)).toEqual({
      timeToEvolve: 1440,
      nextEvolutions: [
        { name: "Quenmarok", requirements: { anyOf: [{ quacAreaF }, care] } },
        { name: "Slouch", requirements: inAnyWay },
      ],
    });
    const stranger = { ...heir, name: "Fenwick", timeToEvolve: 7 };
    expect(rules(stranger)).toEqual({ timeToEvolve: 7, nextEvolutions: heir.nextEvolutions });
  });
});

describe("victories of 12 to 15", () => {
  const asked: EvolutionRequirement = {
    currentStageWins: [12, 15],
    sourceText: "12 - 15 victories",
    sourceApi: { device: 3 },
  };

  it.each<[string, EvolutionRequirement, EvolutionRequirement]>([
    [
      "mean 12 or more",
      { anyOf: [asked] },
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
    ["need no text", { currentStageWins: [12, 15] }, { currentStageWins: [12, 999] }],
    ["are not 12 to 16", { currentStageWins: [12, 16] }, { currentStageWins: [12, 16] }],
  ])("%s", (_, requirements, expected) => {
    const ombrixData = [species(requirements)];
    const [mended] = mendVictoryRanges(roster("fandu20-fula", { ombrixData })).ombrixData;
    expect(mended).toMatchObject({ timeToEvolve: 2880, nextEvolutions: [{ requirements: expected }] });

    const other = roster("bazok-v1", { ombrixData });
    expect(mendVictoryRanges(other)).toBe(other);
  });
});
