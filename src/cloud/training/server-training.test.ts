/*
 * Drives server trainings through a whole game page with a scripted server, in-memory storage and
 * a clock fixed at TEST_NOON. `setUp` loads pet 7 for user 9 and hands back the pet's own training
 * methods, so the tests enter where the game does. They change `server.issue` or `server.complete`
 * between calls to script failures, then check the journal in storage and the idempotency keys
 * that were sent. Passing one page's storage to a second `setUp` plays the part of a reload.
 */
import { describe, expect, it } from "vitest";
import { TEST_NOON, testRoster } from "../../core/testing";
import { TRAINING_PROTOCOL_VERSION, TRAINING_RULES_VERSION } from "../../core/training/constants";
import type { PetSaveRecord } from "../../data/save-record";
import type { TrainingRequest } from "../../data/training";
import type { KeyValueStore } from "../../shared/storage";
import { gamePage } from "../page-testing";
import { fakeServer, memoryStorage, type SentRequest, tokenFor } from "../testing";

/**
 * The journal is stored per user and pet: 9 comes from `tokenFor(9)` and 7 is the id given to
 * `loadServerPet`.
 */
const JOURNAL = "zelvo_training_v1:9:7";
const POWER: TrainingRequest = { mode: "easy", difficulty: 1, rulesVersion: TRAINING_RULES_VERSION };
const TRANSCRIPT = { events: [{ sequence: 1, offsetMs: 40, type: "tap" as const }] };
/**
 * Repeats the fields of `POWER` and expires a minute after the fixed clock, so the challenge still
 * counts as playable when a test reads it back from the journal.
 */
const ISSUED = {
  ...POWER,
  id: "c1",
  status: "issued",
  seed: 3,
  protocolVersion: TRAINING_PROTOCOL_VERSION,
  expiresAt: new Date(TEST_NOON + 60_000).toISOString(),
};
/**
 * Two different days stand for two generations of the same pet. The day must be a single digit,
 * because the zero before it is fixed.
 */
const identity = (day: number) => ({ speciesName: "Brindle", changedAt: `2026-01-0${day}T00:00:00.000Z` });
const BRINDLE: PetSaveRecord = {
  rosterId: "test-meadow",
  name: "Brindle",
  stage: 3,
  _serverStateRevision: 3,
  _serverCompetitiveIdentity: identity(1),
};
/**
 * Keeps Brindle's identity and moves the revision from 3 to 4, so the record reads as a later
 * state of the same pet.
 */
const WON = {
  pet: { id: 7, state: { ...BRINDLE, trainingCount: 5, _serverStateRevision: 4 } },
  result: { success: true, outcome: "success" },
};

const rejection = (status: number, error = "No") => Response.json({ error }, { status });

/** A signed-in pet, and a server with configurable training responses. */
async function setUp({
  storage = memoryStorage({ quenor_token: tokenFor(9) }) as KeyValueStore,
  isLeased = false,
} = {}) {
  // `reply` looks these up at the time of the request, so a test can assign a new answer after
  // setup.
  const server: { issue: object; complete: object } = { issue: ISSUED, complete: WON };
  const reply = ({ path }: SentRequest) => {
    const found = path.endsWith("/challenges")
      ? server.issue
      : path.endsWith("/complete")
        ? server.complete
        : {};
    // A response body can be read once, and the same answer may be served to several requests.
    return found instanceof Response ? found.clone() : found;
  };
  const { fetch, sent } = fakeServer(reply);
  const offline = isLeased ? { lease: { petId: 7 } } : {};
  const page = gamePage({ rosters: [testRoster()], storage, fetch, offline, now: () => TEST_NOON });
  await page.loadServerPet({ id: 7, state: BRINDLE });
  const { pet } = page.state;
  if (!pet?.requestTrainingAuthorization || !pet.completeTrainingAuthorization)
    throw new Error("No trainings");
  // Lists one key per request in the order sent, so its length also tells how many requests went
  // out.
  const keys = (end: string) =>
    sent.filter(({ path }) => path.endsWith(end)).map(({ headers }) => headers.get("Idempotency-Key"));
  const ask = pet.requestTrainingAuthorization;
  // Submits `ISSUED` without asking for it first, so the journal may be empty when the completion
  // is written.
  const finish = () => pet.completeTrainingAuthorization?.({ challenge: ISSUED, transcript: TRANSCRIPT });
  return { ...page, pet, server, keys, ask, finish, storage };
}

