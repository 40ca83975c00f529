/*
 * Checks the pure parts of battle drawing with literal input and no renderer: which sheet cells a
 * combatant shows, which cut-in frame or picture is chosen, and how a blast tag is recoloured.
 * Expected cells are written as indexes or as rectangles of a strip, so a change to a frame table
 * shows up here directly.
 */
import { describe, expect, it } from "vitest";
import { SpriteAnimation } from "../../core/sprites/sprite-animation";
import { illustratedCutIns } from "../../data/battle-cut-ins";
import { getCutInSheetFrame } from "./cut-in";
import { selectBattleCutIn } from "./cut-in-sources";
import { getOpponentActionFrames, getPlayerBattleClip, opponentFrameIndex } from "./frames";
import { recolourPixels } from "./fusion/blast-tag";

describe("the opponent's frames", () => {
  it.each([
    ["BAZOK", "SICK", "Slouch", [13, 14]],
    ["BAZOK", "STANDING", "Slouch", [0, 1]],
    ["QUAC", "SICK", "Slouch", [9, 10]],
    ["QUACVertical", "SICK", "Fimmo", [4, 5]],
    ["Tortoiseshell", "SICK", "Fimmo", [9, 10]],
    ["Actor2x5", "ATTACK", "Slouch", [4, 5]],
  ] as const)("%s, %s, %s", (format, pose, name, frames) => {
    expect(getOpponentActionFrames({ format }, pose, { name })).toEqual(frames);
  });

  it("prefers the species' own actions", () => {
    const source = { format: "GGG", spriteProfile: { actions: { attack: [3, 4] } } };
    expect(getOpponentActionFrames(source, "ATTACK", {})).toEqual([3, 4]);
  });

  it.each([
    ["BATTLE_WALKING", [0, 1, 0, 1]],
    ["WALKING", [0, 0, 0, 1]],
    ["STANDING", [0, 0, 0, 0]],
    ["SICK", [1, 1, 1, 1]],
  ] as const)("paces %s", (pose, indexes) => {
    // With a hit frame of 3 and two frames, SICK stays at 3 % 2 = 1. Running changes every 200 ms;
    // walking changes every 500 ms, so of these times only 600 reaches its second frame.
    expect([0, 200, 400, 600].map((ms) => opponentFrameIndex(pose, 3, 2, ms))).toEqual(indexes);
  });
});

describe("the player's frame", () => {
  // The strip holds 240 / 16 = 15 cells, numbered 0 to 14. Cell 15 would start at x 240, just past
  // the edge, which the last case relies on.
  const strip = { sheet: { width: 240, height: 16 }, format: "BAZOK" };
  const cell = (index: number, size = 16) => ({ x: index * size, y: 0, w: size, h: size });
  const rightFacing = { ...strip, spriteProfile: { mirroredActions: { attack: [12] } } };

  it.each([
    ["mirrors its animation", strip, { clip: cell(7) }, cell(7), true],
    ["uses a right-facing cell as it is", strip, { clip: cell(7), mirroredClip: cell(9) }, cell(9), false],
    ["replaces a cell of another size", strip, { clip: cell(1, 48) }, cell(6), true],
    ["replaces a cell beyond the sheet", rightFacing, { clip: cell(15) }, cell(12), false],
  ])("%s", (_, source, frame, clip, isMirrored) => {
    const currentAnimation = new SpriteAnimation("attack", [{ ...frame, duration: 1 }]);
    expect(getPlayerBattleClip(source, { currentAction: "ATTACK", currentAnimation })).toEqual({
      clip,
      isMirrored,
    });
  });
});

describe("cut-ins", () => {
  it.each([
    [12, 0.1, 0],
    [12, 0.5, 1],
    [12, 0.73, 10],
    [5, 0.73, 4],
  ])("a sheet of %d frames after %d s shows frame %d", (frameCount, seconds, frame) => {
    const sheet = { frameCount, frameWidth: 64, frameHeight: 56 };
    // The timer counts down from the duration, so the time passed is subtracted from 1. Progress
    // is not linear: of 12 frames, the second is showing at half time and the eleventh at 0.73.
    expect(getCutInSheetFrame(sheet, { duration: 1, timer: 1 - seconds }).x).toBe(frame * 64);
  });

  it("finds a species' art by its name, for any roll", () => {
    const assetPath = illustratedCutIns["metaltorvanevirus"]?.assetPath ?? "missing";
    // The two rolls lie at the ends of the range from 0 up to 1, so a choice that depended on the
    // roll would differ here.
    for (const roll of [0, 0.999]) {
      expect(selectBattleCutIn("Metal Torvane (Virus)", roll)).toMatchObject({ kind: "stavick", assetPath });
    }
    // Plain objects inherit a property called constructor, so a lookup by lowercased name must not
    // mistake it for an entry.
    expect(selectBattleCutIn("Constructor", 0)).toBeNull();
  });
});

it("recolours a blast tag but keeps its greys", () => {
  const recoloured = (hue: number) => {
    const pixels = new Uint8ClampedArray([200, 100, 50, 255, 90, 90, 90, 255]);
    recolourPixels(pixels, hue);
    return [...pixels];
  };
  // The first pixel's luminance is 42.5 + 71.5 + 3.6, or 118 rounded, and becomes the strongest
  // channel for either hue.
  expect(recoloured(0)).toEqual([118, 0, 0, 255, 90, 90, 90, 255]);
  expect(recoloured(0.52)).toEqual([0, 104, 118, 255, 90, 90, 90, 255]);
});
