import { describe, expect, it } from "vitest";
import type { QuestEncounterScene } from "../../data/quest-fields";
import { setEventStage } from "../testing";
import * as prompts from "./prompts";

/** A creature on whose screen an event asks for something. */
function ask(scene: Partial<QuestEncounterScene>) {
  const open = { returnScreen: "STATUS", previousBattleBackground: "sea.png", cancelable: true, ...scene };
  return setEventStage({
    pet: { screen: "QUEST_ENCOUNTER", questEncounterScene: open as QuestEncounterScene },
  });
}

const eventChoice = () => ({ options: [{ value: "a" }, { id: "b" }, { label: "C" }], selectedIndex: 0 });
const eventNumberInput = (value: number) => ({ min: 0, max: 9999, step: 5, value });

describe("a choice", () => {
  it("goes round", () => {
    const { pet, heard } = ask({ eventChoice: eventChoice() });
    expect(prompts.stepEventChoiceSelection(pet, -1)).toBe(true);
    expect(pet.questEncounterScene?.eventChoice?.selectedIndex).toBe(2);
    expect(heard).toEqual(["sound Cursor"]);
  });

  it.each([
    [undefined, "a"],
    [1, "b"],
    [2, 2],
  ])("taken at %s answers %s and leaves the screen", (index, value) => {
    const { pet } = ask({ eventChoice: eventChoice() });
    expect(prompts.confirmEventChoice(pet, index)).toBe(true);
    expect(pet).toMatchObject({
      screen: "STATUS",
      battleBackground: "sea.png",
      questEncounterScene: null,
      _questEncounterSceneResult: { status: "completed", type: "choice", value },
    });
  });

  it("is left only where the scene allows it", () => {
    const { pet } = ask({ eventChoice: eventChoice(), cancelable: false });
    expect([prompts.dismissEventChoice(pet), pet.screen]).toEqual([false, "QUEST_ENCOUNTER"]);
  });
});

describe("a number", () => {
  it.each([
    [9998, 1, 9999],
    [3, -1, 0],
    [10, 2, 15],
  ])("steps from %d by %d to %d", (from, delta, to) => {
    const { pet } = ask({ eventNumberInput: eventNumberInput(from) });
    prompts.stepEventNumberValue(pet, delta);
    prompts.submitEventNumber(pet);
    expect(pet._questEncounterSceneResult).toEqual({ status: "completed", type: "number", value: to });
  });

  it("can be left without an answer", () => {
    const { pet } = ask({ eventNumberInput: eventNumberInput(3) });
    prompts.dismissEventNumber(pet);
    expect(pet._questEncounterSceneResult).toEqual({ status: "cancelled", type: "number", value: null });
  });
});

it("does nothing while no event asks", () => {
  const { pet } = ask({});
  for (const act of Object.values(prompts)) expect(act(pet, 1)).toBe(false);
});
