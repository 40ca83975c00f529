/*
 * Checks what the device buttons do on the pet's screens, by pressing them on test pets and
 * reading back the handled flag, the screen and the changed fields. Most cases put the pet
 * straight on a screen through its initial state; the quest cases walk through several menus in a
 * row, so each press there depends on where the previous one left the cursor.
 */
import { describe, expect, it, vi } from "vitest";
import type { QuestEncounter } from "../data/quests";
import type { PetScreen } from "../data/screens";
import { feedMeat } from "./care/player-care";
import { testPet } from "./testing";
import type { VPet } from "./vpet";

type Button = "A" | "B" | "C" | "Back";

/** Presses a button; returns whether it was handled and the screen it leads to. */
function press(pet: VPet, button: Button): [handled: boolean, screen: PetScreen] {
  const handled = pet[`handleButton${button}`]();
  // A fade changes the screen only later, so its target counts as the screen the press leads to.
  return [handled, pet.transitionTarget ?? pet.screen];
}

describe("menu buttons", () => {
  // The last column is the field's value after the press. Null means that the screen has no
  // handler for the button: the press is unhandled and the field keeps its value. The other rows
  // show the cursor wrapping, such as status page 3 going to 0 on A and page 0 going to 3 on C.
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

  it("return to the game on C, unless the screen uses C itself or a training or battle is running", () => {
    const leave = (screen: PetScreen) => press(testPet("Brindle", { state: { screen } }), "C");
    // The sleep menu has no C handler of its own, so this takes the default fade to the game. The
    // three screens below have one that returns false, which also keeps that default from running.
    expect(leave("SLEEP_MENU")).toEqual([true, "GAME"]);
    expect(leave("GAME")).toEqual([false, "GAME"]);
    expect(leave("TRAINING_EASY")).toEqual([false, "TRAINING_EASY"]);
    expect(leave("BATTLE")).toEqual([false, "BATTLE"]);
  });
});

describe("B", () => {
  it("serves the selected food and closes the menu, unless the food is refused", () => {
    const pet = testPet("Brindle", { state: { screen: "FOOD_SELECT", menuPage: 1 } });
    expect(press(pet, "B")).toEqual([true, "GAME"]);
    expect(pet.foodType).toBe("PROTEIN");

    // With this device type a pet at hunger 4 refuses meat, the food on page 0. The press still
    // counts as handled, but the menu stays open to show the feedback.
    const roster = { deviceType: "quac" };
    const full = testPet("Brindle", { roster, state: { screen: "FOOD_SELECT", hunger: 4 } });
    expect(press(full, "B")).toEqual([true, "FOOD_SELECT"]);
    expect(full.menuFeedback).toBe("FOOD_FULL");
  });

  it("toggles sleep, and counts as handled even when the pet refuses to nap", () => {
    const pet = testPet("Brindle", { state: { screen: "SLEEP_MENU", energy: 5 } });
    expect([press(pet, "B")[0], pet.lightsOn]).toEqual([true, false]);
    expect([press(pet, "B")[0], pet.lightsOn]).toEqual([true, true]);
    // With energy raised from 5 to 20 the pet refuses to nap, so the lights stay on.
    pet.energy = 20;
    expect([press(pet, "B")[0], pet.lightsOn]).toEqual([true, true]);
  });

  it("reports unsent care on the evolution list and requests a save, then confirms once it is sent", () => {
    const pet = testPet("Brindle", {
      state: {
        requiresServerEvolutionAuthorization: true,
        trainingCount: 20,
        evolutionChoices: ["Gallowan"],
      },
    });
    // Leaves a care action waiting to be sent, which is what holds back the evolution below.
    feedMeat(pet);
    pet.screen = "EVOLUTION_SELECT";
    expect(press(pet, "B")).toEqual([true, "EVOLUTION_SELECT"]);
    expect(pet).toMatchObject({
      menuFeedback: "SYNCING",
      _forceSave: true,
      _pendingServerEvolutionTarget: null,
    });

    // Emptying the queue stands in for the server having received the care, so the same press now
    // goes through.
    pet._pendingCareActions = [];
    expect(press(pet, "B")).toEqual([true, "GAME"]);
    expect(pet.drainServerEvolutionAttempt()).toBe("Gallowan");
  });

  it("closes the status window", () => {
    const pet = testPet("Brindle", { state: { screen: "STATUS", menuPage: 2 } });
    expect(press(pet, "B")).toEqual([true, "GAME"]);
  });
});

it("opens the battle menu from the third stage on, and earlier for the crossover roster", () => {
  expect(testPet("Brindle").openBattleMenu()).toBe(true);
  // A refused menu returns false, tells the player which stage is needed and makes the pet angry.
  const young = testPet("Tufflet");
  expect([young.openBattleMenu(), young.menuFeedback, young.currentAction]).toEqual([
    false,
    "STAGE III",
    "ANGRY",
  ]);
  expect(testPet("Tufflet", { roster: { id: "alien-crossover" } }).openBattleMenu()).toBe(true);
});

