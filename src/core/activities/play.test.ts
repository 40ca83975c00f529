/*
 * Checks the bubble game from its level table to its rewards. Most tests play through the public
 * functions of `play.ts`, while `playLevel` sets up a chosen level and score directly, so a level
 * can be settled without playing up to it.
 */
import { describe, expect, it } from "vitest";
import { testPet } from "../testing";
import type { VPet } from "../vpet";
import { stepBubbles } from "./bubbles";
import {
  cancelPlayActivity,
  catchPlayTarget,
  drainPlayLevelRewards,
  startPlayActivity,
  updatePlayActivity,
} from "./play";
import { playLevelConfig } from "./play-levels";

describe("a bubble game level", () => {
  it.each([
    [1, 10, 8, 3, 0.85, 12],
    [2, 9.95, 8, 3, 0.843, 12.6],
    [9, 9.59, 10, 4, 0.795, 16.8],
    [10, 30, null, 6, 0.788, 17.4],
    [11, 9.49, 10, 4, 0.782, 18],
    [33, 8.37, 16, 7, 0.631, 31.2],
    [50, 30, null, 10, 0.515, 41.4],
    [57, 7.14, 16, 10, 0.467, 45.6],
    [99, 5, 16, 10, 0.18, 70.8],
  ])("%s lasts %s s with a goal of %s", (level, duration, goal, maxBubbles, spawnInterval, speed) => {
    // Level 10 shows the special case: no goal, 30 s, and 3 + 1 + 2 = 6 bubbles at most.
    expect(playLevelConfig(level)).toMatchObject({ duration, goal, maxBubbles, spawnInterval, speed });
  });
});

describe("the bubble game", () => {
  /** Starts a level with `left` seconds on the timer and pops `pops` bubbles. */
  function playLevel(pet: VPet, level: number, pops: number, left: number) {
    startPlayActivity(pet);
    if (!pet.playState) throw new Error("no play");
    const config = playLevelConfig(level);
    // Starting a game gives level 1, so the level, its settings and the timer are overwritten
    // together. The first bubble stays.
    Object.assign(pet.playState, { level, config, goal: config.goal, timer: left });
    for (let pop = 0; pop < pops; pop += 1) {
      // A one-second step exceeds every spawn interval, so it refills an empty field. It bypasses
      // `updatePlayActivity`, so the timer stays at `left`.
      if (pet.playState.bubbles.length === 0) stepBubbles(pet.playState, 1, () => 0.5);
      catchPlayTarget(pet);
    }
    return pet.playState;
  }

  it.each([
    [9, 10, 6, { phaseResult: "SUCCESS", stars: 3, rewardBits: 0 }],
    [9, 10, 3, { phaseResult: "SUCCESS", stars: 2 }],
    [9, 9, 0, { phaseResult: "MISS", stars: 0 }],
    [10, 27, 0, { phaseResult: "SUCCESS", stars: 2, rewardBits: 10 }],
    [10, 9, 0, { phaseResult: "SUCCESS", stars: 1, rewardBits: 0 }],
  ])("on level %s with %s pops and %s s left", (level, pops, left, result) => {
    const pet = testPet("Pimble", { state: { strength: 1 } });
    const state = playLevel(pet, level, pops, left);
    // A zero step settles a level whose timer is already at 0. Level 9 with 10 pops has met its
    // goal by then and is left alone.
    updatePlayActivity(pet, 0);
    expect(state).toMatchObject(result);
    expect(pet.strength).toBe(level === 10 ? 2 : 1);
  });

  it("advances until a level is missed, and queues each level's reward once", () => {
    const pet = testPet("Pimble");
    for (let turn = 0; turn < 2; turn += 1) {
      playLevel(pet, 20, 12, 0);
      updatePlayActivity(pet, 0);
    }
    // Twelve pops on level 20 are worth 5 Bits. The second turn adds nothing, because a reward for
    // that level is still waiting.
    expect(drainPlayLevelRewards(pet)).toEqual([{ level: 20, pops: 12, bits: 5 }]);
    expect(drainPlayLevelRewards(pet)).toEqual([]);

    // The first tap after a cleared level moves on instead of popping: `hits` restarts while
    // `runHits` keeps the 12.
    catchPlayTarget(pet);
    expect(pet.playState).toMatchObject({ level: 21, hits: 0, runHits: 12, completedLevels: 1 });
    // Longer than any level lasts, so level 21 runs out without its goal.
    updatePlayActivity(pet, 60);
    expect(pet.playState?.phaseResult).toBe("MISS");
    catchPlayTarget(pet);
    expect(pet).toMatchObject({ screen: "GAME", playState: null });
  });

  it("pops the tapped bubble, or the oldest by default", () => {
    const pet = testPet("Pimble");
    startPlayActivity(pet);
    // Just over the first level's 0.85 s interval, so each step adds one bubble to the initial
    // one.
    updatePlayActivity(pet, 0.9);
    updatePlayActivity(pet, 0.9);
    const ids = () => pet.playState?.bubbles.map(({ id }) => id);
    expect(ids()).toEqual([0, 1, 2]);
    // Ids may arrive as text, and an unknown one pops nothing.
    expect(catchPlayTarget(pet, "7")).toBe(false);
    catchPlayTarget(pet, "1");
    expect(ids()).toEqual([0, 2]);
    catchPlayTarget(pet);
    expect(ids()).toEqual([2]);
    cancelPlayActivity(pet);
    expect(catchPlayTarget(pet)).toBe(false);
  });

  it("keeps bubbles between the walls and removes them at the top, however long the step", () => {
    const pet = testPet("Pimble");
    startPlayActivity(pet);
    const { playState: state } = pet;
    if (!state) throw new Error("no play");
    const bubble = { id: 0, size: 16, x: 12, y: 60, vx: -10, vy: -1 };
    state.bubbles = [bubble, { ...bubble, id: 1, y: 7, vy: -3 }];
    stepBubbles(state, 0.5, Math.random);
    // The first bubble would reach x = 12 - 5 = 7, so it is held at the wall at 10 and turned
    // around. The other rises to 5.5, above the limit of 6, and is gone.
    expect(state.bubbles).toMatchObject([{ id: 0, x: 10, vx: 10 }]);
    stepBubbles(state, 10_000, Math.random);
    // The old bubble has left, and spawning stops at the level's maximum of 3.
    expect(state.bubbles).toHaveLength(3);
  });
});
