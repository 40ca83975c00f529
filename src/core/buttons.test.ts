import { describe, expect, it, vi } from "vitest";
import type { QuestEncounter } from "../data/quests";
import type { PetScreen } from "../data/screens";
import { testPet } from "./testing";
import type { VPet } from "./vpet";

type Button = "A" | "B" | "C" | "Back";

/** Presses a button and tells whether it did something, and where the creature is then. */
function press(pet: VPet, button: Button): [handled: boolean, screen: PetScreen] {
  const handled = pet[`handleButton${button}`]();
  return [handled, pet.transitionTarget ?? pet.screen];
}

describe("the buttons of a menu", () => {
  it.each<[PetScreen, keyof VPet, number, Button, number | null]>([
    ["STATUS", "menuPage", 3, "A", 0],
    ["STATUS", "menuPage", 0, "C", 3],
    ["STATUS", "menuPage", 0, "Back", 3],
    ["FOOD_SELECT", "menuPage", 1, "A", 0],
    ["FOOD_SELECT", "menuPage", 0, "C", 1],
    ["FOOD_SELECT", "menuPage", 0, "Back", null],
    ["BATTLE_MODE_SELECT", "battleModeSelection", 0, "C", 2],
    ["BATTLE_MODE_SELECT", "battleModeSelection", 0, "Back", null],
  ])("%s: %s %d, button %s gives %s", (screen, field, value, button, expected) => {
    const pet = testPet("Brindle", { state: { screen, [field]: value } });
    expect(press(pet, button)).toEqual([expected !== null, screen]);
    expect(pet[field]).toBe(expected ?? value);
  });

  it("leave by C to the game, except where C has its own work or a training runs", () => {
    const leave = (screen: PetScreen) => press(testPet("Brindle", { state: { screen } }), "C");
    expect(leave("SLEEP_MENU")).toEqual([true, "GAME"]);
    expect(leave("GAME")).toEqual([false, "GAME"]);
    expect(leave("TRAINING_EASY")).toEqual([false, "TRAINING_EASY"]);
    expect(leave("BATTLE")).toEqual([false, "BATTLE"]);
  });
});

describe("B", () => {
  it("gives the chosen food and closes the menu, unless the food is refused", () => {
    const pet = testPet("Brindle", { state: { screen: "FOOD_SELECT", menuPage: 1 } });
    expect(press(pet, "B")).toEqual([true, "GAME"]);
    expect(pet.foodType).toBe("PROTEIN");

    const roster = { deviceType: "quac" };
    const full = testPet("Brindle", { roster, state: { screen: "FOOD_SELECT", hunger: 4 } });
    expect(press(full, "B")).toEqual([true, "FOOD_SELECT"]);
    expect(full.menuFeedback).toBe("FOOD_FULL");
  });

  it("puts the creature to bed, gets it up again, and is handled even when it refuses", () => {
    const pet = testPet("Brindle", { state: { screen: "SLEEP_MENU", energy: 5 } });
    expect([press(pet, "B")[0], pet.lightsOn]).toEqual([true, false]);
    expect([press(pet, "B")[0], pet.lightsOn]).toEqual([true, true]);
    pet.energy = 20;
    expect([press(pet, "B")[0], pet.lightsOn]).toEqual([true, true]);
  });

  it("closes the status window", () => {
    const pet = testPet("Brindle", { state: { screen: "STATUS", menuPage: 2 } });
    expect(press(pet, "B")).toEqual([true, "GAME"]);
  });
});

it("opens the battle menu from the third stage on, and earlier for the crossover roster", () => {
  expect(testPet("Brindle").openBattleMenu()).toBe(true);
  const young = testPet("Tufflet");
  expect([young.openBattleMenu(), young.menuFeedback, young.currentAction]).toEqual([
    false,
    "STAGE III",
    "ANGRY",
  ]);
  expect(testPet("Tufflet", { roster: { id: "alien-crossover" } }).openBattleMenu()).toBe(true);
});

