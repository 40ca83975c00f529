/*
 * Runs the choice and number prompt handlers on a fixture pet and checks the state they leave
 * behind. Each case opens a quest scene with at most one prompt, calls a handler, then reads the
 * prompt object, the result stored on the pet or the sound log. A confirmed or cancelled prompt
 * closes the scene, so those cases look at the pet rather than at the prompt.
 */
import { describe, expect, it } from "vitest";
import type { QuestEncounterScene } from "../../data/quest-fields";
import { createEventFixture } from "../testing";
import * as prompts from "./prompts";

/** A fixture with an open prompt. */
function openPrompt(scene: Partial<QuestEncounterScene>) {
  // The spread comes last, so a case can override a default such as `cancelable` as well as add
  // its prompt.
  const open = { returnScreen: "STATUS", previousBattleBackground: "sea.png", cancelable: true, ...scene };
  return createEventFixture({
    pet: { screen: "QUEST_ENCOUNTER", questEncounterScene: open as QuestEncounterScene },
  });
}

/**
 * The options cover the fallbacks of a confirmed value: its `value`, then its `id`, then its
 * index. It is a function because moving the selection changes the object in place.
 */
const eventChoice = () => ({ options: [{ value: "a" }, { id: "b" }, { label: "C" }], selectedIndex: 0 });
const eventNumberInput = (value: number) => ({ min: 0, max: 9999, step: 5, value });

describe("a choice", () => {
  it("wraps around", () => {
    const { pet, log } = openPrompt({ eventChoice: eventChoice() });
    // From index 0, one step back gives -1, which wraps to 2 among three options.
    expect(prompts.moveEventChoice(pet, -1)).toBe(true);
    expect(pet.questEncounterScene?.eventChoice?.selectedIndex).toBe(2);
    expect(log).toEqual(["sound Cursor"]);
  });

  it.each([
    [undefined, "a"],
    [1, "b"],
    [2, 2],
  ])("confirmed at %s returns %s and closes the scene", (index, value) => {
    const { pet } = openPrompt({ eventChoice: eventChoice() });
    expect(prompts.selectEventChoice(pet, index)).toBe(true);
    expect(pet).toMatchObject({
      screen: "STATUS",
      battleBackground: "sea.png",
      questEncounterScene: null,
      _questEncounterSceneResult: { status: "completed", type: "choice", value },
    });
  });

  it("can be dismissed only if the scene is cancelable", () => {
    const { pet } = openPrompt({ eventChoice: eventChoice(), cancelable: false });
    expect([prompts.cancelEventChoice(pet), pet.screen]).toEqual([false, "QUEST_ENCOUNTER"]);
  });
});

describe("a number", () => {
  it.each([
    [9998, 1, 9999],
    [3, -1, 0],
    [10, 2, 15],
  ])("steps from %d by %d to %d", (from, delta, to) => {
    // 9998 + 5 is held at 9999, and 3 - 5 at 0. A delta of 2 still moves one step of 5, because
    // only its sign counts.
    const { pet } = openPrompt({ eventNumberInput: eventNumberInput(from) });
    prompts.adjustEventNumber(pet, delta);
    prompts.selectEventNumber(pet);
    expect(pet._questEncounterSceneResult).toEqual({ status: "completed", type: "number", value: to });
  });

  it("can be dismissed without a value", () => {
    const { pet } = openPrompt({ eventNumberInput: eventNumberInput(3) });
    prompts.cancelEventNumber(pet);
    expect(pet._questEncounterSceneResult).toEqual({ status: "cancelled", type: "number", value: null });
  });
});

it("does nothing without an open prompt", () => {
  const { pet } = openPrompt({});
  // Loops over the module's exports, so a function added there must also return false here when
  // called with a pet and a number.
  for (const act of Object.values(prompts)) expect(act(pet, 1)).toBe(false);
});
