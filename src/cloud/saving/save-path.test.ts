import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { createActiveStateController } from "../../core/saving/active-state";
import { createLocalSaveStore } from "../../core/saving/local-save";
import { testEnvironment, testPet, testRoster } from "../../core/testing";
import type { VPet } from "../../core/vpet";
import { CodedError } from "../../shared/errors";
import type { SaveAnswer } from "../client/answers";
import type { OfflinePlay } from "../offline/offline-play";
import type { PlayState } from "../pet-page";
import { pageScheduler } from "../scheduler";
import { fakeServer, memoryStorage, PHONE, testClient, tokenFor } from "../testing";
import { createPetSession } from "./pet-session";
import type { CloudSaveClient } from "./save-client";
import { createSavePath, type EvolutionAuthority } from "./save-path";
import { createUnsentSaveStore } from "./unsent-save";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

interface SetUpOptions {
  isGuest?: boolean;
  pet?: VPet;
  userAgent?: string;
}

/** A page with one creature, whose saves are answered by hand. */
function setUp({ isGuest = false, userAgent = "Browser", ...options }: SetUpOptions = {}) {
  const { pet = testPet("Brindle", { state: isGuest ? { id: null } : {} }) } = options;
  const storage = memoryStorage(isGuest ? {} : { quenor_token: tokenFor(9) });
  const { fetch, sent } = fakeServer();
  const client = testClient({ storage, fetch, userAgent });
  const { logger } = testEnvironment();
  const roster = testRoster();
  const page: PlayState = { pet, isPlayedElsewhere: false, isReconnecting: false };
  const evolution = {
    isCommitted: false,
    judgement: null,
    hasCommittedTransition: () => evolution.isCommitted,
    authorization: null as EvolutionAuthority["authorization"],
    clearAuthorization: vi.fn(),
  };
  const offline = {
    lease: null as OfflinePlay["lease"],
    queueSnapshot: vi.fn(async () => ({ batchId: "b1" })),
  };
  const answers: { resolve(answer: SaveAnswer): void; reject(error: Error): void }[] = [];
  const saver = {
    save: vi.fn<CloudSaveClient["save"]>(
      () => new Promise((resolve, reject) => answers.push({ resolve, reject })),
    ),
  };
  const statuses: string[] = [];
  const events = new EventTarget();
  const session = createPetSession({
    client,
    activeState: createActiveStateController({
      saveManager: createLocalSaveStore({ storage, logger }),
      catalogue: {
        findRoster: () => roster,
        findRosterEntry: ({ ombrixData }, { name }) => ombrixData.find((species) => species.name === name),
      },
      globalTarget: {},
    }),
    play: page,
    page: { persistPetEnergy: () => {} },
  });
  const deps = {
    recoverStaleState: vi.fn(async () => ({ id: 42, state: {} })),
    page: { applyEconomy: vi.fn(), requireSignIn: vi.fn() },
  };
  const savePath = createSavePath({
    client,
    session,
    saver,
    unsent: createUnsentSaveStore({ client, storage }),
    evolution,
    offline,
    events,
    scheduler: pageScheduler,
    setSyncStatus: (state, text) => void statuses.push(`${state}: ${text}`),
    logger,
    ...deps,
  });
  return {
    ...savePath,
    ...deps,
    ...deps.page,
    sent,
    client,
    session,
    storage,
    page,
    evolution,
    offline,
    saver,
    answers,
    statuses,
    events,
  };
}

const settled = () => vi.advanceTimersByTimeAsync(0);

