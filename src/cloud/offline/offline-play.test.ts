/*
 * Plays Offline Play through from a headless phone's page to a test server and back, on the
 * server's clock. Each test begins with leasedPhone, which signs a browser and a phone in to one
 * account and takes the lease on the phone. Trouble comes from switching the connection off or
 * from an interceptor, which handles a single request. Opening a second app on the same device's
 * storage plays a reload. The outcome is read from the server's copy through the browser, and from
 * the phone's lease, batches, notices and sync status.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";
import type { PetSeed } from "../../../server/seeding";
import { PASSWORD, testServer } from "../../../server/testing";
import { feedMeat } from "../../core/care/player-care";
import { loadRosterCatalogue } from "../../core/catalogue/roster-catalogue";
import { questAdventuresOf } from "../../core/quests/adventures";
import type { VPet } from "../../core/vpet";
import type { QuestStoryResolution } from "../../data/quest-fields";
import type { RosterRecord } from "../../data/rosters";
import { CodedError, errorCode } from "../../shared/errors";
import { pause } from "../../shared/pause";
import { memoryArea } from "../../shared/testing";
import { gamePage, petOf } from "../page-testing";
import { memoryStorage, PHONE } from "../testing";
import { createOfflineNarrativeOutbox } from "./narrative-outbox";
import { createOfflineController } from "./offline-controller";
import { createOfflineStore } from "./offline-store";
import { createOfflineStories } from "./offline-stories";

/** Integration tests: headless phones against the real server. */

const HOUR = 3600;

let rosters: readonly RosterRecord[];
let server: ReturnType<typeof testServer>;

// Loaded once for all tests, unlike the server, which is made anew for each so that no pet, lease
// or passed time carries over.
beforeAll(async () => {
  ({ rosters } = await loadRosterCatalogue({ logger: console }));
});
beforeEach(() => {
  server = testServer();
});
afterEach(() => server.close());

/**
 * Decides whether and when the real request runs. Calling send and then throwing means that the
 * server has acted without the phone knowing; not calling it means that the server has seen
 * nothing.
 */
type Interceptor = (send: () => Promise<Response>) => Promise<Response>;

/**
 * The offline area and the page's storage are separate, so a test can keep one and lose or edit
 * the other. The raw entries are exposed for that purpose.
 */
function newDevice(entries = new Map<string, string>()) {
  const area = memoryArea(entries);
  return {
    entries,
    storage: memoryStorage(),
    offlineStore: createOfflineStore({ openArea: () => area, now: server.now }),
  };
}

/**
 * Two apps opened on one device share only what is stored there, as a page does with the one that
 * it replaces.
 */
function openApp(device: ReturnType<typeof newDevice>) {
  /** Each handles the next request whose path ends in its key. */
  const interceptors = new Map<string, Interceptor>();
  // The fetch below refers to the page itself, so no request may go out before gamePage has
  // returned.
  const page = gamePage({
    ...device,
    rosters,
    now: server.now,
    userAgent: PHONE,
    async fetch(path, init) {
      // Checked before the interceptors, so one that was set while offline is still there for the
      // first request after reconnecting.
      if (!page.connection.isOnline) throw new TypeError("No connection");
      const send = async () => server.request(String(path), init);
      const name = String(path).split("/").at(-1) ?? "";
      const intercept = interceptors.get(name);
      // Removed before it runs, so that a retry, or a request made from within the interceptor,
      // reaches the server.
      interceptors.delete(name);
      return intercept ? intercept(send) : send();
    },
  });
  const { cloudClient, notices, leaseClient } = page;
  const logger = { warn() {}, error() {} };
  // Extends the page's own state object instead of copying it, so that the controller and the page
  // see the same pet and flags.
  const state = Object.assign(page.state, { offlineLeaseExpired: false });
  const submit = vi.fn(async (_petId: number, _story: QuestStoryResolution) => {});
  const outbox = createOfflineNarrativeOutbox({ ...device, now: server.now });
  const stories = createOfflineStories({ cloudClient, outbox, state, submit, logger });
  const controller = createOfflineController({
    offline: leaseClient,
    stories,
    services: page,
    state,
    page: {
      verifyOfflinePack: async () => {},
      // push returns the new length, which is at least 1, so the answer is yes and the question
      // leaves a trace in the notices.
      confirmDiscard: async () => notices.push("discard?") > 0,
      showExpiredNotice: () => notices.push("expired"),
      requireSignIn: page.page.requireSignIn,
      reportSetAside: (reason) => notices.push(`set aside: ${errorCode(reason)}`),
      showPet: page.loadGame,
    },
    logger,
  });
  return {
    ...page,
    ...controller,
    device,
    interceptors,
    stories,
    submit,
    async start() {
      await page.hydrateCloudSave();
      await page.loadGame();
    },
    // Eats one meal and saves. The clock moves on first, so that two meals do not share a time,
    // and the pet is put back to IDLE by hand, so that the next meal can follow at once.
    async feed() {
      server.pass(1);
      feedMeat(petOf(page));
      await page.step(0);
      if (page.state.pet) page.state.pet.currentAction = "IDLE";
      await page.saveGame(true);
    },
    // Quarantined batches are listed as well, so an empty list also means that no progress is left
    // set aside.
    batches: () => device.offlineStore.listOutbox(cloudClient),
  };
}

