import { describe, expect, it } from "vitest";
import { TEST_NOON, testRoster } from "../../core/testing";
import { TRAINING_PROTOCOL_VERSION, TRAINING_RULES_VERSION } from "../../core/training/constants";
import type { PetSaveRecord } from "../../data/save-record";
import type { TrainingRequest } from "../../data/training";
import type { KeyValueStore } from "../../shared/storage";
import { noOfflinePlay } from "../offline/offline-play";
import { gamePage } from "../page-testing";
import { fakeServer, memoryStorage, type SentRequest, tokenFor } from "../testing";

const JOURNAL = "zelvo_training_v1:9:7";
const POWER: TrainingRequest = { mode: "easy", difficulty: 1, rulesVersion: TRAINING_RULES_VERSION };
const TRANSCRIPT = { events: [{ sequence: 1, offsetMs: 40, type: "tap" as const }] };
const ISSUED = {
  ...POWER,
  id: "c1",
  status: "issued",
  seed: 3,
  protocolVersion: TRAINING_PROTOCOL_VERSION,
  expiresAt: new Date(TEST_NOON + 60_000).toISOString(),
};
const identity = (day: number) => ({ speciesName: "Brindle", changedAt: `2026-01-0${day}T00:00:00.000Z` });
const BRINDLE: PetSaveRecord = {
  rosterId: "test-meadow",
  name: "Brindle",
  stage: 3,
  _serverStateRevision: 3,
  _serverCompetitiveIdentity: identity(1),
};
const WON = {
  pet: { id: 7, state: { ...BRINDLE, trainingCount: 5, _serverStateRevision: 4 } },
  result: { success: true, outcome: "success" },
};

const refusal = (status: number, error = "No") => Response.json({ error }, { status });

/** A signed-in player's creature, and a server whose answers to trainings can be set. */
async function setUp({
  storage = memoryStorage({ quenor_token: tokenFor(9) }) as KeyValueStore,
  isLent = false,
} = {}) {
  const server: { issue: object; complete: object } = { issue: ISSUED, complete: WON };
  const answer = ({ path }: SentRequest) => {
    const found = path.endsWith("/challenges")
      ? server.issue
      : path.endsWith("/complete")
        ? server.complete
        : {};
    return found instanceof Response ? found.clone() : found;
  };
  const { fetch, sent } = fakeServer(answer);
  const offline = isLent ? { ...noOfflinePlay, lease: { petId: 7 } } : noOfflinePlay;
  const page = gamePage({ rosters: [testRoster()], storage, fetch, offline, now: () => TEST_NOON });
  await page.playPet({ id: 7, state: BRINDLE });
  const { pet } = page.play;
  if (!pet?.requestTrainingAuthorization || !pet.completeTrainingAuthorization)
    throw new Error("No trainings");
  const keys = (end: string) =>
    sent.filter(({ path }) => path.endsWith(end)).map(({ headers }) => headers.get("Idempotency-Key"));
  const ask = pet.requestTrainingAuthorization;
  const finish = () => pet.completeTrainingAuthorization?.({ challenge: ISSUED, transcript: TRANSCRIPT });
  return { ...page, pet, server, keys, ask, finish, storage };
}

describe("asking for a training", () => {
  it("again after a lost answer is the same request; another training is another one", async () => {
    const { ask, server, keys } = await setUp();
    server.issue = new TypeError("lost");
    await expect(ask(POWER)).rejects.toThrow("lost");
    server.issue = ISSUED;
    expect(await ask(POWER)).toMatchObject({ id: "c1", petId: 7, seed: 3 });
    expect(await ask(POWER)).toMatchObject({ id: "c1" });
    await ask({ ...POWER, difficulty: 2 });
    const [first, second, third, ...more] = keys("/challenges");
    expect([second === first, third === first, more]).toEqual([true, false, []]);
  });

  it.each([
    { answer: refusal(503), isKept: true },
    { answer: refusal(401), isKept: true },
    { answer: refusal(400, "Not enough energy"), isKept: false },
  ])("keeps its key only when the refusal may pass ($isKept)", async ({ answer, isKept }) => {
    const { ask, server, storage, told } = await setUp();
    server.issue = answer;
    await expect(ask(POWER)).rejects.toThrow();
    expect(storage.get(JOURNAL) !== null).toBe(isKept);
    expect(told).toEqual(isKept ? [] : ["low energy"]);
  });

  it("without a connection is refused for good: nothing begins by itself later", async () => {
    const { ask, keys, connection, training } = await setUp();
    connection.isOnline = false;
    await expect(ask(POWER)).rejects.toMatchObject({ code: "ONLINE_REQUIRED" });
    connection.isOnline = true;
    await training.recover();
    expect(keys("/challenges")).toEqual([]);
  });

  it("needs the server, which has no part in it while the creature is lent to this device", async () => {
    const { ask, pet, keys } = await setUp({ isLent: true });
    expect(pet.shouldAuthorizeTraining?.()).toBe(false);
    await expect(ask(POWER)).rejects.toMatchObject({ code: "ONLINE_REQUIRED" });
    expect(keys("/challenges")).toEqual([]);
  });
});

describe("a finished training", () => {
  it("brings the creature what the server says it was worth", async () => {
    const { finish, pet, storage } = await setUp();
    expect(await finish()).toMatchObject({ result: { success: true } });
    expect(pet).toMatchObject({ trainingCount: 5, _serverStateRevision: 4 });
    expect(storage.get(JOURNAL)).toBeNull();
  });

  it.each([new TypeError("lost"), refusal(503), refusal(401), refusal(429)])(
    "is judged after the next start when %s came instead of an answer",
    async (answer) => {
      const first = await setUp();
      first.server.complete = answer;
      await expect(first.finish()).rejects.toThrow();
      await expect(first.ask(POWER)).rejects.toThrow("A training result is still syncing");

      const again = await setUp({ storage: first.storage });
      await again.training.recover();
      expect(again.keys("/complete")).toEqual(first.keys("/complete").slice(0, 1));
      expect(again.play.pet).toMatchObject({ trainingCount: 5, screen: "TRAINING_RESULTS" });
    },
  );

  it("of an earlier form is forgotten, and holds up no other", async () => {
    const { finish, ask, server, play, storage } = await setUp();
    server.complete = new TypeError("lost");
    await expect(finish()).rejects.toThrow("lost");
    if (play.pet) play.pet._serverCompetitiveIdentity = identity(2);
    expect(await ask(POWER)).toMatchObject({ id: "c1" });
    expect(storage.getJson(JOURNAL)).toMatchObject({ kind: "issued" });
  });
});

it("a training that a reload interrupted begins anew", async () => {
  const first = await setUp();
  await first.ask(POWER);
  const again = await setUp({ storage: first.storage });
  await again.training.recover();
  expect(again.play.pet?._trainingChallenge).toMatchObject({ id: "c1" });
  expect(again.keys("/challenges")).toEqual([]);
});