describe("when a save runs", () => {
  it("is after a timed scene, once for all who asked, and in an idle moment", async () => {
    const { saveGame, saver, page } = setUp({
      pet: testPet("Brindle", { state: { screen: "TRAINING_EASY" } }),
    });
    for (let asked = 0; asked < 10; asked++) expect(await saveGame()).toBeNull();
    await vi.advanceTimersByTimeAsync(600);
    expect(saver.save).not.toHaveBeenCalled();
    if (page.pet) page.pet.screen = "GAME";
    await vi.advanceTimersByTimeAsync(500);
    expect(saver.save).toHaveBeenCalledTimes(1);
  });

  it("is at once when it is forced", async () => {
    const { saveGame, saver } = setUp({ pet: testPet("Brindle", { state: { screen: "BATTLE" } }) });
    await saveGame();
    void saveGame(true);
    expect(saver.save).toHaveBeenCalledTimes(1);
    await vi.advanceTimersByTimeAsync(5000);
    expect(saver.save).toHaveBeenCalledTimes(1);
  });

  it("is never while the server already has the evolved creature", async () => {
    const { saveGame, saver, evolution } = setUp();
    await saveGame();
    evolution.isCommitted = true;
    const pending = { evolutionCommitPending: true };
    expect([await saveGame(), await saveGame(true)]).toEqual([pending, pending]);
    await settled();
    expect(saver.save).not.toHaveBeenCalled();
  });
});

describe("a guest's save", () => {
  it("stays on the device, and says so when the browser refuses it", async () => {
    const { saveGame, saver, storage, statuses } = setUp({ isGuest: true });
    await saveGame(true);
    expect(storage.getJson("kebbro_save_single")).toMatchObject({ name: "Brindle" });
    storage.set = storage.setJson = () => false;
    await saveGame(true);
    expect(statuses).toEqual(["local: Local", "error: Not saved"]);
    expect(saver.save).not.toHaveBeenCalled();
  });
});

const IDENTITY = { speciesName: "Brindle", changedAt: "2026-01-02T00:00:00.000Z", verified: true };

describe("the answer to a save", () => {
  it("brings what the server decides and leaves alone what the creature has lived since", async () => {
    const { saveGame, answers, page, applyEconomy, session, statuses } = setUp();
    const pet = page.pet;
    if (!pet) return;
    pet._pendingCareActions = [{ id: "c1", sequence: 1, type: "clean", occurredAt: 0, payload: {} }];
    pet._careActionSequence = 1;
    const saved = saveGame(true);
    Object.assign(pet, { hunger: 1, isShopOpen: true });
    pet.currentAction = "EATING";
    const answer = {
      id: 42,
      stateRevision: 8,
      state: { name: "Brindle", hunger: 4, _serverStateRevision: 8, _serverCompetitiveIdentity: IDENTITY },
      economy: { bits: 3 },
      careReceipt: { acceptedActionIds: ["c1"], duplicateActionIds: [], rejectedActionIds: [] },
    };
    answers[0]?.resolve(answer);
    expect(await saved).toBe(answer);
    expect(pet).toMatchObject({
      hunger: 1,
      currentAction: "EATING",
      _pendingCareActions: [],
      _serverStateRevision: 8,
      _serverCompetitiveIdentity: IDENTITY,
    });
    expect(applyEconomy).toHaveBeenCalledWith(answer);
    expect(session.takeServerPet({ id: 42, state: { _serverStateRevision: 8 } })).toBeNull();
    expect(statuses).toEqual(["saving: Saving", "synced: Synced"]);
  });

  it("settles the queues also when a newer save is on its way, which has the last word", async () => {
    const { saveGame, answers, page, applyEconomy, statuses, isSaving } = setUp();
    const event = { id: "e1", sequence: 1, type: "care.mistake", occurredAt: 0, payload: {} } as const;
    Object.assign(page.pet ?? {}, { _pendingProgressionEvents: [event], _progressionEventSequence: 1 });
    void saveGame(true);
    void saveGame(true);
    const receipt = {
      acceptedEventIds: ["e1"],
      duplicateEventIds: [],
      rejectedEventIds: [],
      counters: { wins: 9 },
    };
    answers[0]?.resolve({ progressionReceipt: receipt, economy: {} });
    await settled();
    expect(page.pet).toMatchObject({ _pendingProgressionEvents: [], wins: 0 });
    expect([applyEconomy.mock.calls.length, isSaving()]).toEqual([0, true]);
    answers[1]?.reject(new TypeError("lost"));
    await settled();
    expect([statuses.at(-1), isSaving()]).toEqual(["error: Offline", false]);
  });

  it.each([
    { now: "another creature", petId: 43, species: "Brindle", revision: undefined },
    { now: "the next form of the same one", petId: 42, species: "Gallowan", revision: 5 },
  ])("does not make $now what the old one was", async ({ petId, species, revision }) => {
    const { saveGame, answers, page, session } = setUp();
    void saveGame(true);
    page.pet = testPet(species);
    session.setCurrentPetId(petId);
    answers[0]?.resolve({
      state: { name: "Brindle", _serverStateRevision: 5, _serverCompetitiveIdentity: IDENTITY },
    });
    await settled();
    expect(page.pet._serverCompetitiveIdentity).toBeUndefined();
    expect(page.pet._serverStateRevision).toBe(revision);
  });
});