/**
 * The partners are given first, as the pet given last is the one that the phone plays and leases.
 * Hunger 0 and weight 20 are the base of the expected numbers: each meal adds 1 to both, so two
 * meals give 2 and 22.
 */
async function leasedPhone(seed: PetSeed = {}, ...partners: PetSeed[]) {
  const browser = await server.player("mira");
  for (const partner of partners) await server.give(browser, partner);
  const { id } = await server.give(browser, { name: "Tuffip", hunger: 0, weight: 20, ...seed });
  const phone = openApp(newDevice());
  await phone.cloudClient.login("mira", PASSWORD);
  await phone.start();
  await phone.toggleOfflinePlay();
  // Read through the browser, so it shows what has reached the server and not what the phone
  // believes.
  const stored = async () => (await browser.getActivePet({ observe: true })).state;
  return { browser, phone, id, stored };
}

/**
 * The server has carried out the request, so the phone's repeat of it must not count twice.
 */
const loseResponse: Interceptor = async (send) => {
  await send();
  throw new TypeError("No response");
};
/**
 * Answers in the server's place, so nothing changes there. Without a code the body is an empty
 * object, because JSON leaves out undefined.
 */
const refuse =
  (status: number, code?: string): Interceptor =>
  async () =>
    Response.json({ code }, { status });

it("starts from the device without a connection, and hands the pet back afterwards", async () => {
  const { phone, browser, id, stored } = await leasedPhone();
  phone.connection.isOnline = false;
  await phone.feed();
  await phone.feed();
  // Two saves leave one batch, since the newer record includes the older one.
  expect(await phone.batches()).toHaveLength(1);
  await expect(phone.toggleOfflinePlay()).rejects.toThrow("Reconnect before turning off Offline Play");

  // Without a connection, the pet can only come from what the first page stored on the device.
  const reopened = openApp(phone.device);
  reopened.connection.isOnline = false;
  await reopened.start();
  expect(reopened.state.pet?.hunger).toBe(2);
  reopened.connection.isOnline = true;
  await reopened.toggleOfflinePlay();
  expect([reopened.leaseClient.lease, await reopened.batches(), reopened.syncStatus()]).toEqual([
    null,
    [],
    "Synced",
  ]);
  expect(await stored()).toMatchObject({ hunger: 2, weight: 22 });
  // No assertion is needed: it is enough that the server accepts a save from the browser again.
  await browser.savePetState(id, (await browser.getActivePet({ catchUp: true })).state);
});

it("syncs what was played before the game was updated and the pet's species renamed", async () => {
  const { phone, stored } = await leasedPhone({ rosterId: "quac-bvn", name: "Tinderkit" });
  await phone.feed();
  const { entries, storage } = phone.device;
  // Plays the update by renaming the species in the stored text itself.
  const kept = [...entries].map(([key, text]) => [key, text.replaceAll('"Tinderkit"', '"Vulprin"')] as const);
  // Guards the test: if the old name were not in the stored text, nothing would have been renamed,
  // and the rest would prove nothing.
  expect(kept).not.toEqual([...entries]);
  const updated = openApp({ ...newDevice(new Map(kept)), storage });
  await updated.start();
  await updated.reconcile();
  // The server keeps the name that it knows, and still counts the meal.
  expect(await stored()).toMatchObject({ name: "Tinderkit", hunger: 1 });
  expect([await updated.batches(), updated.state.pet?._pendingCareActions]).toEqual([[], []]);
});

