/*
 * Exercises the life of an encounter scene on a fixture pet, from start through timed updates and
 * presses to completion or cancellation. Time passes only through explicit calls with a number of
 * seconds, so each expected timer and character count can be worked out by hand. The fixture's log
 * records sounds and events in call order. The second group covers what finishing does to quest
 * progress, and how a replay differs.
 */
import { describe, expect, it } from "vitest";
import type { Pet } from "../../data/pet";
import type { EventScene } from "../../data/scenes";
import { createEventFixture } from "../testing";
import {
  advanceQuestEncounterScene,
  cancelQuestEncounterScene,
  type EncounterSceneOptions,
  startEncounterScene,
  updateQuestEncounterScene,
} from "./encounter-scene";

/** A dialogue beat that waits for the player, then a beat that does not. */
const story: EventScene = {
  id: "story",
  background: "sea.png",
  beats: [
    { at: 0, dialogue: { text: "HELLO THERE", charactersPerSecond: 10, delay: 1 }, sound: "Call" },
    { at: 2, background: "cave.png", audio: [{ kind: "se", name: "Drip" }] },
  ],
  duration: 3,
  outcomes: [{ type: "unlock-discovery", id: "cave" }],
};

/**
 * Starts a scene at once and returns helpers bound to that pet. `options` replaces whole entries,
 * so passing `encounter` drops the story scene, and `fields` overrides the pet before the start.
 */
function play(options: Partial<EncounterSceneOptions> = {}, fields: Partial<Pet> = {}) {
  const fixture = createEventFixture({ pet: { battleBackground: "old.png", ...fields } });
  const { pet } = fixture;
  const started = startEncounterScene(pet, {
    encounter: { name: "Nix", type: "Story", scene: story },
    ...options,
  });
  // A function rather than a value, because the pet's scene becomes null when it closes.
  const shown = () => pet.questEncounterScene;
  const pass = (seconds: number) => updateQuestEncounterScene(pet, seconds);
  const press = () => advanceQuestEncounterScene(pet);
  return { ...fixture, started, shown, pass, press };
}