describe("a save that fails", () => {
  const refusal = (status: number, code: string | null = null, message = "No") =>
    new CodedError(message, { status, code, details: { activePetId: 7, activePetRevision: 3 } });

  it.each([
    { failure: new TypeError("lost"), shown: "error: Offline" },
    { failure: refusal(409, "STALE_SIMULATION_STATE"), shown: "saving: Resyncing", recovers: true },
    { failure: refusal(401), shown: "error: Login required" },
    { failure: refusal(409, null, "Open on ANOTHER DEVICE"), shown: "error: In another device" },
    { failure: refusal(403, "DEVICE_CONTROL_CONFLICT"), shown: "error: In another device" },
  ])("shows $shown", async ({ failure, shown, recovers = false }) => {
    const { saveGame, answers, statuses, events, recoverStaleState, requireSignIn } = setUp();
    const heard: unknown[] = [];
    events.addEventListener("zelvo:device-control", (event) => {
      if (event instanceof CustomEvent) heard.push(event.detail);
    });
    const saved = saveGame(true);
    answers[0]?.reject(failure);
    expect(await saved).toEqual(recovers ? { id: 42, state: {} } : null);
    expect(statuses.at(-1)).toBe(shown);
    expect(recoverStaleState).toHaveBeenCalledTimes(recovers ? 1 : 0);
    expect(requireSignIn).toHaveBeenCalledTimes(shown.includes("Login") ? 1 : 0);
    const control = { status: "another-device", petId: 42, activePetId: 7, activePetRevision: 3 };
    expect(heard).toEqual(shown.includes("device") ? [{ ...control, activePetChangedAt: null }] : []);
  });

  it.each([
    { failure: new TypeError("lost"), isStopped: true },
    { failure: refusal(409, "STALE_PET_STATE"), isStopped: false },
    { failure: refusal(409, "DEVICE_CONTROL_CONFLICT"), isStopped: false },
    { failure: refusal(404, "PET_NOT_FOUND"), isStopped: false },
  ])("holds up what needs a saved creature: $failure.message $failure.code", async (row) => {
    const { ensureSaved, answers } = setUp();
    const saved = ensureSaved();
    answers[0]?.reject(row.failure);
    if (row.isStopped) await expect(saved).rejects.toBe(row.failure);
    else await saved;
  });

  it("starts no second recovery while one runs", async () => {
    const { saveGame, answers, recoverStaleState } = setUp();
    recoverStaleState.mockReturnValue(new Promise(() => {}));
    void saveGame(true);
    const second = saveGame(true);
    for (const answer of answers) answer.reject(refusal(409, "STALE_PET_STATE"));
    expect(await second).toBeNull();
    expect(recoverStaleState).toHaveBeenCalledTimes(1);
  });

  it("is told until a later one succeeds", async () => {
    const { saveGame, answers, getLastFailure } = setUp();
    const failure = new TypeError("lost");
    void saveGame(true);
    answers[0]?.reject(failure);
    await settled();
    expect(getLastFailure()).toBe(failure);
    void saveGame(true);
    answers[1]?.resolve({});
    await settled();
    expect(getLastFailure()).toBeNull();
  });
});