it("keeps the meal that a reload interrupts, although the page cannot wait for the database", async () => {
  const { phone } = await leasedPhone();
  await phone.feed();
  phone.lifecycle.install();
  feedMeat(petOf(phone));
  phone.window.dispatchEvent(new Event("pagehide"));
  // Copied directly after the event, with no await between, so it lacks whatever the page writes
  // to the offline area later. Of the two meals expected below, the first was saved by feed and
  // the second only by leaving the page.
  const left = new Map(phone.device.entries);
  const reopened = openApp({ ...newDevice(left), storage: phone.device.storage });
  await reopened.start();
  expect(reopened.state.pet?.hunger).toBe(2);
});

it("offers the sign-in after a logout on another device, and then syncs", async () => {
  const { phone, browser, stored } = await leasedPhone();
  await phone.feed();
  // This ends the browser's own session too, so it has to log in again before it can read the
  // server's copy.
  await browser.revokeAllSessions();
  await phone.reconcile();
  expect([phone.notices, phone.syncStatus()]).toEqual([["sign in"], "Login required"]);
  await phone.cloudClient.login("mira", PASSWORD);
  await browser.login("mira", PASSWORD);
  await phone.reconcile();
  // The lease outlives the sync, so the status goes back to "Offline" and not to "Synced".
  expect([(await stored()).hunger, phone.syncStatus()]).toEqual([1, "Offline"]);
});

it("takes no lease while the pet evolves, and lets no evolution begin before it is held", async () => {
  const { phone } = await leasedPhone();
  await phone.toggleOfflinePlay();
  const pet = petOf(phone);
  // Checks the state at the very moment of the request: the evolution is over, and the pet is
  // stopped so that no new one can begin.
  phone.interceptors.set("offline-lease", async (send) => {
    expect([pet.isEvolving, phone.state.isSwitchingPet]).toEqual([false, true]);
    return send();
  });
  pet.isEvolving = true;
  const checks = vi.spyOn(phone.evolution, "hasCommittedTransition");
  const toggled = phone.toggleOfflinePlay();
  // A second check shows that the controller has seen the evolving pet and is waiting. Should it
  // send the request too early, the interceptor is used up, which ends the wait here instead of
  // letting it time out.
  await vi.waitUntil(() => checks.mock.calls.length > 1 || phone.interceptors.size === 0);
  pet.isEvolving = false;
  await toggled;
  expect([phone.leaseClient.lease !== null, phone.state.isSwitchingPet]).toEqual([true, false]);
});

function startTraining(pet: VPet): void {
  pet.train();
  // One press for each choice that is still open.
  for (const _ of ["power game", "difficulty"]) pet.handleButtonB();
}

function startBattle(pet: VPet): void {
  pet.gilovPendingEventId = pet.rosterSettings.randomEncounters?.[0]?.id ?? null;
  pet.screen = "GILOV_EVENT";
  pet.handleButtonB();
}

it.each<[string, PetSeed, (pet: VPet) => void, boolean]>([
  ["training that is under way", { name: "Torvanax" }, startTraining, false],
  ["battle that is under way", { rosterId: "gilov-xa", name: "Slagget" }, startBattle, false],
  ["training that begins during the sync", { name: "Torvanax" }, startTraining, true],
])("gives the lease back only after a %s", async (_, seed, begin, isDuringSync) => {
  const { phone, stored } = await leasedPhone(seed);
  const pet = petOf(phone);
  // Begun beforehand, the game holds up the first wait in endLease. Begun during the sync, it
  // makes the loop there go round again, with another snapshot and sync.
  if (!isDuringSync) begin(pet);
  else {
    phone.interceptors.set("sync", async (send) => {
      // On a bad connection, the player has time to go on.
      expect(phone.state.isSwitchingPet).toBe(false);
      await phone.feed();
      begin(pet);
      return send();
    });
  }
  const toggled = phone.toggleOfflinePlay();
  // Moves the clock and the game on by a quarter of a second at a time, until the training or
  // battle has been counted and its screen has been left.
  const playOn = async () => {
    server.pass(0.25);
    await phone.step(0.25);
    return pet.trainingCount + pet.battles > 0 && ["GAME", "TRAINING_RESULTS"].includes(pet.screen);
  };
  // Both must run together: the toggle waits for the game to end, and the game advances only
  // through playOn.
  await Promise.all([toggled, vi.waitUntil(playOn, { interval: 1, timeout: 30_000 })]);
  // Read after the toggle, so the server's copy must include the result of the game and not just
  // its beginning.
  const { trainingCount, battles, energy, weight } = pet;
  expect(await stored()).toMatchObject({ trainingCount, battles, energy, weight });
  expect([phone.leaseClient.lease, phone.state.isSwitchingPet]).toEqual([null, false]);
});

