/*
 * Checks how game signals end up in the pet's two server queues and how those queues behave at
 * their limits. One table sends signals through `emitGameEvent` and compares both queues, since a
 * single signal may fill both, one or neither. Further tests cover previewed actions, full queues
 * and loading from storage. The last one pins the random draws that belong to a care action.
 */
import { describe, expect, it } from "vitest";
import type { CareActionType } from "../../data/queues";
import type { GameSignal, SignalPayload } from "../../data/signals";
import { TEST_NOON, testPet } from "../testing";
import {
  careActionRandom,
  hasCareQueueRoom,
  normalizePendingCareActions,
  previewCareAction,
  recordCareAction,
} from "./care-queue";
import { recordProgressionEvent } from "./progression-queue";

/**
 * Ids count from 0 and sequences from 1, so `a-952` has sequence 953.
 */
function careActions(count: number) {
  return Array.from({ length: count }, (_, index) => ({
    id: `a-${index}`,
    sequence: index + 1,
    type: "clean" as CareActionType,
    occurredAt: TEST_NOON,
    payload: {},
  }));
}

describe("the queues for the server", () => {
  // Each row gives a signal, its payload, then the expected care action and progression event,
  // with null where that queue must stay empty. In the first row the pet's own hunger of 2
  // replaces the signal's 99, and `mood` is left out because it is text.
  it.each<[GameSignal, SignalPayload, unknown, unknown]>([
    [
      "care.fed",
      { foodType: "meat", hunger: 99, overfeedDelta: 1, mood: "glad" },
      {
        type: "feed-meat",
        payload: {
          hunger: 2,
          strength: 2,
          weight: 5,
          careScore: 50,
          overfeedCount: 0,
          injuryCount: 0,
          overfeedDelta: 1,
        },
      },
      { type: "care.overfed", payload: { foodType: "meat" } },
    ],
    ["care.fed", { foodType: "Protein", overfeedDelta: 2 }, { type: "feed-protein" }, null],
    [
      "training.completed",
      { success: true, difficulty: 7, mode: "1", result: " Partial " },
      { type: "training-completed", payload: { success: true, difficulty: 2, result: "partial" } },
      { type: "training.completed", payload: { success: true, difficulty: 2, mode: 1 } },
    ],
    [
      "lights.changed",
      { reason: "player_action", lightsOn: false, disturbed: true },
      { type: "set-lights", payload: { lightsOn: false } },
      { type: "sleep.disturbed", payload: { reason: "player_action" } },
    ],
    ["lights.changed", { reason: "natural_wake", lightsOn: true }, null, null],
    ["sleep.ended", { reason: "natural", disturbed: true }, null, { type: "sleep.disturbed" }],
    [
      "play.level",
      { success: true, level: 120 },
      { payload: { success: true, level: 99, special: false } },
      null,
    ],
    ["care.mistake", { reason: " Hunger " }, null, { payload: { reason: "hunger" } }],
    ["care.poop", { poopCount: 1 }, null, null],
  ])("record %s %j", (signal, payload, careAction, progressionEvent) => {
    // The offset of 1500 ms shows that entries are stamped with the server's time and not the
    // local one.
    const pet = testPet("Brindle", { state: { _progressionClockOffsetMs: 1500 } });
    pet.emitGameEvent(signal, payload);
    // A null entry becomes an empty array, which `toMatchObject` matches only against an empty
    // queue.
    const expected = (entry: unknown) =>
      entry ? [{ sequence: 1, occurredAt: TEST_NOON + 1500, ...(entry as object) }] : [];
    expect(pet._pendingCareActions).toMatchObject(expected(careAction));
    expect(pet._pendingProgressionEvents).toMatchObject(expected(progressionEvent));
    // The pet needs saving as soon as either queue has gained an entry.
    expect(pet._needsSave).toBe(Boolean(careAction ?? progressionEvent));
  });

  it("ignore a signal that the server caused", () => {
    const pet = testPet();
    pet.emitGameEvent("training.completed", { success: true }, { recordAuthority: false });
    expect([pet._pendingCareActions, pet._pendingProgressionEvents]).toEqual([[], []]);
  });

  it("keep a previewed action's id and time, and its sequence unless another action took it", () => {
    const pet = testPet("Brindle", { state: { _careActionSequence: 6 } });
    // A preview reserves nothing: it reads 6 + 1 = 7 without advancing the pet's counter. The
    // action recorded next takes 7, so the previewed one moves to 8 but keeps its id and time.
    const careAction = previewCareAction(pet, "care.healed");
    recordCareAction(pet, "sleep.ended", { reason: "player_action" });
    const recorded = recordCareAction(pet, "care.healed", {}, { careAction });
    expect(careAction).toMatchObject({ type: "heal", sequence: 7 });
    expect(recorded).toMatchObject({ id: careAction?.id, occurredAt: careAction?.occurredAt, sequence: 8 });
  });

  it("reject entries when full and require a sync", () => {
    // With 64 slots reserved, the limit is 2048 - 64 = 1984. A queue of that length has no room,
    // while 1983 entries leave space for one more.
    const pet = testPet("Brindle", { state: { _pendingCareActions: careActions(1984) } });
    expect(hasCareQueueRoom(pet, { reserve: 64 })).toBe(false);
    pet._pendingCareActions.pop();
    expect(hasCareQueueRoom(pet, { reserve: 64 })).toBe(true);

    pet._pendingCareActions = careActions(2048);
    pet._pendingProgressionEvents = careActions(2048).map((action) => ({ ...action, type: "care.mistake" }));
    expect(recordCareAction(pet, "care.healed")).toBeNull();
    expect(recordProgressionEvent(pet, "care.mistake")).toBeNull();
    // A refused entry changes nothing that belongs in a save, so only the sync flags are set.
    expect(pet).toMatchObject({ _careSyncRequired: true, _progressionSyncRequired: true, _needsSave: false });
  });

  it("read the newest 2048 stored entries and drop the invalid ones", () => {
    const stored: unknown[] = careActions(3000);
    const broken = [null, { id: " " }, { id: "x", type: "dance", sequence: 1, occurredAt: 1 }, []];
    // Replaces four entries near the end, inside the part that is kept: null, a blank id, an
    // unknown type and an array.
    stored.splice(2900, broken.length, ...broken);
    const queue = normalizePendingCareActions(stored);
    // The cut to 2048 comes before the check, so invalid entries are not made up for by older
    // ones. Of 3000 entries, the first 952 are cut, which makes `a-952` the oldest left.
    expect(queue).toHaveLength(2048 - broken.length);
    expect(queue[0]?.id).toBe("a-952");
    expect(normalizePendingCareActions("none")).toEqual([]);
  });
});

describe("the random draws of a care action", () => {
  it("are fixed by pet, action and sequence", () => {
    // Only the id and sequence go into the seed, together with the pet's id; type and time do not
    // affect the draws.
    const preview = { id: "ab-1", sequence: 7, type: "heal" as const, occurredAt: TEST_NOON };
    const random = careActionRandom(testPet("Brindle", { state: { id: "42" } }), preview);
    // Exact values are compared because the outcome must be reproducible from the queued action. A
    // change to the seed's parts or their order would show up here.
    expect([random(), random(), random()].map((draw) => draw.toFixed(6))).toEqual([
      "0.300360",
      "0.428858",
      "0.239674",
    ]);
  });
});