describe("a scene", () => {
  it("waits for the player at dialogue and advances automatically otherwise", () => {
    const { pet, log, shown, pass } = play();
    expect(pet).toMatchObject({ screen: "QUEST_ENCOUNTER", battleBackground: "sea.png" });
    // The text starts at second 1. This step begins at 0, before that point, so it types nothing;
    // the next one types 0.5 × 10 = 5 characters.
    pass(1);
    pass(0.5);
    expect(shown()).toMatchObject({ timer: 1.5, dialogueChars: 5 });
    // However long the step, a waiting beat holds the clock just short of the next beat at 2, and
    // typing stops at the 11 characters of the text.
    pass(60);
    expect(shown()).toMatchObject({ timer: 1.999, dialogueChars: 11, beatIndex: 0 });
    advanceQuestEncounterScene(pet);
    expect([shown()?.beatIndex, pet.battleBackground]).toEqual([1, "cave.png"]);
    // The press moved the timer to 2, so one more second reaches the duration of 3 and finishes
    // the scene.
    pass(1);
    expect(pet).toMatchObject({
      screen: "GAME",
      battleBackground: "old.png",
      questEncounterScene: null,
      _questEncounterSceneResult: "completed",
      questStoryUnlocks: { test: ["cave"] },
      _needsSave: true,
    });
    // "se Drip" precedes "Cursor" because a press shows the new beat before it queues its own
    // sound. The two "Decision" sounds mark the start and the finish.
    expect(log).toEqual(["sound Call", "sound Decision", "se Drip", "sound Cursor", "sound Decision"]);
  });

  it("starts the text, completes it, turns pages and advances on successive presses", () => {
    const { shown, press } = play();
    press();
    expect(shown()).toMatchObject({ timer: 1, dialogueChars: 0 });
    // Stands in for the renderer, which normally splits the text into pages.
    Object.assign(shown() ?? {}, { dialoguePages: ["HELLO", "THERE"] });
    press();
    expect(shown()).toMatchObject({ dialoguePage: 0, dialogueChars: 5 });
    press();
    expect(shown()).toMatchObject({ dialoguePage: 1, dialogueChars: 0 });
    // The first of these two presses completes "THERE"; the second leaves the last page for the
    // next beat, which clears the pages.
    press();
    press();
    expect(shown()).toMatchObject({ beatIndex: 1, timer: 2, dialoguePages: null });
    press();
    expect(shown()).toBeNull();
  });

  it("keeps the clock running for dialogue that does not wait", () => {
    const beats = [{ at: 0, dialogue: { text: "HELLO" }, waitForInput: false }, { at: 1 }];
    const { shown, pass } = play({ encounter: { type: "Story", scene: { beats, duration: 9 } } });
    // No speed is given, so the default of 30 characters per second yields 3 in a tenth of a
    // second.
    pass(0.1);
    expect(shown()?.dialogueChars).toBeCloseTo(3, 9);
    pass(1);
    expect(shown()?.beatIndex).toBe(1);
  });

  it("ends at once when there is nothing to see", () => {
    const { pet, pass, started } = play({
      encounter: { type: "Story", scene: {} },
      returnScreen: "ENEMY_SELECT",
    });
    // A step of zero seconds is enough to finish a scene without beats.
    pass(0);
    expect([started, pet.screen]).toEqual([true, "ENEMY_SELECT"]);
    expect(play({ encounter: { type: "Battle" } }).started).toBe(false);
  });

  it("can be cancelled only if cancelable, and then applies no outcomes", () => {
    // The story sets no `cancelable` and is not a replay, so it cannot be cancelled by default.
    const { pet } = play();
    expect(cancelQuestEncounterScene(pet)).toBe(false);
    const other = play({ cancelable: true });
    expect(cancelQuestEncounterScene(other.pet)).toBe(true);
    expect(other.pet).toMatchObject({
      screen: "GAME",
      battleBackground: "old.png",
      _questEncounterSceneResult: "cancelled",
      questStoryUnlocks: {},
    });
  });
});

describe("the scene of a quest encounter", () => {
  const encounter = {
    id: "e1",
    type: "Friend",
    name: "Nix",
    scene: { outcomes: story.outcomes },
    recordId: "first",
  };
  const place = { battleArea: 2, questEnemyIndex: 3, questAdventureId: "sea" };

  it("advances the quest and queues a report for the server", () => {
    const { pet, log, pass } = play({ encounter, completeQuest: true }, place);
    // The scene has only outcomes and no beats, so this finishes it and applies its results.
    pass(0);
    expect(log).toContain(
      'quest.encounter.completed {"encounterId":"e1","encounterType":"Friend","pathProgressed":true}',
    );
    // `eventId` equals the encounter's id because neither an `eventRef` nor a scene id is present.
    // The indexes are those the pet had when the scene finished.
    expect(pet._pendingQuestStoryResolution).toEqual({
      rosterId: "test",
      adventureId: "sea",
      areaId: "area-2",
      areaIndex: 2,
      encounterIndex: 3,
      encounterId: "e1",
      eventId: "e1",
      choices: [],
    });
    expect(pet._fieldGuideDiscoveryQueue).toMatchObject([{ name: "Nix", rosterId: "test" }]);
  });

  it("changes nothing in a replay", () => {
    // Both flags are needed for the default mode to become "replay", which also makes the scene
    // cancelable.
    const seen = { questStoryRecords: { first: { completed: true, replayable: true } } };
    const { pet, log, pass } = play({ encounter, completeQuest: true }, { ...place, ...seen });
    expect(pet.questEncounterScene).toMatchObject({ mode: "replay", cancelable: true });
    pass(0);
    // Only the start and finish sounds appear, with no quest completion event.
    expect(log).toEqual(["sound Decision", "sound Decision"]);
    expect(pet).toMatchObject({ questStoryUnlocks: {}, _questEncounterSceneResult: "completed" });
  });
});
