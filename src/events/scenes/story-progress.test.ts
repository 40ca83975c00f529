/*
 * Checks that story progress only moves forward: unlocks are added once, completed records report
 * real changes, and adventure counts do not drop. Each case repeats or varies a call on the same
 * pet, as the earlier state decides the later result.
 */
import { expect, it } from "vitest";
import { createEventFixture } from "../testing";
import { applyAdventureProgress, completeStoryRecord, unlockStoryBackground } from "./story-progress";

it("unlocks a background once", () => {
  const { pet } = createEventFixture();
  expect([unlockStoryBackground(pet, { id: "sea" }), unlockStoryBackground(pet, { id: "Sea" })]).toEqual([
    true,
    false,
  ]);
  // Nothing usable is left of this id, so no key is stored.
  expect(unlockStoryBackground(pet, { id: "?!" })).toBe(false);
  expect(pet.questStoryUnlocks).toEqual({ test: ["background:sea"] });
});

it("reports a change when a story record becomes replayable", () => {
  const { pet } = createEventFixture();
  const complete = (replayable?: boolean) => completeStoryRecord(pet, { id: "first", replayable });
  // The third call leaves `replayable` out, which means true and so changes the record.
  expect([complete(false), complete(false), complete(), complete()]).toEqual([true, false, true, false]);
});

it("raises the progress of an adventure and never lowers it", () => {
  const { pet } = createEventFixture({
    pet: { questAdventureId: "sea", pathsProgress: [4, 1], maxPathUnlocked: 2 },
  });
  // Area 1 stays at 4 because 2 is lower, and area 3 is added with the default of 1. `sky` is not
  // the current adventure, so it leaves `pathsProgress` alone.
  applyAdventureProgress(pet, { adventureId: "sea", area: 1, progress: 2 });
  applyAdventureProgress(pet, { adventureId: "sea", area: 3 });
  applyAdventureProgress(pet, { adventureId: "sky" });
  expect(pet).toMatchObject({
    pathsProgress: [4, 1, 1],
    maxPathUnlocked: 2,
    questAdventureProgress: { sea: [4, 1, 1], sky: [1] },
    questAreaUnlocks: { sea: 2, sky: 1 },
  });
});