describe("on the way through the quest", () => {
  const friend = { name: "Tufflet", type: "Friend", eventRef: "common:friend-encounter" };
  const sceneLoader = vi.fn(async () => ({ duration: 1, beats: [{ at: 0 }] }));
  const story = { name: "Oracan", type: "Story", id: "story", sceneLoader };
  const area = (id: number, ...enemies: (QuestEncounter | string)[]) => ({ id, enemies });
  const questAdventures = [
    { id: "hills", questFamily: "hills", areas: [area(1, "Slouch", friend, story), area(2, "Fenwick")] },
    { id: "caves", questFamily: "caves", areas: [area(1, "Slouch")], requiredSpecies: "Oracan" },
  ];
  const quester = (state: Partial<VPet> = {}) => {
    const startBattle = vi.fn(() => true);
    const pet = testPet("Brindle", { roster: { questAdventures }, state: { startBattle, ...state } });
    return { pet, startBattle };
  };

  it("opens campaign, area and encounter, and fights only whom the creature has reached", () => {
    const { pet, startBattle } = quester({ screen: "BATTLE_MODE_SELECT", battleModeSelection: 2 });
    expect(press(pet, "B")).toEqual([true, "BATTLE_SELECT"]);
    expect(press(pet, "B")).toEqual([true, "QUEST_STAGE_SELECT"]);
    press(pet, "A");
    expect([press(pet, "B"), pet.menuFeedback]).toEqual([[true, "QUEST_STAGE_SELECT"], "LOCKED_BATTLE"]);
    press(pet, "A");
    expect(press(pet, "B")).toEqual([true, "ENEMY_SELECT"]);
    expect(pet.opponentPreview).toMatchObject({ name: "Slouch", power: 45 });

    press(pet, "A");
    press(pet, "B");
    expect(startBattle).not.toHaveBeenCalled();
    expect([press(pet, "C"), press(pet, "B")]).toEqual([
      [true, "ENEMY_SELECT"],
      [true, "ENEMY_SELECT"],
    ]);
    expect(startBattle).toHaveBeenCalledTimes(1);
    expect(press(pet, "C")).toEqual([true, "QUEST_STAGE_SELECT"]);
  });

  it("keeps a locked campaign closed", () => {
    const { pet } = quester({ screen: "BATTLE_SELECT" });
    press(pet, "A");
    expect([press(pet, "B"), pet.menuFeedback]).toEqual([[true, "BATTLE_SELECT"], "LOCKED_BATTLE"]);
  });

  it("meets friends and lives through stories, which are loaded first, and moves on", async () => {
    const { pet } = quester({ screen: "ENEMY_SELECT", questEnemyIndex: 1 });
    pet.pathsProgress[0] = 1;
    expect(press(pet, "B")).toEqual([true, "QUEST_ENCOUNTER"]);
    for (let second = 0; second < 12; second += 1) pet.update(1);
    expect(pet).toMatchObject({ screen: "ENEMY_SELECT", questEnemyIndex: 2, pathsProgress: [2, 0] });

    expect([press(pet, "B"), press(pet, "B"), pet.menuFeedback]).toEqual([
      [true, "ENEMY_SELECT"],
      [true, "ENEMY_SELECT"],
      "LOADING STORY",
    ]);
    await vi.waitUntil(() => pet.screen === "QUEST_ENCOUNTER");
    expect(sceneLoader).toHaveBeenCalledTimes(1);
    pet.update(1);
    expect(pet).toMatchObject({ screen: "QUEST_STAGE_SELECT", battleArea: 2, menuFeedback: null });
  });
});

it("chooses among the activities of the young and plays", () => {
  const pet = testPet("Pimble", { state: { screen: "ACTIVITY_SELECT" } });
  press(pet, "Back");
  expect(pet.activitySelection).toBe(1);
  press(pet, "A");
  expect(press(pet, "B")).toEqual([true, "PLAY"]);
  expect([press(pet, "B")[0], press(pet, "B")[0]]).toEqual([true, false]);
  expect(press(pet, "C")).toEqual([true, "GAME"]);
});

it("lets the crossover device's creature walk again when it leaves a training early", () => {
  const pet = testPet("Brindle", { roster: { deviceType: "zurgo" } });
  pet.train();
  for (let frame = 0; frame < 40; frame += 1) pet.update(1 / 30);
  expect(press(pet, "C")).toEqual([true, "GAME"]);
  pet.update(0.5);
  expect(pet).toMatchObject({ screen: "GAME", currentAction: "WALKING" });
});