describe("quest menus", () => {
  const friend = { name: "Tufflet", type: "Friend", eventRef: "common:friend-encounter" };
  // A scene of one second, so that a single one-second update plays it to the end. As a mock it
  // also counts how often the story is loaded.
  const sceneLoader = vi.fn(async () => ({ duration: 1, beats: [{ at: 0 }] }));
  const story = { name: "Oracan", type: "Story", id: "story", sceneLoader };
  const area = (id: number, ...enemies: (QuestEncounter | string)[]) => ({ id, enemies });
  const questAdventures = [
    { id: "hills", questFamily: "hills", areas: [area(1, "Slouch", friend, story), area(2, "Fenwick")] },
    { id: "caves", questFamily: "caves", areas: [area(1, "Slouch")], requiredSpecies: "Oracan" },
  ];
  const quester = (state: Partial<VPet> = {}) => {
    // Replaces the pet's own startBattle, so the tests can count battle starts without leaving the
    // menu.
    const startBattle = vi.fn(() => true);
    const pet = testPet("Brindle", { roster: { questAdventures }, state: { startBattle, ...state } });
    return { pet, startBattle };
  };

  it("open campaign, area and encounter, and only start battles the pet has reached", () => {
    const { pet, startBattle } = quester({ screen: "BATTLE_MODE_SELECT", battleModeSelection: 2 });
    expect(press(pet, "B")).toEqual([true, "BATTLE_SELECT"]);
    expect(press(pet, "B")).toEqual([true, "QUEST_STAGE_SELECT"]);
    // Moves to area 2, which stays locked while area 1 is unfinished.
    press(pet, "A");
    expect([press(pet, "B"), pet.menuFeedback]).toEqual([[true, "QUEST_STAGE_SELECT"], "LOCKED_BATTLE"]);
    // With two areas, a second step wraps back to area 1, which is open.
    press(pet, "A");
    expect(press(pet, "B")).toEqual([true, "ENEMY_SELECT"]);
    expect(pet.opponentPreview).toMatchObject({ name: "Slouch", power: 45 });

    // Moves on to the friend encounter, which the pet has not reached because Slouch is still
    // unbeaten. B must therefore start nothing.
    press(pet, "A");
    press(pet, "B");
    expect(startBattle).not.toHaveBeenCalled();
    // C steps back to Slouch, the first encounter, and B starts that battle. The C after it has no
    // earlier encounter to go to, so it leaves for the area list.
    expect([press(pet, "C"), press(pet, "B")]).toEqual([
      [true, "ENEMY_SELECT"],
      [true, "ENEMY_SELECT"],
    ]);
    expect(startBattle).toHaveBeenCalledTimes(1);
    expect(press(pet, "C")).toEqual([true, "QUEST_STAGE_SELECT"]);
  });

  it("keep a locked campaign closed", () => {
    const { pet } = quester({ screen: "BATTLE_SELECT" });
    press(pet, "A");
    expect([press(pet, "B"), pet.menuFeedback]).toEqual([[true, "BATTLE_SELECT"], "LOCKED_BATTLE"]);
  });

  it("play friend and story scenes, loading stories first, then advance", async () => {
    const { pet } = quester({ screen: "ENEMY_SELECT", questEnemyIndex: 1 });
    // Progress 1 means that the first encounter is done, which opens the friend at index 1. Once
    // his scene has played, progress and selection both stand at 2, on the story.
    pet.pathsProgress[0] = 1;
    expect(press(pet, "B")).toEqual([true, "QUEST_ENCOUNTER"]);
    for (let second = 0; second < 12; second += 1) pet.update(1);
    expect(pet).toMatchObject({ screen: "ENEMY_SELECT", questEnemyIndex: 2, pathsProgress: [2, 0] });

    // The first press starts loading the story. The second arrives while that is still running and
    // must not start another load, as the loader's call count confirms below.
    expect([press(pet, "B"), press(pet, "B"), pet.menuFeedback]).toEqual([
      [true, "ENEMY_SELECT"],
      [true, "ENEMY_SELECT"],
      "LOADING STORY",
    ]);
    await vi.waitUntil(() => pet.screen === "QUEST_ENCOUNTER");
    expect(sceneLoader).toHaveBeenCalledTimes(1);
    // Plays the one-second story to its end. It is the last encounter of area 1, so the pet
    // returns to the area list with area 2 selected.
    pet.update(1);
    expect(pet).toMatchObject({ screen: "QUEST_STAGE_SELECT", battleArea: 2, menuFeedback: null });
  });
});

it("selects a young pet's activity and starts the bubble game", () => {
  const pet = testPet("Pimble", { state: { screen: "ACTIVITY_SELECT" } });
  press(pet, "Back");
  expect(pet.activitySelection).toBe(1);
  press(pet, "A");
  expect(press(pet, "B")).toEqual([true, "PLAY"]);
  // A second catch straight after the first is not handled.
  expect([press(pet, "B")[0], press(pet, "B")[0]]).toEqual([true, false]);
  expect(press(pet, "C")).toEqual([true, "GAME"]);
});

it("resumes walking when a crossover-device pet leaves a training early", () => {
  const pet = testPet("Brindle", { roster: { deviceType: "zurgo" } });
  pet.train();
  // Forty frames of a thirtieth of a second, about 1.3 seconds, take the pet past the start of the
  // training, during which C is ignored.
  for (let frame = 0; frame < 40; frame += 1) pet.update(1 / 30);
  expect(press(pet, "C")).toEqual([true, "GAME"]);
  // The press only begins the fade; this half second lets it reach the game screen.
  pet.update(0.5);
  expect(pet).toMatchObject({ screen: "GAME", currentAction: "WALKING" });
});
