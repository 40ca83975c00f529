/*
 * Checks how server receipts change a pet's queues and fields. The care tests put actions in the
 * queue, apply a receipt and see which side wins for each field: the local pet or the server. The
 * progression tests cover the counters, the clock offset and the merged server progression, which
 * depends on the receipt's version.
 */
import { describe, expect, it } from "vitest";
import type { CareAction, CareActionType } from "../../data/queues";
import { TEST_NOON, testPet } from "../testing";
import type { VPet } from "../vpet";
import { applyCareReceipt, applyProgressionReceipt } from "./queue-receipts";

/**
 * Sequence and time are the same for each action, since receipts settle actions by id alone.
 */
function careAction(id: string, type: CareActionType, payload: Record<string, unknown> = {}): CareAction {
  return { id, sequence: 1, type, occurredAt: TEST_NOON, payload };
}

describe("a receipt for care actions", () => {
  // Each row gives the title, the action's type, its recorded payload, the pet's local state, the
  // server's state and the value that should remain.
  it.each<[string, CareActionType, Record<string, unknown>, Partial<VPet>, Record<string, unknown>, unknown]>(
    [
      ["keeps the effect of an accepted meal", "feed-meat", { hunger: 3 }, { hunger: 3 }, { hunger: 2 }, 3],
      [
        "takes the server's value when the local one is lower than recorded",
        "feed-meat",
        { hunger: 3 },
        { hunger: 1 },
        { hunger: 2 },
        2,
      ],
      [
        "keeps a cure that the server has not seen yet",
        "heal",
        { curedSickness: true },
        { isSick: false },
        { isSick: true },
        false,
      ],
      [
        "takes the server's sickness if the heal cured nothing",
        "heal",
        {},
        { isSick: false },
        { isSick: true },
        true,
      ],
      [
        "keeps the floor clean",
        "clean",
        { poopCount: 1 },
        { poopPositions: [] },
        { poopPositions: [{ x: 4 }] },
        [],
      ],
    ],
  )("%s", (_, type, payload, state, server, expected) => {
    const pet = testPet("Brindle", {
      state: { ...state, _pendingCareActions: [careAction("a", type, payload)] },
    });
    applyCareReceipt(pet, { acceptedActionIds: ["a"], state: server });
    // The expectation below uses the first server field as its key, so a row with more fields
    // would leave the rest unchecked.
    expect(Object.values(server)).toHaveLength(1);
    expect(pet).toMatchObject({ [Object.keys(server)[0] ?? ""]: expected, _pendingCareActions: [] });
  });

  // Action 2 is still pending and also feeds meat, so hunger stays at 4 although the server says
  // 1. The rejected clean protects nothing, so the server's `poopCount` of 2 replaces the local 0.
  it("keeps the fields of pending actions, but not those of a rejected one", () => {
    const pet = testPet("Brindle", {
      state: {
        hunger: 4,
        poopCount: 0,
        _careActionSequence: 5,
        _careSyncRequired: true,
        _pendingCareActions: [
          careAction("1", "feed-meat", { hunger: 3 }),
          careAction("2", "feed-meat", { hunger: 4 }),
          careAction("3", "clean", { poopCount: 0 }),
        ],
      },
    });
    // The numeric id 1 must match the stored text "1". `toString` and `playAction` are names of
    // methods, which a receipt must not overwrite.
    applyCareReceipt(pet, {
      acceptedActionIds: [1],
      rejectedActionIds: ["3"],
      state: { hunger: 1, poopCount: 2, toString: "no", playAction: "no" },
      lastSequence: 3,
    });
    // The receipt's last sequence of 3 is behind the pet's 5 and must not pull it back.
    expect(pet).toMatchObject({ hunger: 4, poopCount: 2, _careActionSequence: 5, _careSyncRequired: false });
    expect(pet._pendingCareActions.map(({ id }) => id)).toEqual(["2"]);
    expect(() => pet.playAction("HAPPY")).not.toThrow();
  });

  it("only updates the queue when projection is off", () => {
    const pet = testPet("Brindle", { state: { _pendingCareActions: [careAction("a", "heal")] } });
    // A duplicate id settles its action just as an accepted one does. The sequence still advances
    // to 9, while hunger keeps its starting value of 2.
    applyCareReceipt(
      pet,
      { duplicateActionIds: ["a"], state: { hunger: 0 }, lastSequence: 9 },
      { applyProjection: false },
    );
    expect(pet).toMatchObject({ hunger: 2, _careActionSequence: 9, _pendingCareActions: [] });
  });
});

describe("a receipt for progression events", () => {
  it("updates the counters, the clock offset and, from version 3, the server progression", () => {
    const pet = testPet("Brindle", {
      state: {
        _serverProgression: { lastSequence: 12, counters: { wins: 3 }, competitiveCounters: { battles: 5 } },
      },
    });
    // Mixes a server-side counter name, a number given as text and an unreadable value. The last
    // must be skipped, not stored as 0 or NaN.
    const receipt = {
      serverNow: new Date(TEST_NOON + 2500).toISOString(),
      counters: { effortTrainingCounter: 2, careMistakes: "4", wins: "many" },
      competitiveCounters: { wins: 2 },
      lastSequence: 8,
    };
    applyProgressionReceipt(pet, { ...receipt, version: 2 });
    expect(pet).toMatchObject({
      _effortTrainingCounter: 2,
      careMistakes: 4,
      wins: 0,
      _progressionClockOffsetMs: 2500,
      _progressionEventSequence: 8,
      _serverProgression: { counters: { wins: 3 } },
    });
    applyProgressionReceipt(pet, { ...receipt, version: 3 });
    // The two sets of counters are merged into the old ones: `wins` stays 3 because "many" is
    // unreadable, and `battles` stays 5 because the receipt lacks it. The last sequence keeps the
    // higher of 12 and 8.
    expect(pet._serverProgression).toEqual({
      version: 3,
      counters: { wins: 3, _effortTrainingCounter: 2, careMistakes: 4 },
      competitiveCounters: { battles: 5, wins: 2 },
      lastSequence: 12,
      updatedAt: receipt.serverNow,
    });
  });

  // Neither receipt yields a readable server time, so the earlier offset of 700 has to survive.
  it("ignores an invalid receipt and an invalid server time", () => {
    const pet = testPet("Brindle", { state: { _progressionClockOffsetMs: 700 } });
    applyProgressionReceipt(pet, ["x"]);
    applyProgressionReceipt(pet, { serverNow: "soon" });
    expect(pet._progressionClockOffsetMs).toBe(700);
  });
});