describe("requesting a training", () => {
  it("reuses the key on a retry, but not for a different training", async () => {
    const { ask, server, keys } = await setUp();
    server.issue = new TypeError("lost");
    await expect(ask(POWER)).rejects.toThrow("lost");
    server.issue = ISSUED;
    expect(await ask(POWER)).toMatchObject({ id: "c1", petId: 7, seed: 3 });
    // Answered from the journal without a request, which is why four asks leave three keys: the
    // lost one, its retry and the one for difficulty 2.
    expect(await ask(POWER)).toMatchObject({ id: "c1" });
    await ask({ ...POWER, difficulty: 2 });
    const [first, second, third, ...more] = keys("/challenges");
    expect([second === first, third === first, more]).toEqual([true, false, []]);
  });

  it.each([
    { response: rejection(503), isKept: true },
    { response: rejection(401), isKept: true },
    { response: rejection(400, "Not enough energy"), isKept: false },
  ])("keeps its key only if the error is temporary ($isKept)", async ({ response, isKept }) => {
    const { ask, server, storage, notices } = await setUp();
    server.issue = response;
    await expect(ask(POWER)).rejects.toThrow();
    // After a 503 or 401 the journaled key must survive for the retry. The 400 is final, so its
    // entry goes, and its message also opens the low energy popup.
    expect(storage.get(JOURNAL) !== null).toBe(isKept);
    expect(notices).toEqual(isKept ? [] : ["low energy"]);
  });

  it("fails while offline and is not resumed later", async () => {
    const { ask, keys, connection, training } = await setUp();
    connection.isOnline = false;
    await expect(ask(POWER)).rejects.toMatchObject({ code: "ONLINE_REQUIRED" });
    connection.isOnline = true;
    // The offline check comes before the journal is written, so there is nothing here to recover.
    await training.recoverPendingTraining();
    expect(keys("/challenges")).toEqual([]);
  });

  it("bypasses the server during an offline lease", async () => {
    const { ask, pet, keys } = await setUp({ isLeased: true });
    expect(pet.shouldAuthorizeTraining?.()).toBe(false);
    await expect(ask(POWER)).rejects.toMatchObject({ code: "ONLINE_REQUIRED" });
    expect(keys("/challenges")).toEqual([]);
  });
});

describe("a finished training", () => {
  it("applies the server's result to the pet", async () => {
    const { finish, pet, storage } = await setUp();
    expect(await finish()).toMatchObject({ result: { success: true } });
    expect(pet).toMatchObject({ trainingCount: 5, _serverStateRevision: 4 });
    expect(storage.get(JOURNAL)).toBeNull();
  });

  it.each([new TypeError("lost"), rejection(503), rejection(401), rejection(429)])(
    "is resubmitted at the next start after %s",
    async (response) => {
      const first = await setUp();
      first.server.complete = response;
      await expect(first.finish()).rejects.toThrow();
      // The unsent result still occupies the journal. This refused ask also starts a recovery in
      // the background.
      await expect(first.ask(POWER)).rejects.toThrow("A training result is still syncing");

      const again = await setUp({ storage: first.storage });
      await again.training.recoverPendingTraining();
      // That background recovery may have sent the same completion again from the first page, so
      // its first key alone is compared.
      expect(again.keys("/complete")).toEqual(first.keys("/complete").slice(0, 1));
      expect(again.state.pet).toMatchObject({ trainingCount: 5, screen: "TRAINING_RESULTS" });
    },
  );

  it("from an earlier form is dropped and does not block a new one", async () => {
    const { finish, ask, server, state, storage } = await setUp();
    server.complete = new TypeError("lost");
    await expect(finish()).rejects.toThrow("lost");
    // The completion was journaled under day 1. With the pet now at day 2, the next ask discards
    // it instead of waiting for it.
    if (state.pet) state.pet._serverCompetitiveIdentity = identity(2);
    expect(await ask(POWER)).toMatchObject({ id: "c1" });
    expect(storage.getJson(JOURNAL)).toMatchObject({ kind: "issued" });
  });
});

it("a training interrupted by a reload restarts", async () => {
  const first = await setUp();
  await first.ask(POWER);
  const again = await setUp({ storage: first.storage });
  await again.training.recoverPendingTraining();
  // The challenge comes from the "issued" entry that the first page left, so the training starts
  // again without a second request or a second charge.
  expect(again.state.pet?._trainingChallenge).toMatchObject({ id: "c1" });
  expect(again.keys("/challenges")).toEqual([]);
});