it("takes no lease on a copy from before the pet was played on another device", async () => {
  const { browser, phone, id, stored } = await leasedPhone();
  await phone.toggleOfflinePlay();
  const { state } = await browser.getActivePet({ catchUp: true });
  // The phone still has hunger 0. If its copy were taken under a lease, it would replace this 3.
  await browser.savePetState(id, { ...state, hunger: 3 });
  await expect(phone.toggleOfflinePlay()).rejects.toThrow("another device");
  expect([phone.leaseClient.lease, (await stored()).hunger]).toEqual([null, 3]);
});

it("keeps and sends what is played during a sync", async () => {
  const { phone, stored } = await leasedPhone();
  await phone.feed();
  // The request's body is already made, so the second meal is not in it and needs a sync of its
  // own. The response must not undo that meal on the phone either.
  phone.interceptors.set("sync", async (send) => {
    await phone.feed();
    return send();
  });
  await phone.reconcile();
  expect([(await stored()).hunger, phone.state.pet?.hunger]).toEqual([2, 2]);
  expect([await phone.batches(), phone.state.pet?._pendingCareActions]).toEqual([[], []]);
});

// Only after the lost response does the server have the batch. The phone cannot tell the cases
// apart, so it keeps the batch in all four. The 403 carries no code, so it does not invalidate the
// lease.
it.each<[string, Interceptor]>([
  ["a lost response", loseResponse],
  ["a server error", refuse(503)],
  ["a bare 403", refuse(403)],
  ["a time-out", () => Promise.reject(new CodedError("Request timed out", { status: 0 }))],
])("keeps the progress after %s, and counts it once", async (_, interceptor) => {
  const { phone, stored } = await leasedPhone();
  // A meal at hunger 4 is counted in overfeedCount, where counting it twice would show as 2.
  if (phone.state.pet) phone.state.pet.hunger = 4;
  await phone.feed();
  phone.interceptors.set("sync", interceptor);
  await phone.reconcile();
  expect(await phone.batches()).toHaveLength(1);

  const reopened = openApp(phone.device);
  await reopened.start();
  await reopened.saveGame(true);
  await reopened.reconcile();
  expect([(await stored()).overfeedCount, await reopened.batches()]).toEqual([1, []]);
});

it("pauses once the lease has expired, and renews it on reconnecting", async () => {
  const { phone, stored } = await leasedPhone();
  phone.connection.isOnline = false;
  // The lease lasts 72 hours, so it ran out an hour ago.
  server.pass(73 * HOUR);
  await phone.feed();
  // A second save under the expired lease, which must not show the notice again.
  await phone.saveGame(true);
  expect([phone.state.pet?.isPaused, phone.notices]).toEqual([true, ["expired"]]);

  phone.connection.isOnline = true;
  await phone.reconcile();
  // The renewal undoes the pause that the expiry caused, and the meal from the time without a
  // connection still counts.
  expect([phone.state.pet?.isPaused, (await stored()).hunger]).toEqual([false, 1]);
});

