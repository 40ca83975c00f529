/*
 * Covers the route of quest data from its stored form to its use in play: filling in encounters
 * from a species index, collecting background unlocks, building a roster's own quest and granting
 * an evolution target after a win. The encounter cases share one small index of two rosters that
 * list the same species with different images and skills, which shows which roster a value came
 * from. The remaining tests build their own data.
 */
import { describe, expect, it } from "vitest";
import type { QuestAdventureData, QuestEncounter, QuestEnemyData } from "../../data/quests";
import { areaFTargetForEncounter, grantAreaFTarget } from "../quests/area-f";
import { areaEncounters } from "../quests/encounters";
import { collectBackgroundUnlocks } from "../quests/quest-backgrounds";
import { testPet, testRoster } from "../testing";
import { normalizeQuestAdventures } from "./quest-content";
import { rosterAdventures } from "./roster-adventures";
import { buildSpeciesIndex } from "./species-index";

/**
 * Has no skill, so an encounter filled in from "meadow" gets the default of 1, while "brook" adds
 * skill 7. The order of the two rosters matters, because the first one is expected when an
 * encounter names none.
 */
const brindle = { name: "Brindle", stage: 3, asset: "near.png", attribute: "Data", basePower: 30 };
const index = buildSpeciesIndex([
  testRoster({ id: "meadow", ombrixData: [brindle] }),
  testRoster({ id: "brook", ombrixData: [{ ...brindle, asset: "far.png", skill: 7 }] }),
]);

/**
 * Wraps one stored enemy in a quest with a single area and returns the normalised encounter, or
 * undefined if it was dropped. The default id contains a space and capitals to show that ids are
 * slugged to "long-way".
 */
function normalize(stored: QuestEnemyData | string, id = "Long Way"): QuestEncounter | undefined {
  const quest: QuestAdventureData = { id, areas: [{ id: 1, enemies: [stored] }] };
  return normalizeQuestAdventures([quest], index).flatMap(({ areas }) => areas.flatMap(areaEncounters))[0];
}

describe("an encounter", () => {
  it.each<[string, QuestEnemyData | string, Partial<QuestEncounter>]>([
    [
      "is filled in from the first roster that has it",
      "brindle",
      {
        id: "long-way:area-1:battle-brindle",
        rosterId: "meadow",
        asset: "near.png",
        stage: 3,
        attribute: "Data",
        power: 30,
        skill: 1,
      },
    ],
    [
      "is filled in from the roster that it names",
      { name: "Brindle", rosterId: "brook", power: 0 },
      { rosterId: "brook", asset: "far.png", power: 0, skill: 7 },
    ],
    ["may be of an unknown species", "Nobody", { attribute: "Free", power: 10, skill: 1, asset: undefined }],
    [
      "with a friend gets the default friend event",
      { name: "Brindle", type: "Friend" },
      { eventRef: "common:friend-encounter" },
    ],
    [
      "with a friend keeps its own event",
      { name: "Brindle", type: "Friend", eventRef: "own" },
      { eventRef: "own" },
    ],
    [
      "has legacy background paths migrated",
      {
        name: "Brindle",
        background: "/assets/adventures/bazok/backgrounds/DesertNight.png",
        sceneBackground: " x.png ",
      },
      { background: "rosters/bazok-v2/background-night.png", sceneBackground: " x.png " },
    ],
  ])("%s", (_, stored, expected) => {
    // Compares only the listed fields, so each case can name just what it is about.
    expect(normalize(stored)).toMatchObject(expected);
  });

  it("without a name is dropped, and so is an adventure without areas", () => {
    expect(normalize({ name: "" })).toBeUndefined();
    expect(normalizeQuestAdventures([{ id: "empty", areas: [] }], index)).toEqual([]);
  });
});

