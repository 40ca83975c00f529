/*
 * Checks when a beat ends and when its text starts typing, using scenes of bare beats. The text
 * must wait for its own delay and for balloons with a duration, yet start before the beat is over.
 */
import { expect, it } from "vitest";
import type { SceneBeat } from "../../data/scenes";
import { beatEnd, beatHold, dialogueStart } from "./scene-timing";

/**
 * Ends 2.5 s into its beat, so in a beat at 1 the text waits until 3.5.
 */
const balloon = { id: "pet", balloon: { delay: 0.5, duration: 2 } };

it.each<[string, SceneBeat, number]>([
  ["after its delay", { at: 1, dialogue: { delay: 1.5 } }, 2.5],
  ["after the last balloon that ends", { at: 1, dialogue: { delay: 1.5 }, actors: [balloon] }, 3.5],
  ["at once under a balloon that stays", { at: 1, actors: [{ id: "pet", balloon: { delay: 3 } }] }, 1],
  ["before a short beat ends", { at: 1, dialogue: { delay: 60 } }, 4.999],
])("starts the text %s", (_when, beat, expected) => {
  expect(dialogueStart({ beats: [beat, { at: 5 }] }, 0)).toBeCloseTo(expected, 9);
});

it("never starts a text later than the clock of a waiting beat stops", () => {
  const scene = { beats: [{ at: 0.1 }, { at: 0.3, dialogue: { delay: 9 } }], duration: 0.7 };
  // Compared exactly, since even a rounding difference would put the text after the point where
  // the clock stops.
  expect(dialogueStart(scene, 1)).toBe(beatHold(scene, 1));
});

it.each([
  [0, 2],
  [1, 2.001],
  [2, 6],
])("ends beat %i at %d s", (index, expected) => {
  // Beats 1 and 2 share a start, so beat 1 gets the minimum length of 0.001.
  expect(beatEnd({ beats: [{ at: 0 }, { at: 2 }, { at: 2 }], duration: 6 }, index)).toBe(expected);
});