it("sets the progress aside and says so if the pet was played elsewhere after the expiry", async () => {
  const { phone, browser, id } = await leasedPhone();
  await phone.feed();
  server.pass(72 * HOUR + 1);
  // The browser can save because the lease ended a second ago. Weight 50 marks its copy, as the
  // phone's own would be 21 after one meal.
  await browser.savePetState(id, { ...(await browser.getActivePet({ catchUp: true })).state, weight: 50 });
  await phone.reconcile();
  expect(phone.notices).toEqual(["set aside: OFFLINE_BASE_REVISION_CHANGED"]);
  expect([phone.leaseClient.lease, phone.state.pet?.weight]).toEqual([null, 50]);

  await phone.toggleOfflinePlay();
  await phone.toggleOfflinePlay();
  // Taking and returning a new lease neither sends nor deletes the batch that was set aside.
  expect(await phone.batches()).toMatchObject([{ quarantined: true, state: { weight: 21 } }]);
});

it("keeps progress from another version until the player discards it", async () => {
  const { phone } = await leasedPhone();
  await phone.feed();
  phone.interceptors.set("sync", refuse(409, "OFFLINE_CONTENT_VERSION_MISMATCH"));
  await phone.reconcile();
  expect(await phone.batches()).toMatchObject([{ quarantined: true }]);
  // The refused batch never reached the server, so the copy that the page reloads is from before
  // the meal.
  expect([await phone.leaseClient.loadSnapshot(), phone.state.pet?.hunger]).toEqual([null, 0]);

  // The first attempt fails with the migration error. The answer to the question is yes, so the
  // old progress is deleted and the lease is requested again.
  await phone.toggleOfflinePlay();
  expect(phone.notices.at(-1)).toBe("discard?");
  expect(await phone.batches()).toMatchObject([{ leaseId: phone.leaseClient.lease?.id }]);
});

it("says once that progress was set aside if the game was updated before a sync", async () => {
  const { phone } = await leasedPhone();
  await phone.feed();
  const { device, cloudClient, leaseClient } = phone;
  // A stored rulesVersion that differs from the game's own makes the lease incompatible, as an
  // update would.
  await device.offlineStore.putLease(cloudClient, { ...leaseClient.lease!, rulesVersion: "older" });
  // The second page stays silent although it was opened before the first one started, so the
  // device must remember that the progress was set aside.
  const [updated, reopened] = [openApp(device), openApp(device)];
  await updated.start();
  await reopened.start();
  expect([updated.notices, reopened.notices]).toEqual([[expect.stringContaining("set aside")], []]);
  expect(await phone.batches()).toMatchObject([{ quarantined: true, state: { hunger: 1 } }]);
});

it.each(["acquiring", "releasing"])("can repeat %s the lease after a lost response", async (step) => {
  const { phone, stored } = await leasedPhone();
  const { id: leaseId = "" } = phone.leaseClient.lease ?? {};
  if (step === "acquiring") await phone.toggleOfflinePlay();
  // The request that releases a lease ends in the lease's id, so that id is the key.
  phone.interceptors.set(step === "acquiring" ? "offline-lease" : leaseId, loseResponse);
  await expect(phone.toggleOfflinePlay()).rejects.toThrow("No response");
  // The meal between the failure and the repeat shows that play goes on while the phone does not
  // know how the request ended.
  await phone.feed();
  await phone.toggleOfflinePlay();
  await phone.reconcile();
  expect([phone.leaseClient.lease !== null, (await stored()).hunger]).toEqual([step === "acquiring", 1]);
});

it("plays on, also after a reload and elsewhere, when the response with the lease is lost", async () => {
  const { phone, browser, id, stored } = await leasedPhone();
  await phone.toggleOfflinePlay();
  // The server has granted a lease that the phone knows nothing of. Until the phone confirms it,
  // it must not bind anyone: not this page, nor a reloaded one, nor the browser.
  phone.interceptors.set("offline-lease", loseResponse);
  await expect(phone.toggleOfflinePlay()).rejects.toThrow("No response");
  await phone.heartbeat.sendDeviceHeartbeat(0);
  await phone.feed();
  expect([phone.state.isPlayedElsewhere, (await stored()).hunger]).toEqual([false, 1]);

  const reopened = openApp(phone.device);
  await reopened.start();
  await reopened.heartbeat.sendDeviceHeartbeat(0);
  await reopened.feed();
  expect([reopened.state.isPlayedElsewhere, (await stored()).hunger]).toEqual([false, 2]);
  const { state } = await browser.getActivePet({ catchUp: true });
  expect((await browser.savePetState(id, { ...state, hunger: 3 })).state?.hunger).toBe(3);
});

