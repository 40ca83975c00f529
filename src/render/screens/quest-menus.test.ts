import { describe, expect, it } from "vitest";
import { testPet } from "../../core/testing";
import type { VPet } from "../../core/vpet";
import type { QuestAdventure } from "../../data/quests";
import type { DeviceScreens } from "../device-screen";
import { testFinger, testRenderer } from "../testing";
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
const finger = testFinger(SCREENS, renderer);
const { hitAt } = finger;

const map = (id: string, campaignId: string, more: Partial<QuestAdventure> = {}): QuestAdventure => {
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

it("leads from the campaigns to the encounters and back", () => {
  const pet = questPet({ screen: "BATTLE_SELECT" });
  // A campaign of one map has no menu of maps.
  expect([tap(pet, 50, 30), pet.questAdventureId]).toEqual(["QUEST_STAGE_SELECT", "meadow"]);
  expect(tap(pet, 50, 40)).toBe("ENEMY_SELECT");
  expect(tap(pet, 10, 88)).toBe("QUEST_STAGE_SELECT");
  expect(tap(pet, 10, 88)).toBe("BATTLE_SELECT");

  expect([tap(pet, 50, 60), pet.questAdventureFamily]).toEqual(["QUEST_MAP_SELECT", "b"]);
  expect([tap(pet, 90, 45), hitAt(pet, 50, 88)]).toEqual(["QUEST_MAP_SELECT", "LOCKED_BATTLE"]);
  tap(pet, 5, 45);
  expect([tap(pet, 50, 88), pet.questAdventureId]).toEqual(["QUEST_STAGE_SELECT", "hill"]);
  expect([tap(pet, 10, 88), tap(pet, 10, 88)]).toEqual(["QUEST_MAP_SELECT", "BATTLE_SELECT"]);
  expect(tap(pet, 90, 7)).toBe("GAME");
});

it("scrolls the campaigns within their length, a little at a time", () => {
  const pet = questPet({ screen: "BATTLE_SELECT" });
  const scroll = (pixels: number) => questList.scroll?.(pixels, pet, renderer);
  expect([scroll(-5), scroll(0.3), scroll(0.3), pet.questAdventureScrollY]).toEqual([false, true, true, 0.6]);
  expect([scroll(999), scroll(1), pet.questAdventureScrollY]).toEqual([true, false, 58]);
  // What has gone under the header cannot be hit there.
  expect([hitAt(pet, 50, 10), hitAt(pet, 50, 16)]).toEqual([null, "QUEST_CAMPAIGN_1"]);
});

describe("an encounter", () => {
  it.each([
    { of: "the first one", state: {}, hit: "B" },
    { of: "one further on", state: { questEnemyIndex: 1, energy: 0 }, hit: "LOCKED_BATTLE" },
    { of: "a battle of a young one", state: { stage: 2 }, hit: "STAGE III" },
    { of: "a battle without energy", state: { energy: 0 }, hit: "NO_ENERGY" },
    {
      of: "a story without energy",
      state: { questEnemyIndex: 1, pathsProgress: [1, 0], energy: 0, stage: 2 },
      hit: "B",
    },
  ])("answers $hit: $of", ({ state, hit }) => {
    const pet = questPet({ screen: "ENEMY_SELECT", questAdventureProgress: {}, ...state });
    expect([hitAt(pet, 50, 40), hitAt(pet, 60, 88)]).toEqual([hit, hit]);
  });
});
