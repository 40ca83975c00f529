/*
 * Runs the offline store, the progress layer and the narrative outbox together on a fake
 * IndexedDB, with an in-memory area as the fallback storage. Writes normally reach the database.
 * Tests make one database call throw, or take `indexedDB` away, to push records into the area. The
 * progress and narrative tests build on the same real store, so they also cover how records
 * survive between steps.
 */
import { IDBFactory } from "fake-indexeddb";
import "fake-indexeddb/auto";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { OFFLINE_CONTRACT } from "../../data/offline-contract";
import { memoryArea } from "../../shared/testing";
import { createOfflineNarrativeOutbox, type NarrativeRequest } from "./narrative-outbox";
import { createOfflineProgress } from "./offline-progress";
import { createOfflineStore } from "./offline-store";

const ME = { userId: "5", deviceId: "d1" };
const LEASE = { ...OFFLINE_CONTRACT, id: "first", petId: 7, token: "secret", expiresAt: null };
/**
 * The clock stands still, so records written one after another get equal times and their order
 * cannot come from the time alone.
 */
const now = () => 1_000;

// A new factory gives each test an empty database. It also replaces an `undefined` stubbed by the
// test before, which `restoreAllMocks` does not undo.
beforeEach(() => void vi.stubGlobal("indexedDB", new IDBFactory()));
afterEach(() => void vi.restoreAllMocks());

/**
 * Passing the same `area` again gives a second store over the same records, as after a page
 * reload.
 */
function setUp(area = memoryArea()) {
  return { area, store: createOfflineStore({ openArea: () => area, now }) };
}

/**
 * The spy sits on the prototype, so it hits whichever object store is used next. Later calls reach
 * the real method again.
 */
function failOnce(method: "put" | "delete"): void {
  vi.spyOn(IDBObjectStore.prototype, method).mockImplementationOnce(() => {
    throw new Error("The disk is busy");
  });
}

describe("the offline store", () => {
  it("reads the newer record, whichever storage took it", async () => {
    const { store, area } = setUp();
    await store.putLease(ME, LEASE);
    failOnce("put");
    await store.putLease(ME, { ...LEASE, id: "second" });
    expect(area.key(0)).toBe("zelvo_offline_v1:leases:5:d1");
    // The database still holds "first" while the area holds "second". The padded ids must lead to
    // the same record.
    expect(await setUp(area).store.getLease({ userId: " 5", deviceId: "d1 " })).toMatchObject({
      id: "second",
    });
    // Once the database accepts a write again, the fallback copy has to go, hence the area length
    // of 0.
    await store.putLease(ME, { ...LEASE, id: "third" });
    expect([(await store.getLease(ME))?.id, area.length]).toEqual(["third", 0]);
  });

  it("does not bring back a record that the database failed to delete", async () => {
    const { store } = setUp();
    await store.putLease(ME, LEASE);
    // The lease is still in the database after this failure, yet reading must give null.
    failOnce("delete");
    await store.removeLease(ME);
    expect(await store.getLease(ME)).toBeNull();
  });

  it("notices a fallback that drops writes", async () => {
    vi.stubGlobal("indexedDB", undefined);
    const { store } = setUp({ ...memoryArea(), setItem() {} });
    await expect(store.putLease(ME, LEASE)).rejects.toThrow("Offline persistent storage failed verification");
  });

  it("starts from the newest batch if the page closed before its snapshot was written", async () => {
    const { store } = setUp();
    const progress = createOfflineProgress({ offlineStore: store, identity: () => ME, logger: console });
    await progress.queue(LEASE, { hunger: 1 });
    // Set only after the first `queue`, which would otherwise use up the rejection. Batch 2 is
    // then in the outbox while the snapshot remains at version 1, and `load` must choose the
    // batch.
    vi.spyOn(store, "putSnapshot").mockRejectedValueOnce(new Error("closed"));
    await expect(progress.queue(LEASE, { hunger: 2 })).rejects.toThrow("closed");
    expect(await progress.load(LEASE)).toMatchObject({ queueVersion: 2, state: { hunger: 2 } });
  });
});

describe("the narrative outbox", () => {
  const PET = { ...ME, petId: "7" };
  const IDS = { adventureId: "island", areaId: "area-1", encounterId: "friend" };
  const CHOICE = { choiceId: "help", optionId: "yes" };
  const request = (fields: object = {}): NarrativeRequest => ({
    idempotencyKey: "story:01",
    ids: IDS,
    ...fields,
  });

  it("keeps one entry per key, also once it is acknowledged or the batches are cleared", async () => {
    const { store } = setUp();
    const outbox = createOfflineNarrativeOutbox({ offlineStore: store, now });
    const second = request({ idempotencyKey: "story:00" });
    const added = await Promise.all(
      [request(), second, request()].map((entry) => outbox.enqueue(PET, entry)),
    );
    expect(added).toEqual([true, true, false]);
    await store.clearOutbox(ME);
    // "story:01" comes first because it was added first; sorting by key would put "story:00"
    // ahead.
    expect((await outbox.listPending(PET)).map(({ entryId }) => entryId)).toEqual(["story:01", "story:00"]);
    await outbox.acknowledge(PET, "story:01");
    await expect(outbox.enqueue(PET, request({ choices: [CHOICE] }))).rejects.toMatchObject({
      code: "NARRATIVE_IDEMPOTENCY_CONFLICT",
    });
  });

  it("holds at most 256 pending entries", async () => {
    vi.stubGlobal("indexedDB", undefined);
    const outbox = createOfflineNarrativeOutbox({ offlineStore: setUp().store, now });
    const enqueue = (number: number) => outbox.enqueue(PET, request({ idempotencyKey: `story:no${number}` }));
    // Numbers 0 to 255 fill the outbox, so 256 is refused until acknowledging one entry frees a
    // place.
    for (let number = 0; number < 256; number += 1) await enqueue(number);
    await expect(enqueue(256)).rejects.toMatchObject({ code: "NARRATIVE_OUTBOX_FULL" });
    await outbox.acknowledge(PET, "story:no0");
    expect(await enqueue(256)).toBe(true);
  });

  // Each row replaces one field of a valid request. The 65 choices are also duplicates, so the
  // expected message requires the count to be checked first.
  it.each([
    [{ idempotencyKey: "story:1" }, "Narrative Idempotency-Key is invalid"],
    [{ ids: { ...IDS, areaId: "" } }, "Narrative request requires areaId"],
    [{ ids: { ...IDS, eventId: "a b" } }, "Invalid canonical eventId"],
    [{ ids: { ...IDS, reward: "all" } }, "Forbidden narrative ids field: reward"],
    [{ choices: [CHOICE, CHOICE] }, "Duplicate narrative choice: help"],
    [{ choices: Array(65).fill(CHOICE) }, "Narrative choices must be an array with at most 64 entries"],
  ])("refuses invalid request %#", async (fields, message) => {
    const outbox = createOfflineNarrativeOutbox({ offlineStore: setUp().store, now });
    await expect(outbox.enqueue(PET, request(fields))).rejects.toThrow(message);
  });
});