it.each<[string, Interceptor]>([
  ["request", () => Promise.reject(new TypeError("No connection"))],
  ["response", loseResponse],
])("keeps a lease that it has received if the %s that begins it is lost", async (_, interceptor) => {
  const { phone, browser, stored } = await leasedPhone();
  await phone.toggleOfflinePlay();
  // A received lease begins with a renewal. In the first case the server never hears of it, in the
  // second only the answer is missing.
  phone.interceptors.set("renew", interceptor);
  await expect(phone.toggleOfflinePlay()).rejects.toThrow("not confirmed yet");
  await phone.feed();
  const reopened = openApp(phone.device);
  await reopened.start();
  await reopened.reconcile();
  expect([reopened.leaseClient.lease !== null, (await stored()).hunger]).toEqual([true, 1]);
  // The refusal proves that the lease has begun on the server too, once the reopened page has
  // synced.
  await expect(browser.spendEnergy(1)).rejects.toThrow("Offline Play on another device");
});

it("takes no lease if the pet is played elsewhere before it arrives", async () => {
  const { phone, browser, id } = await leasedPhone();
  await phone.toggleOfflinePlay();
  // The browser plays after the server has granted the lease but before the phone learns of it, so
  // the lease is over when the phone tries to begin it.
  phone.interceptors.set("offline-lease", async (send) => {
    const response = await send();
    const { state } = await browser.getActivePet({ catchUp: true });
    await browser.savePetState(id, { ...state, hunger: 3 });
    return response;
  });
  await expect(phone.toggleOfflinePlay()).rejects.toThrow("has ended");
  expect([phone.leaseClient.lease, await phone.leaseClient.loadSnapshot()]).toEqual([null, null]);
  // Would be refused if any lease still held the pet.
  await browser.spendEnergy(1);
});

it("plays at once under a new lease after losing the old one from its storage", async () => {
  const { phone, stored } = await leasedPhone();
  // The same signed-in phone with an empty offline area. The server still counts the old lease, so
  // the heartbeat reports the pet as played elsewhere, and the toggle has to get past that.
  const reopened = openApp({ ...newDevice(), storage: phone.device.storage });
  await reopened.start();
  await reopened.heartbeat.sendDeviceHeartbeat(0);
  expect(reopened.state.isPlayedElsewhere).toBe(true);
  await reopened.toggleOfflinePlay();
  expect(reopened.state.isPlayedElsewhere).toBe(false);
  await reopened.feed();
  await reopened.reconcile();
  expect((await stored()).hunger).toBe(1);
});

it("switches to another pet only after the leased one has been synced and its lease released", async () => {
  const { phone } = await leasedPhone({}, { name: "Pyrrel" });
  await phone.feed();
  const partner = (await phone.petStorage.list()).find(({ isActive }) => !isActive);
  await phone.petStorage.wake(partner?.id ?? 0);
  expect([phone.leaseClient.lease, phone.state.pet?.name]).toEqual([null, "Pyrrel"]);
  // The meal is in the server's copy of the pet that was left, so it was synced before the
  // exchange.
  expect((await phone.petStorage.list()).find(({ name }) => name === "Tuffip")?.state?.hunger).toBe(1);
});

it("can be switched off while the leased pet is exchanged for another", async () => {
  const { phone } = await leasedPhone({}, { name: "Pyrrel" });
  const partner = (await phone.petStorage.list()).find(({ isActive }) => !isActive);
  let woken: unknown;
  phone.interceptors.set("sync", async (send) => {
    // Not awaited, because the exchange needs the leased pet synced first, and this sync is still
    // under way. The toggle then finds the lease gone and has nothing left to release.
    woken = phone.petStorage.wake(partner?.id ?? 0);
    return send();
  });
  await phone.toggleOfflinePlay();
  await woken;
  expect([phone.leaseClient.lease, phone.state.pet?.name]).toEqual([null, "Pyrrel"]);
});