describe("a change of species", () => {
  const sentChanges = ({ saver }: ReturnType<typeof setUp>) =>
    saver.save.mock.calls.map(([, , , { id: _id, type: _type, ...change }]) => change);

  it("is told with every save until the server has heard of it", async () => {
    const page = setUp();
    const { saveGame, answers } = page;
    void saveGame(true, { rebirth: true });
    answers[0]?.reject(new TypeError("lost"));
    await settled();
    void saveGame(true);
    answers[1]?.resolve({});
    await settled();
    void saveGame(true);
    expect(sentChanges(page)).toEqual([{ rebirth: true }, { rebirth: true }, {}]);
  });

  it("names the attempt that the server has allowed, and forgets a lost one", async () => {
    const page = setUp();
    const { saveGame, answers, evolution } = page;
    evolution.authorization = { id: "a1", petId: 42, targetName: "BRINDLE" };
    void saveGame(true);
    answers[0]?.reject(refusal(409, "STALE_EVOLUTION_ATTEMPT"));
    await settled();
    expect(evolution.clearAuthorization).toHaveBeenCalledWith("a1");
    evolution.authorization = { id: "a2", petId: 42, targetName: "Fenwick" };
    void saveGame(true);
    expect(sentChanges(page)).toEqual([{ evolutionAttemptId: "a1" }, {}]);
  });

  const refusal = (status: number, code: string) => new CodedError("No", { status, code });
});

describe("while the server has lent the creature to this device", () => {
  it("saves wait there, also one whose answer was lost meanwhile", async () => {
    const { saveGame, ensureSaved, answers, offline, saver, statuses } = setUp();
    const onItsWay = saveGame(true);
    offline.lease = { petId: 42 };
    answers[0]?.reject(new TypeError("lost"));
    const queued = { offlineQueued: true, batchId: "b1" };
    expect([await onItsWay, await saveGame(true)]).toEqual([queued, queued]);
    expect(saver.save).toHaveBeenCalledTimes(1);
    expect(statuses.at(-1)).toBe("local: Offline");
    offline.queueSnapshot.mockRejectedValue(new CodedError("full", { code: "OFFLINE_STORAGE_UNAVAILABLE" }));
    expect(await saveGame(true)).toEqual({ offlineQueued: false, error: "OFFLINE_STORAGE_UNAVAILABLE" });
    await expect(ensureSaved()).rejects.toThrow("full");
    expect(statuses.at(-1)).toBe("error: Online required");
  });
});

describe("the last save of a page that is left", () => {
  it.each([
    { userAgent: "Browser", request: ["POST", "/api/device-sessions/controller/release"] },
    { userAgent: PHONE, request: ["PATCH", "/api/pets/42/state"] },
  ])("leaves by itself: $request", async ({ userAgent, request }) => {
    const { saveOnExit, sent, evolution } = setUp({ userAgent });
    await saveOnExit();
    evolution.isCommitted = true;
    await saveOnExit();
    expect(sent.map(({ method, path }) => [method, path])).toEqual([request]);
    expect(sent[0]?.body.state).toMatchObject({ name: "Brindle" });
  });

  it("tells of a new generation that the server has not heard of", async () => {
    const { saveGame, saveOnExit, sent } = setUp();
    void saveGame(true, { rebirth: true });
    await saveOnExit();
    expect(sent[0]).toMatchObject({ path: "/api/pets/42/state", body: { rebirth: true } });
  });

  it("stays on the device of a guest, and of a player to whom the creature was lent", async () => {
    const guest = setUp({ isGuest: true });
    await guest.saveOnExit();
    expect(guest.storage.getJson("kebbro_save_single")).toMatchObject({ name: "Brindle" });
    const lent = setUp();
    lent.offline.lease = { petId: 42 };
    await lent.saveOnExit();
    expect(lent.offline.queueSnapshot).toHaveBeenCalledTimes(1);
    expect([...guest.sent, ...lent.sent]).toEqual([]);
  });
});
