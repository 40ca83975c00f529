/*
 * Drives the four quest screens with simulated taps and checks where they lead, what can be hit
 * and which labels are drawn. The renderer and the finger are shared, while the pets are built per
 * case. Apart from the label cases, they get the same four campaigns, of which b has two maps, the
 * second needing another species, to cover the map menu and its lock.
 */
import { describe, expect, it, vi } from "vitest";
import { testPet } from "../../core/testing";
import type { VPet } from "../../core/vpet";
import type { QuestAdventure, QuestArea } from "../../data/quests";
import type { DeviceScreens } from "../device-screen";
import { testRenderer, testTapper } from "../testing";
import { encounterMenu } from "./encounter-menu";
import { questList } from "./quest-list";
import { questMapMenu } from "./quest-map";
import { questStageMenu } from "./quest-stage";

const SCREENS: DeviceScreens = {
  BATTLE_SELECT: questList,
  QUEST_MAP_SELECT: questMapMenu,
  QUEST_STAGE_SELECT: questStageMenu,
  ENEMY_SELECT: encounterMenu,
};
const { renderer } = testRenderer();
const finger = testTapper(SCREENS, renderer);
const { hitAt } = finger;

const map = (id: string, campaignId: string, more: Partial<QuestAdventure> = {}): QuestAdventure => {
  // The story sits at index 1, which the encounter cases rely on. The areas follow the spread
  // below, so they cannot be replaced through it.
  const encounters = [{ name: "Slouch" }, { name: "Oracan", type: "story" }, { name: "Fenwick" }];
  return {
    id,
    campaignId,
    ...more,
    areas: [
      { id: 1, encounters },
      { id: 2, encounters },
    ],
  };
};
const CAMPAIGNS = [
  map("meadow", "a"),
  map("hill", "b"),
  map("peak", "b", { requiredSpecies: "Gallowan" }),
  map("shore", "c"),
  map("cave", "d"),
];

function questPet(state: Partial<VPet>): VPet {
  return testPet("Brindle", { roster: { questAdventures: CAMPAIGNS }, state: { energy: 5, ...state } });
}

function tap(pet: VPet, x: number, y: number) {
  finger.tap(pet, x, y);
  return pet.screen;
}

it("navigates from the campaigns to the encounters and back", () => {
  const pet = questPet({ screen: "BATTLE_SELECT" });
  // A campaign with one map skips the map menu.
  expect([tap(pet, 50, 30), pet.questAdventureId]).toEqual(["QUEST_STAGE_SELECT", "meadow"]);
  expect(tap(pet, 50, 40)).toBe("ENEMY_SELECT");
  expect(tap(pet, 10, 88)).toBe("QUEST_STAGE_SELECT");
  expect(tap(pet, 10, 88)).toBe("BATTLE_SELECT");

  // Array items are evaluated left to right, so the tap has taken effect when the family is read.
  expect([tap(pet, 50, 60), pet.questAdventureFamily]).toEqual(["QUEST_MAP_SELECT", "b"]);
  // The tap near the right edge pages on to the peak map, which is locked for this pet. The one
  // near the left edge then returns to the hill map.
  expect([tap(pet, 90, 45), hitAt(pet, 50, 88)]).toEqual(["QUEST_MAP_SELECT", "LOCKED_BATTLE"]);
  tap(pet, 5, 45);
  expect([tap(pet, 50, 88), pet.questAdventureId]).toEqual(["QUEST_STAGE_SELECT", "hill"]);
  expect([tap(pet, 10, 88), tap(pet, 10, 88)]).toEqual(["QUEST_MAP_SELECT", "BATTLE_SELECT"]);
  expect(tap(pet, 90, 7)).toBe("GAME");
});

it("scrolls the campaigns by fractions of a pixel and stops at the ends", () => {
  const pet = questPet({ screen: "BATTLE_SELECT" });
  // Four rows need 140 pixels and 82 are visible, so 58 is the last offset. The two steps of 0.3
  // must add up instead of being rounded away.
  const offsets = [-5, 0.3, 0.3, 999, 1].map((pixels) => {
    questList.scroll?.(pixels, pet, renderer);
    return pet.questAdventureScrollY;
  });
  expect(offsets).toEqual([0, 0.3, 0.6, 58, 58]);
  // Rows scrolled under the header cannot be hit there.
  expect([hitAt(pet, 50, 10), hitAt(pet, 50, 16)]).toEqual([null, "QUEST_CAMPAIGN_1"]);
});

describe("an encounter", () => {
  // The lock is reported ahead of missing energy, and a story needs neither energy nor stage III.
  it.each([
    { of: "the first one", state: {}, hit: "B" },
    { of: "a later one", state: { questEnemyIndex: 1, energy: 0 }, hit: "LOCKED_BATTLE" },
    { of: "a battle before stage III", state: { stage: 2 }, hit: "STAGE III" },
    { of: "a battle without energy", state: { energy: 0 }, hit: "NO_ENERGY" },
    {
      of: "a story without energy",
      state: { questEnemyIndex: 1, pathsProgress: [1, 0], energy: 0, stage: 2 },
      hit: "B",
    },
  ])("hits $hit for $of", ({ state, hit }) => {
    const pet = questPet({ screen: "ENEMY_SELECT", questAdventureProgress: {}, ...state });
    // The middle of the page and the action at the bottom have to agree.
    expect([hitAt(pet, 50, 40), hitAt(pet, 60, 88)]).toEqual([hit, hit]);
  });
});

it.each<["QUEST_STAGE_SELECT" | "ENEMY_SELECT", QuestArea, string]>([
  ["QUEST_STAGE_SELECT", {}, "STAGE 1"],
  ["QUEST_STAGE_SELECT", { episode: 12 }, "EP 12"],
  ["ENEMY_SELECT", { encounters: [{ name: "Slouch", steps: "40 steps", battle: 3 }] }, "BATTLE / 40 STEPS"],
  ["ENEMY_SELECT", { encounters: [{ name: "Slouch", battle: 3 }] }, "BATTLE / B3"],
  ["ENEMY_SELECT", { encounters: [{ name: "Oracan", type: "story" }] }, "STORY"],
])("%s labels the area %j as %s", (screen, area, label) => {
  const { renderer } = testRenderer();
  const drawText = vi.spyOn(renderer.font, "drawText");
  // The area is spread last, so its encounters replace the default one.
  const questAdventures = [{ id: "meadow", areas: [{ name: "Gate", encounters: ["Slouch"], ...area }] }];
  SCREENS[screen]?.draw(renderer, testPet("Brindle", { roster: { questAdventures }, state: { screen } }));
  expect(drawText.mock.calls.map(([, text]) => text)).toContain(label);
});