it("starts no sync while the lease is released, as that would renew it", async () => {
  const { phone, browser, stored } = await leasedPhone();
  let synced: unknown;
  // The server has released the lease, but the phone does not know it yet. A sync at this point
  // would still name the old lease.
  phone.interceptors.set(phone.leaseClient.lease?.id ?? "", async (send) => {
    const response = await send();
    await phone.feed();
    // Not awaited here, since it may have to wait for the release, whose response is being held
    // back.
    synced = phone.reconcile();
    // The response is late.
    await pause(20);
    return response;
  });
  await phone.toggleOfflinePlay();
  await synced;
  await browser.spendEnergy(1);
  // The meal is not lost: it reaches the server without a lease.
  expect([phone.leaseClient.lease, (await stored()).hunger]).toEqual([null, 1]);
});

it("gives the lease back if it cannot be stored", async () => {
  const { phone } = await leasedPhone();
  await phone.toggleOfflinePlay();
  // The server grants the lease, but the phone cannot keep it, so it must not go on holding the
  // pet.
  vi.spyOn(phone.device.offlineStore, "putLease").mockRejectedValue(new Error("full"));
  await expect(phone.toggleOfflinePlay()).rejects.toThrow("Offline Play requires durable local storage");
  await phone.feed();
  // "Synced" shows that the meal was saved in the ordinary way, which a lease left on the server
  // would prevent.
  expect([phone.leaseClient.lease, phone.syncStatus()]).toEqual([null, "Synced"]);
});

it("revokes nothing when logging out fails for lack of a server", async () => {
  const { phone } = await leasedPhone();
  const beforeSignOut = vi.fn(async () => {});
  phone.interceptors.set("sync", refuse(503));
  await expect(phone.signOut(beforeSignOut)).rejects.toThrow();
  // Signing out has to sync first. As that failed, the callback has not run and the session is
  // intact.
  expect([beforeSignOut.mock.calls, phone.cloudClient.isAuthenticated()]).toEqual([[], true]);
  // The interceptor is used up, so this attempt gets through and calls the callback once, without
  // arguments.
  await phone.signOut(beforeSignOut);
  expect([beforeSignOut.mock.calls, phone.leaseClient.lease]).toEqual([[[]], null]);
});

it("refuses the shop during Offline Play", async () => {
  const { phone } = await leasedPhone();
  const purchase = phone.cloudClient.request("/api/economy/purchase", { method: "POST", body: {} });
  await expect(purchase).rejects.toThrow("Turn off Offline Play first");
});

it("replays stories in order, and no refused or removed one keeps Offline Play on", async () => {
  const { phone, id } = await leasedPhone();
  // "removed" is missing from this list, so its queued story no longer has an encounter to belong
  // to.
  const encounters = ["refused", "kept"].map((name) => ({ id: name, name }));
  const [adventure] = questAdventuresOf(phone.state.pet ?? {});
  Object.assign(phone.state.pet ?? {}, { questAdventures: [{ ...adventure, areas: [{ encounters }] }] });
  // The encounterIndex of 9 fits none of them. The replay must look the encounter up by its id,
  // which gives 1 for "kept".
  const place = {
    rosterId: "",
    adventureId: adventure.id,
    areaId: "area-1",
    areaIndex: 1,
    encounterIndex: 9,
  };
  for (const encounterId of ["removed", "refused", "kept"]) {
    await phone.stories.queueNarrativeEntry(id, { ...place, encounterId, eventId: "", choices: [] });
  }
  // The first answer is a definite refusal, so that story is set aside. The second leaves the
  // outcome open, so that story stays pending and the lease is kept.
  phone.submit
    .mockRejectedValueOnce(new CodedError("No such story", { status: 422, code: "UNKNOWN_ENCOUNTER" }))
    .mockRejectedValueOnce(new TypeError("No response"));
  await expect(phone.toggleOfflinePlay()).rejects.toThrow("No response");
  await phone.toggleOfflinePlay();

  // Three calls in all: the removed story was never sent, the refused one not again, and the kept
  // one twice with the same content.
  const [refused, lost, retried, ...more] = phone.submit.mock.calls.map(([, story]) => story);
  expect([refused?.encounterId, lost?.encounterIndex, more]).toEqual(["refused", 1, []]);
  expect([retried, phone.leaseClient.lease]).toEqual([lost, null]);
});
