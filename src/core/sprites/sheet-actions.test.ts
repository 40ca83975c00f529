/*
 * Checks how an action name and a sheet format resolve to cells, with and without a profile. The
 * cases cover spelling variants, fallbacks and unusable cell values.
 */
import { expect, it } from "vitest";
import type { SpriteProfile } from "../../data/sprites";
import { actionFramesFor, mirroredActionFrames } from "./sheet-actions";

/**
 * An empty list and invalid numbers are deliberate: they must still produce playable cells.
 */
const spriteProfile: SpriteProfile = {
  format: "BAZOK",
  frameCount: 8,
  logicalSize: 16,
  actions: { battleWalking: [4, 5], happy: [], attack: [-1, 2.7, Number.NaN] },
  mirroredActions: { battleWalking: [6, 7], happy: [] },
};

it.each([
  ["BAZOK", "hatching-final", [2]],
  ["BAZOK", "HIT", [13, 14]],
  ["BAZOK", "DAMAGE", [0, 1, 0, 1, 2]],
  ["Actor2x5", "DAMAGE", [8, 9]],
  ["Actor2x5", "EATING", [2, 3]],
  ["BAZWEN", "Attack", [1, 2]],
])("uses the defaults of %s when a sheet has no profile: %s", (format, action, cells) => {
  // The 16-pixel strip has no DAMAGE entry, so walking stands in for it.
  expect(actionFramesFor(format, action)).toEqual(cells);
});

it.each([
  ["BATTLE_WALKING", [4, 5]],
  ["battle walking", [4, 5]],
  ["HAPPY", [0]],
  ["ATTACK", [0, 2, 0]],
  ["SLEEPING", [11, 12]],
])("resolves %s with a profile", (action, cells) => {
  // The empty HAPPY list still counts as found, so it becomes cell 0 and not the format's default.
  expect(actionFramesFor("BAZOK", action, { spriteMeta: { spriteProfile } })).toEqual(cells);
});

it("returns the right-facing cells, or null if there are none", () => {
  expect(mirroredActionFrames("BATTLE_WALKING", { spriteProfile })).toEqual([6, 7]);
  expect(mirroredActionFrames("HAPPY", { spriteProfile })).toBeNull();
  expect(mirroredActionFrames("WALKING")).toBeNull();
});