it("collects background unlocks with their locations", () => {
  // Two of the four unlock sources are unusable: an id without letters or digits, and null. The
  // "care" outcome is not an unlock either. The first area has no content and is there to make the
  // area index of the second one 1.
  const unlocks = collectBackgroundUnlocks([
    {
      id: "way",
      rosterId: "meadow",
      backgroundUnlocks: [{ id: "!?" }, null],
      areas: [
        { id: 1 },
        {
          name: "Dusk Hill",
          background: "hill.png",
          encounters: [
            {
              id: "way:2",
              name: "Brindle",
              backgroundUnlock: { id: " Background: Old  Hill!", label: "HILL" },
              scene: {
                outcomes: [{ type: "Unlock-Background", value: "cave", rosterId: "brook" }, { type: "care" }],
              },
            },
          ],
        },
      ],
    },
  ]);
  const location = { adventureId: "way", areaName: "Dusk Hill", areaIndex: 1, encounterId: "way:2" };
  // An array must match in length too, so this also proves that the unusable entries yield
  // nothing. The first unlock takes its roster from the adventure, the second names its own.
  expect(unlocks).toMatchObject([
    { ...location, id: "old-hill", sourceRosterId: "meadow", fallbackBackground: "hill.png", label: "HILL" },
    { ...location, id: "cave", sourceRosterId: "brook" },
  ]);
});

it("builds a device line's quest from the roster's areas", () => {
  // There are 43 areas so that the last index is 42, the highest one expected below. The third
  // enemy has an attribute of its own, to show that it is replaced in area 42.
  const questsData = Array.from({ length: 43 }, () => ({
    enemies: ["A", "B", { name: "C", attribute: "Virus" }],
  }));
  // Returns the quest id and, for each area with a Data enemy, the pair of area index and position
  // of the first such enemy. The version is the last two characters of the id, such as "xe".
  const dataEnemies = (id: string) => {
    const [quest] = rosterAdventures(testRoster({ id, gilovVersion: id.slice(-2), questsData }));
    const areas = quest?.areas.map((area) =>
      areaEncounters(area).findIndex(({ attribute }) => attribute === "Data"),
    );
    return [quest?.id, areas?.flatMap((enemy, area) => (enemy >= 0 ? [[area, enemy]] : []))];
  };
  expect(dataEnemies("gilov-xe")).toEqual([
    "gilov-xe-quest",
    [
      [14, 0],
      [28, 1],
      [42, 2],
    ],
  ]);
  expect(dataEnemies("gilov-xa")).toEqual(["gilov-xa-quest", []]);
});

describe("the final win in Qasseth's sky", () => {
  // The baseline that unlocks the target: the last of five encounters, index 4, in the area with
  // index 1. The other cases change one condition at a time.
  const won = { adventureId: "quac-qasseth-sky", areaIndex: 1, encounterIndex: 4, encounterCount: 5 };

  it.each([
    [won, "quac-qmr", "Quenmarok"],
    [{ ...won, encounterIndex: 3 }, "quac-qmr", null],
    [{ ...won, areaIndex: 2 }, "quac-qmr", null],
    [{ ...won, encounterIndex: -1, encounterCount: 0 }, "quac-qmr", null],
    [won, "quac-wrd", null],
  ])("%o in %s unlocks %s", (encounter, rosterId, target) => {
    const pet = testPet("Brindle", { state: { name: "Tyrannorn", rosterId } });
    expect(areaFTargetForEncounter(pet, encounter)).toBe(target);
  });

  it("makes the evolution due", () => {
    const pet = testPet();
    // A blank target is refused and leaves the pet's evolution time untouched.
    expect([grantAreaFTarget(pet, " "), pet.evolvedTime]).toEqual([false, 0]);
    expect(grantAreaFTarget(pet, " Quenmarok ")).toBe(true);
    // The target is stored trimmed, and the elapsed time is raised to the full waiting time.
    expect([pet._quacAreaFImmediateTarget, pet.evolvedTime]).toEqual(["Quenmarok", pet.timeToEvolve]);
  });
});
