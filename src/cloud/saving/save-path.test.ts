/*
 * Checks when the save path sends a save, what it does with the answer, and what the player sees
 * if it fails. `setUp` joins a real session, local store and unsent-save store to a mocked saver,
 * whose promises stay open until a test settles them through `responses`. Tests can therefore
 * change the pet, the lease or the evolution while a save is in flight. Exit saves bypass the
 * saver and are read from the fake server's `sent` list instead. Fake timers drive the deferrals,
 * so time passes when a test advances it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { decidedBattle, questingPet } from "../../core/battles/testing";
import { createActiveStateController } from "../../core/saving/active-state";
import { LOCAL_PET_ID } from "../../core/saving/initial-save";
import { createLocalSaveStore } from "../../core/saving/local-save";
import { testEnvironment, testPet, testRoster } from "../../core/testing";
import type { VPet } from "../../core/vpet";
import { CodedError } from "../../shared/errors";
import type { SaveResponse } from "../client/responses";
import type { OfflinePlay } from "../offline/offline-play";
import type { SessionState } from "../pet-page";
import { pageScheduler } from "../scheduler";
import { fakeServer, memoryStorage, PHONE, testClient, tokenFor } from "../testing";
import { createPetSession } from "./pet-session";
import type { CloudSaveClient } from "./save-client";
import { createSavePath, type EvolutionAuthority } from "./save-path";
import { createUnsentSaveStore } from "./unsent-save";

// The save path gets the real `pageScheduler`, so its timers must be faked before a test calls
// `setUp` and starts one.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

interface SetUpOptions {
  isGuest?: boolean;
  pet?: VPet;
  userAgent?: string;
}

/** A page with one pet, whose saves the test resolves manually. */
function setUp({ isGuest = false, userAgent = "Browser", ...options }: SetUpOptions = {}) {
  const {
    pet = testPet("Brindle", { state: isGuest ? { id: LOCAL_PET_ID, cloudPetId: LOCAL_PET_ID } : {} }),
  } = options;
  // A guest has no token in storage and a pet with the local id, so its snapshot has no cloud pet
  // id and the save ends after the local write.
  const storage = memoryStorage(isGuest ? {} : { quenor_token: tokenFor(9) });
  const { fetch, sent } = fakeServer();
  const cloudClient = testClient({ storage, fetch, userAgent });
  const { logger } = testEnvironment();
  const roster = testRoster();
  const page: SessionState = {
    pet,
    isPlayedElsewhere: false,
    isReconnecting: false,
    isSwitchingPet: false,
    evolvedAt: 0,
  };
  // The save path reads these objects anew on each save, so a test can change `isCommitted`,
  // `authorization` or `lease` between two calls without another `setUp`.
  const evolution = {
    isCommitted: false,
    pendingRequest: null,
    // Reads the flag when called, so that a test can commit the evolution after the save path was
    // created.
    hasCommittedTransition: () => evolution.isCommitted,
    authorization: null as EvolutionAuthority["authorization"],
    clearAuthorization: vi.fn(),
  };
  const offline = {
    lease: null as OfflinePlay["lease"],
    queueSnapshot: vi.fn(async () => ({ batchId: "b1" })),
  };
  // Holds the open saves in the order they were sent: `responses[0]` settles the first call of
  // `saver.save`, `responses[1]` the second.
  const responses: { resolve(response: SaveResponse): void; reject(error: Error): void }[] = [];
  const saver = {
    save: vi.fn<CloudSaveClient["save"]>(
      () => new Promise((resolve, reject) => responses.push({ resolve, reject })),
    ),
  };
  const statuses: string[] = [];
  const events = new EventTarget();
  const session = createPetSession({
    cloudClient,
    activeState: createActiveStateController({
      saveManager: createLocalSaveStore({ storage, logger }),
      catalogue: {
        findRoster: () => roster,
        findRosterEntry: ({ ombrixData }, { name }) => ombrixData.find((species) => species.name === name),
      },
      isSignedIn: () => true,
      globalTarget: {},
    }),
    state: page,
    page: { syncPetEnergyToEconomy: () => {} },
  });
  // Recovery succeeds by default, which clears the last failure. A test that needs it to hang
  // replaces the mock's result.
  const deps = {
    recoverStaleCloudState: vi.fn(async () => ({ id: 42, state: {} })),
    page: { applyEconomy: vi.fn(), requireSignIn: vi.fn() },
  };
  const savePath = createSavePath({
    cloudClient,
    session,
    saver,
    unsent: createUnsentSaveStore({ cloudClient, storage }),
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
    cloudClient,
    session,
    storage,
    page,
    evolution,
    offline,
    saver,
    responses,
    statuses,
    events,
  };
}

/**
 * Advancing by 0 ms lets pending promise callbacks run without reaching the 500 ms deferral or the
 * 5000 ms rebirth retry.
 */
const settled = () => vi.advanceTimersByTimeAsync(0);

describe("save scheduling", () => {
  it("waits for a timed scene to end, then saves once when idle", async () => {
    const { saveGame, saver, page } = setUp({
      pet: testPet("Brindle", { state: { screen: "TRAINING_EASY" } }),
    });
    // `deferSave` keeps a timer that is already set, so ten requests lead to one deferred save,
    // and each of them returns null at once.
    for (let asked = 0; asked < 10; asked++) expect(await saveGame()).toBeNull();
    await vi.advanceTimersByTimeAsync(600);
    expect(saver.save).not.toHaveBeenCalled();
    // The timer at 500 ms found the scene still running and set the next one for 1000 ms. The
    // screen changes at 600 ms, so the check at 1000 ms lets the save through, and the clock stops
    // at 1100 ms.
    if (page.pet) page.pet.screen = "GAME";
    await vi.advanceTimersByTimeAsync(500);
    expect(saver.save).toHaveBeenCalledTimes(1);
  });

  // If `mustWait` took either state for a timed scene, the save would be held until the 120-second
  // limit instead of going out within the second that this test allows.
  it.each([
    ["an egg that waits to hatch", () => testPet("Mossegg")],
    [
      "a pet that has died in a battle",
      () => {
        const { pet } = questingPet();
        pet.startScriptedBattle(decidedBattle());
        pet.die();
        return pet;
      },
    ],
  ])("does not hold back the save of %s", async (_, makePet) => {
    const { saveGame, saver } = setUp({ pet: makePet() });
    await saveGame();
    await vi.advanceTimersByTimeAsync(1000);
    expect(saver.save).toHaveBeenCalledTimes(1);
  });

  it("does not wait forever for a scene that hangs", async () => {
    const { saveGame, saver } = setUp({ pet: testPet("Brindle", { state: { screen: "BATTLE" } }) });
    await saveGame();
    // Each deferral adds 500 ms, so the limit of 120,000 ms is reached after 240 of them. At 100
    // seconds the save must still be held; at 130 seconds it must have been sent, though the
    // screen never changed.
    await vi.advanceTimersByTimeAsync(100_000);
    expect(saver.save).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(30_000);
    expect(saver.save).toHaveBeenCalledTimes(1);
  });

  it("runs a forced save immediately", async () => {
    const { saveGame, saver } = setUp({ pet: testPet("Brindle", { state: { screen: "BATTLE" } }) });
    await saveGame();
    void saveGame(true);
    // With no evolution or story report to await, a forced save reaches the saver before
    // `saveGame` returns, so nothing needs to be advanced first.
    expect(saver.save).toHaveBeenCalledTimes(1);
    // The first call had set a deferral timer. The forced save cancels it; otherwise a second save
    // would follow after the first.
    await vi.advanceTimersByTimeAsync(5000);
    expect(saver.save).toHaveBeenCalledTimes(1);
  });

  it("skips saves while the server holds a committed evolution", async () => {
    const { saveGame, saver, evolution } = setUp();
    // This call merely schedules an idle save, before the evolution is committed. `save` checks
    // for the commit again when it runs, so the scheduled one must not reach the server either.
    await saveGame();
    evolution.isCommitted = true;
    const pending = { evolutionCommitPending: true };
    // Forcing a save skips the deferral but not this check, because a local save must not
    // overwrite the evolved pet.
    expect([await saveGame(), await saveGame(true)]).toEqual([pending, pending]);
    await settled();
    expect(saver.save).not.toHaveBeenCalled();
  });
});

describe("a guest's save", () => {
  it("is stored locally, and shows an error if storage fails", async () => {
    const { saveGame, saver, storage, statuses } = setUp({ isGuest: true });
    await saveGame(true);
    expect(storage.getJson("kebbro_save_single")).toMatchObject({ name: "Brindle" });
    // Both writers report failure from here on, so the session no longer counts the active state
    // as stored and the status turns from "Local" to an error.
    storage.set = storage.setJson = () => false;
    await saveGame(true);
    expect(statuses).toEqual(["local: Local", "error: Not saved"]);
    expect(saver.save).not.toHaveBeenCalled();
  });
});

const IDENTITY = { speciesName: "Brindle", changedAt: "2026-01-02T00:00:00.000Z", verified: true };

describe("a save response", () => {
  it("applies server-owned fields and keeps later local changes", async () => {
    const { saveGame, responses, page, applyEconomy, session, statuses } = setUp();
    const pet = page.pet;
    if (!pet) return;
    pet._pendingCareActions = [{ id: "c1", sequence: 1, type: "clean", occurredAt: 0, payload: {} }];
    pet._careActionSequence = 1;
    // The snapshot is taken before `saveGame` returns, so the changes below are newer than the
    // record that was sent. That is why `hunger` must stay 1 although the server answers 4.
    const saved = saveGame(true);
    Object.assign(pet, { hunger: 1, isShopOpen: true });
    pet.currentAction = "EATING";
    const response = {
      id: 42,
      stateRevision: 8,
      state: { name: "Brindle", hunger: 4, _serverStateRevision: 8, _serverCompetitiveIdentity: IDENTITY },
      economy: { bits: 3 },
      careReceipt: { acceptedActionIds: ["c1"], duplicateActionIds: [], rejectedActionIds: [] },
    };
    responses[0]?.resolve(response);
    expect(await saved).toBe(response);
    expect(pet).toMatchObject({
      hunger: 1,
      currentAction: "EATING",
      _pendingCareActions: [],
      _serverStateRevision: 8,
      _serverCompetitiveIdentity: IDENTITY,
    });
    expect(applyEconomy).toHaveBeenCalledWith(response);
    // The response has already brought the pet to revision 8, so a server copy with that same
    // revision is not adopted again.
    expect(session.adoptServerPet({ id: 42, state: { _serverStateRevision: 8 } })).toBeNull();
    expect(statuses).toEqual(["saving: Saving", "synced: Synced"]);
  });

  // The save was sent with 40 points and the server answers 36. A pet still at 40 takes the
  // correction; one that has moved to 52 meanwhile keeps its own value.
  it.each([
    [40, 36],
    [52, 52],
  ])("corrects the Kelsite points unless they have moved since (%d)", async (current, expected) => {
    const pet = testPet("Brindle", { state: { zurgoKelsitePoints: 40 } });
    const { saveGame, responses } = setUp({ pet });
    const saved = saveGame(true);
    pet.zurgoKelsitePoints = current;
    responses[0]?.resolve({ id: 42, state: { name: "Brindle", zurgoKelsitePoints: 36 } });
    await saved;
    expect(pet.zurgoKelsitePoints).toBe(expected);
  });

  it("does not raise the revision of an older copy that was loaded meanwhile", async () => {
    const pet = testPet("Brindle", { state: { _serverStateRevision: 7 } });
    const { saveGame, responses } = setUp({ pet });
    const saving = saveGame(true);
    // Moving `lastPlayed` back a minute makes the pet older than the record that was sent. With
    // revision 8 this old copy would pass for the state that the server has just accepted, so it
    // must stay at 7.
    pet.lastPlayed -= 60_000;
    responses[0]?.resolve({ id: 42, state: {}, stateRevision: 8 });
    await saving;
    expect(pet._serverStateRevision).toBe(7);
  });

  it("settles the queues while a newer save is pending, which decides the rest", async () => {
    const { saveGame, responses, page, applyEconomy, statuses, isSaving } = setUp();
    const event = { id: "e1", sequence: 1, type: "care.mistake", occurredAt: 0, payload: {} } as const;
    Object.assign(page.pet ?? {}, { _pendingProgressionEvents: [event], _progressionEventSequence: 1 });
    // The mocked saver does not queue, so both saves are in flight at once and the first is no
    // longer the newest.
    void saveGame(true);
    void saveGame(true);
    const receipt = {
      acceptedEventIds: ["e1"],
      duplicateEventIds: [],
      rejectedEventIds: [],
      counters: { wins: 9 },
    };
    responses[0]?.resolve({ progressionReceipt: receipt, economy: {} });
    await settled();
    // An older response still removes the events it accepted, or they would be sent again. Its
    // counters are ignored, so `wins` stays 0 rather than becoming 9, and its economy is left to
    // the newer save.
    expect(page.pet).toMatchObject({ _pendingProgressionEvents: [], wins: 0 });
    expect([applyEconomy.mock.calls.length, isSaving()]).toEqual([0, true]);
    responses[1]?.reject(new TypeError("lost"));
    await settled();
    expect([statuses.at(-1), isSaving()]).toEqual(["error: Offline", false]);
  });

  // With another pet on the page nothing is applied, so the revision stays undefined. If the same
  // pet has changed species, revision 5 still holds for it, but the identity belongs to the old
  // form.
  it.each([
    { now: "another pet", petId: 43, species: "Brindle", revision: undefined },
    { now: "the next form of the same one", petId: 42, species: "Gallowan", revision: 5 },
  ])("does not apply the old identity to $now", async ({ petId, species, revision }) => {
    const { saveGame, responses, page, session } = setUp();
    void saveGame(true);
    page.pet = testPet(species);
    session.setCurrentPetId(petId);
    responses[0]?.resolve({
      state: { name: "Brindle", _serverStateRevision: 5, _serverCompetitiveIdentity: IDENTITY },
    });
    await settled();
    expect(page.pet._serverCompetitiveIdentity).toBeUndefined();
    expect(page.pet._serverStateRevision).toBe(revision);
  });
});

describe("a save that fails", () => {
  const rejection = (status: number, code: string | null = null, message = "No") =>
    new CodedError(message, { status, code, details: { activePetId: 7, activePetRevision: 3 } });

  // The fourth row has no code and is recognised as a device conflict by its message, whatever the
  // letter case. The fifth has a plain message and is recognised by its code.
  it.each([
    { failure: new TypeError("lost"), shown: "error: Offline" },
    { failure: rejection(409, "STALE_SIMULATION_STATE"), shown: "saving: Resyncing", recovers: true },
    { failure: rejection(401), shown: "error: Login required" },
    { failure: rejection(409, null, "Open on ANOTHER DEVICE"), shown: "error: In another device" },
    { failure: rejection(403, "DEVICE_CONTROL_CONFLICT"), shown: "error: In another device" },
  ])("shows $shown", async ({ failure, shown, recovers = false }) => {
    const { saveGame, responses, statuses, events, recoverStaleCloudState, requireSignIn } = setUp();
    const heard: unknown[] = [];
    events.addEventListener("zelvo:device-control", (event) => {
      if (event instanceof CustomEvent) heard.push(event.detail);
    });
    const saved = saveGame(true);
    responses[0]?.reject(failure);
    // The recovered pet becomes the outcome of the save; the other failures resolve to null, since
    // `saveGame` reports them through the status instead of rejecting.
    expect(await saved).toEqual(recovers ? { id: 42, state: {} } : null);
    expect(statuses.at(-1)).toBe(shown);
    expect(recoverStaleCloudState).toHaveBeenCalledTimes(recovers ? 1 : 0);
    expect(requireSignIn).toHaveBeenCalledTimes(shown.includes("Login") ? 1 : 0);
    const control = { status: "another-device", petId: 42, activePetId: 7, activePetRevision: 3 };
    expect(heard).toEqual(shown.includes("device") ? [{ ...control, activePetChangedAt: null }] : []);
  });

  // A stale save counts as handled because recovery clears the failure. A device conflict or a
  // deleted pet leaves nothing to save from here, so of these rows just the lost connection
  // rejects.
  it.each([
    { failure: new TypeError("lost"), isStopped: true },
    { failure: rejection(409, "STALE_PET_STATE"), isStopped: false },
    { failure: rejection(409, "DEVICE_CONTROL_CONFLICT"), isStopped: false },
    { failure: rejection(404, "PET_NOT_FOUND"), isStopped: false },
  ])("makes ensureSaved reject only if it could be retried: $failure.message $failure.code", async (row) => {
    const { ensureSaved, responses } = setUp();
    const saved = ensureSaved();
    responses[0]?.reject(row.failure);
    if (row.isStopped) await expect(saved).rejects.toBe(row.failure);
    else await saved;
  });

  it("starts no second recovery while one runs", async () => {
    const { saveGame, responses, recoverStaleCloudState } = setUp();
    // A recovery that never ends keeps `isRecovering` set while the second save fails as stale.
    // That save then takes the ordinary failure path and resolves to null.
    recoverStaleCloudState.mockReturnValue(new Promise(() => {}));
    void saveGame(true);
    const second = saveGame(true);
    for (const response of responses) response.reject(rejection(409, "STALE_PET_STATE"));
    expect(await second).toBeNull();
    expect(recoverStaleCloudState).toHaveBeenCalledTimes(1);
  });

  it("is reported until a later save succeeds", async () => {
    const { saveGame, responses, getLastFailure } = setUp();
    const failure = new TypeError("lost");
    void saveGame(true);
    responses[0]?.reject(failure);
    await settled();
    expect(getLastFailure()).toBe(failure);
    void saveGame(true);
    responses[1]?.resolve({});
    await settled();
    expect(getLastFailure()).toBeNull();
  });
});

describe("a change of species", () => {
  // Strips the device and page fields that accompany each save, leaving the species change, or an
  // empty object if there is none.
  const sentChanges = ({ saver }: ReturnType<typeof setUp>) =>
    saver.save.mock.calls.map(([, , , { id: _id, type: _type, pageId: _pageId, ...change }]) => change);

  it("is sent with every save until one succeeds", async () => {
    const page = setUp();
    const { saveGame, responses } = page;
    void saveGame(true, { rebirth: true });
    responses[0]?.reject(new TypeError("lost"));
    await settled();
    // Asked for without the rebirth option, this save still carries the flag, because the path
    // remembers the egg until a save succeeds. The third save follows that success and carries
    // nothing.
    void saveGame(true);
    responses[1]?.resolve({});
    await settled();
    void saveGame(true);
    expect(sentChanges(page)).toEqual([{ rebirth: true }, { rebirth: true }, {}]);
  });

  it("is sent again soon after a failure, so that the egg can hatch", async () => {
    const page = setUp({ pet: testPet("Mossegg") });
    void page.saveGame(true, { rebirth: true });
    page.responses[0]?.reject(new TypeError("lost"));
    // The retry is due 5000 ms after the failure. It is left unanswered, so exactly two saves are
    // expected after 10 seconds.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(sentChanges(page)).toEqual([{ rebirth: true }, { rebirth: true }]);
  });

  it("includes the authorized attempt id, and drops a stale one", async () => {
    const page = setUp();
    const { saveGame, responses, evolution } = page;
    // The target matches the pet "Brindle" despite its capitals, since both names are compared as
    // trimmed keys.
    evolution.authorization = { id: "a1", petId: 42, targetName: "BRINDLE" };
    void saveGame(true);
    responses[0]?.reject(rejection(409, "STALE_EVOLUTION_ATTEMPT"));
    await settled();
    expect(evolution.clearAuthorization).toHaveBeenCalledWith("a1");
    // The mocked `clearAuthorization` records its call but changes nothing, so the test replaces
    // the authorization itself. "Fenwick" is not the pet's name, so `a2` must not be sent.
    evolution.authorization = { id: "a2", petId: 42, targetName: "Fenwick" };
    void saveGame(true);
    expect(sentChanges(page)).toEqual([{ evolutionAttemptId: "a1" }, {}]);
  });

  // Can be declared below the tests that use it, because they run after the `describe` callback
  // has finished.
  const rejection = (status: number, code: string) => new CodedError("No", { status, code });
});

describe("during an offline lease", () => {
  it("saves are queued locally, including one that was in flight and failed", async () => {
    const { saveGame, ensureSaved, responses, offline, saver, statuses } = setUp();
    const onItsWay = saveGame(true);
    // The lease begins while the first save is in flight. Its failure is retryable, so the record
    // is queued locally instead of being shown as a failed save.
    offline.lease = { petId: 42 };
    responses[0]?.reject(new TypeError("lost"));
    const queued = { offlineQueued: true, batchId: "b1" };
    expect([await onItsWay, await saveGame(true)]).toEqual([queued, queued]);
    expect(saver.save).toHaveBeenCalledTimes(1);
    expect(statuses.at(-1)).toBe("local: Offline");
    offline.queueSnapshot.mockRejectedValue(new CodedError("full", { code: "OFFLINE_STORAGE_UNAVAILABLE" }));
    expect(await saveGame(true)).toEqual({ offlineQueued: false, error: "OFFLINE_STORAGE_UNAVAILABLE" });
    // `saveGame` resolves even if queueing fails, so `ensureSaved` relies on the remembered
    // failure to reject.
    await expect(ensureSaved()).rejects.toThrow("full");
    expect(statuses.at(-1)).toBe("error: Online required");
  });
});

describe("the save on page exit", () => {
  // A browser releases device control, which also saves the record; a phone sends a plain state
  // save.
  it.each([
    { userAgent: "Browser", request: ["POST", "/api/device-sessions/controller/release"] },
    { userAgent: PHONE, request: ["PATCH", "/api/pets/42/state"] },
  ])("is sent directly: $request", async ({ userAgent, request }) => {
    const { saveOnExit, sent, evolution } = setUp({ userAgent });
    await saveOnExit();
    // The second exit save must send nothing once the evolution is committed, so the list below
    // holds a single request.
    evolution.isCommitted = true;
    await saveOnExit();
    expect(sent.map(({ method, path }) => [method, path])).toEqual([request]);
    expect(sent[0]?.body.state).toMatchObject({ name: "Brindle" });
  });

  it("includes an unsaved rebirth", async () => {
    const { saveGame, saveOnExit, sent } = setUp();
    // Left unanswered, so the rebirth still counts as unsaved on exit. A release request cannot
    // carry a species change, so even a browser must use the state route here.
    void saveGame(true, { rebirth: true });
    await saveOnExit();
    expect(sent[0]).toMatchObject({ path: "/api/pets/42/state", body: { rebirth: true } });
  });

  it("stays local for a guest and during an offline lease", async () => {
    const guest = setUp({ isGuest: true });
    await guest.saveOnExit();
    expect(guest.storage.getJson("kebbro_save_single")).toMatchObject({ name: "Brindle" });
    const leased = setUp();
    leased.offline.lease = { petId: 42 };
    await leased.saveOnExit();
    expect(leased.offline.queueSnapshot).toHaveBeenCalledTimes(1);
    // Neither page may have made a request: the guest's exit save ends after the local write, and
    // the leased one goes to the offline queue.
    expect([...guest.sent, ...leased.sent]).toEqual([]);
  });
});
