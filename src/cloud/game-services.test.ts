/*
 * Runs headless game pages against a real test server and checks that a pet's state on the pages,
 * in browser storage and on the server ends up the same. Tests open pages through openPage: pages
 * that share a storage object act as tabs or reloads of one browser, and pages with separate
 * storage act as separate devices. Unplugging a page's cable or dropping its responses creates the
 * failures under test. Clocks are moved by hand, with server.pass for the server and page.step for
 * the page. Each test gets a fresh server, which is closed only after the shared request counter
 * has returned to zero.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";
import { PASSWORD, testServer } from "../../server/testing";
import { feedMeat, feedProtein } from "../core/care/player-care";
import { loadRosterCatalogue } from "../core/catalogue/roster-catalogue";
import { PROGRESSION_COUNTERS } from "../core/queues/progression-counters";
import { buildInitialSave } from "../core/saving/initial-save";
import { testPet } from "../core/testing";
import type { RosterRecord } from "../data/rosters";
import type { PetSaveRecord } from "../data/save-record";
import type { KeyValueStore } from "../shared/storage";
import { gamePage, petOf } from "./page-testing";
import { memoryStorage } from "./testing";

/** Integration tests: headless pages against the real server. */

let rosters: readonly RosterRecord[];
/**
 * Replaced before each test. Defaults such as now = server.now are evaluated at each call, so they
 * pick up the current server.
 */
let server: ReturnType<typeof testServer>;

beforeAll(async () => {
  ({ rosters } = await loadRosterCatalogue({ logger: console }));
});
beforeEach(() => {
  server = testServer();
});
// Unplugging comes first: otherwise a page could start another request while the counter is being
// awaited. The set is never emptied, so cables from earlier tests are unplugged again, which
// changes nothing.
afterEach(async () => {
  for (const cable of cables) cable.isPlugged = false;
  await vi.waitUntil(() => requests === 0);
  server.close();
});

/**
 * In seconds, the unit that server.pass takes. The clocks returned by now() count milliseconds.
 */
const HOUR = 3600;

interface Cable {
  isPlugged: boolean;
  /** Requests with this method reach the server, but their responses are dropped. */
  lostResponses: string | null;
}
const cables = new Set<Cable>();
/**
 * Requests that the server is still handling, summed over all pages of the file.
 */
let requests = 0;

/**
 * Without arguments this is a new device: empty storage, and a clock that agrees with the
 * server's.
 */
function openPage(storage: KeyValueStore = memoryStorage(), now = server.now) {
  const cable: Cable = { isPlugged: true, lostResponses: null };
  cables.add(cable);
  const page = gamePage({
    rosters,
    storage,
    now,
    async fetch(path, init) {
      // Thrown before the request is counted or sent, so the server never learns of it.
      if (!cable.isPlugged) throw new TypeError("No connection");
      requests += 1;
      const response = await server.request(String(path), init);
      requests -= 1;
      // The server has already handled the request here, so a change can be stored without the
      // page knowing. While lostResponses is null nothing matches, since a request without a
      // method gives undefined, not null.
      if (init?.method === cable.lostResponses) throw new TypeError("No response");
      return response;
    },
  });
  return { ...page, cable };
}
type Page = ReturnType<typeof openPage>;

/** Advances both clocks, waiting for pending saves after each second. */
async function live(page: Page, seconds: number): Promise<void> {
  for (let second = 0; second < seconds; second += 1) {
    // The server's clock moves first, so whatever the page sends during its step is not early by
    // server time. Going second by second lets each save finish before more time passes.
    server.pass(1);
    await page.step(1);
    await vi.waitUntil(() => !page.isSaving());
  }
}

async function signIn(page: Page, name: string): Promise<void> {
  await page.cloudClient.login(name, PASSWORD);
  await page.hydrateCloudSave();
  await page.loadGame();
}

/** Simulates a reload, or a second tab in the same browser. */
async function openAgain({ storage }: Page): Promise<Page> {
  // The new page has a plugged cable of its own, whatever state the old page's cable is in. There
  // is no login here: the shared storage is all that the new page takes over from the old one.
  const page = openPage(storage);
  await page.hydrateCloudSave();
  await page.loadGame();
  return page;
}

/** Registers a player and gives them an egg. */
async function newPlayer(name: string, now = server.now): Promise<Page> {
  const page = openPage(memoryStorage(), now);
  await page.cloudClient.register(name, `${name}@example.org`, PASSWORD);
  // A new account has nothing to load, so the egg has to be created before loadGame can return
  // true.
  expect(await page.hydrateCloudSave()).toEqual({ source: "none", pet: null });
  await page.createCloudPetFromState(newEgg(now));
  expect(await page.loadGame()).toBe(true);
  return page;
}

const newEgg = (now = server.now) => buildInitialSave(rosters, "bazok-v1", {}, now());

async function hatchedPlayer(name: string): Promise<Page> {
  const page = await newPlayer(name);
  // Fifteen seconds are enough for an egg to reach stage 1, and the next line fails at once if
  // that changes. Many tests build on the hatched pet's hunger of 2.
  await live(page, 15);
  expect(page.state.pet?.stage).toBe(1);
  return page;
}

/** Plays one training up to its results. */
async function train(page: Page): Promise<void> {
  page.state.pet?.train();
  page.state.pet?.handleButtonB();
  page.state.pet?.handleButtonB();
  // The challenge arrives asynchronously, so no game time may be stepped before it is there.
  await vi.waitUntil(() => page.state.pet?._trainingChallenge);
  // Steps tenths of a second, at most 300 of them, or 30 seconds of game time. If the results
  // never appear the loop just ends, and the caller's assertions have to catch it.
  for (let tenth = 0; page.state.pet?.screen !== "TRAINING_RESULTS" && tenth < 300; tenth += 1) {
    server.pass(0.1);
    await page.step(0.1);
    // Presses the button on every step for as long as this screen is shown.
    if (page.state.pet?.screen === "TRAINING_EASY") page.state.pet.handleButtonB();
    if (page.state.pet?.currentAction === "TRAINING_SYNC") {
      // Completion depends on a real response, which stepping the game clock does not wait for.
      await vi.waitUntil(() => !page.state.pet?._trainingCompletionPending);
    }
  }
}

async function close(page: Page): Promise<void> {
  // The listeners must be in place before the event, which is dispatched only once. With an
  // unplugged cable the wait ends immediately, as nothing was counted.
  page.lifecycle.install();
  page.window.dispatchEvent(new Event("pagehide"));
  await vi.waitUntil(() => requests === 0);
}

it("an egg hatches with server authorization, is fed, and loads on another device", async () => {
  const page = await hatchedPlayer("ada");
  const { pet } = page.state;
  feedMeat(petOf(page));
  await live(page, 10);
  await page.saveGame(true);
  expect(page.syncStatus()).toBe("Synced");

  // The pet has to outlive a server restart. The 60 seconds also exceed the 30 that other tests
  // allow for a device's control to expire.
  server.restart();
  server.pass(60);
  const other = openPage();
  await signIn(other, "ada");
  expect(other.state.pet).toMatchObject({ name: pet?.name, hunger: 3, weight: pet?.weight });
});

it.each([-10, 10])("an egg hatches in time on a device whose clock is %d minutes off", async (minutes) => {
  const page = await newPlayer("ada", () => server.now() + minutes * 60_000);
  // The spy still calls the real method. Fewer than three calls in 15 seconds shows that a wrong
  // clock does not make the page ask again every second.
  const attempt = vi.spyOn(page.cloudClient, "startEvolutionAttempt");
  await live(page, 15);
  expect(page.state.pet?.stage).toBe(1);
  expect(attempt.mock.calls.length).toBeLessThan(3);
});

it("a pet is added to the album even if the page closed while it hatched", async () => {
  const page = await newPlayer("ada");
  // Advances one second at a time to stop as soon as the authorization is held, then reopens from
  // the same storage. The reopened page has to show the hatched pet and its album entry.
  while (!page.evolution.authorization) await live(page, 1);
  const { state, album } = await openAgain(page);
  expect(state.pet?.stage).toBe(1);
  expect(album).toContain(state.pet?.name);
});

it.each(["reconnects", "is closed and opened again"])(
  "a rebirth while offline reaches the server when the page %s",
  async (comeback) => {
    const page = await hatchedPlayer("ada");
    feedMeat(petOf(page));
    // The server stores the meal but the page never hears of it, so the page goes offline with an
    // outdated idea of what the server holds. The rebirth has to get through in spite of that.
    page.cable.lostResponses = "PATCH";
    await page.saveGame(true);
    page.cable.isPlugged = false;
    page.state.pet?.die();
    page.state.pet?.startRebirth();
    await live(page, 4);
    expect(page.state.pet).toMatchObject({ stage: 0, isDead: false });
    expect(page.syncStatus()).toBe("Offline");

    Object.assign(page.cable, { isPlugged: true, lostResponses: null });
    if (comeback === "reconnects") await page.lifecycle.requestReconnect();
    // In the second case the old page is left alone, and the rebirth can only come from what it
    // left in storage.
    const { state, syncStatus, cloudClient } = comeback === "reconnects" ? page : await openAgain(page);
    expect([state.pet?.stage, syncStatus()]).toEqual([0, "Synced"]);
    const stored = await cloudClient.getActivePet();
    expect(stored.state).toMatchObject({ name: page.state.pet?.name, stage: 0, isDead: false });
  },
);

it("care given after the session expired survives the next sign-in", async () => {
  const page = await hatchedPlayer("ada");
  server.pass(91 * 86_400);
  // Otherwise the record would say that the pet was last played 91 days ago, and this test is
  // about the meal, not the absence.
  petOf(page).lastPlayed = server.now();
  feedMeat(petOf(page));
  await page.saveGame(true);
  expect(page.notices).toEqual(["sign in"]);
  await page.cloudClient.login("ada", PASSWORD);
  // The meal raised hunger from 2 to 3 while the save could not be accepted, so a 3 after the new
  // sign-in shows that the unsent save was kept.
  expect((await openAgain(page)).state.pet?.hunger).toBe(3);
});

it("care from two devices adds up", async () => {
  const first = await hatchedPlayer("ada");
  const second = openPage();
  await signIn(second, "ada");
  feedMeat(petOf(second));
  await second.saveGame(true);
  // Signing in on the second device has moved control there, and the first page finds out through
  // its heartbeat.
  await first.heartbeat.sendDeviceHeartbeat(0);
  expect(first.state.isPlayedElsewhere).toBe(true);

  // Once control is given up, the first page's next heartbeat can win it back, and the page must
  // then show the meal given on the second device.
  await second.cloudClient.releaseDeviceController(second.session.getCurrentPetId() ?? 0);
  await first.heartbeat.sendDeviceHeartbeat(10_000);
  await vi.waitUntil(() => !first.state.isPlayedElsewhere);
  expect(first.state.pet).toMatchObject({ hunger: 3 });
});

it.each([
  { responses: "received", lostResponses: null },
  { responses: "lost", lostResponses: "PATCH" },
])("care from two tabs adds up when responses are $responses", async ({ lostResponses }) => {
  const older = await hatchedPlayer("ada");
  // Starting from 0 keeps two meals clear of the limit of 4, so a meal counted twice would show as
  // 3.
  if (older.state.pet) older.state.pet.hunger = 0;
  await older.saveGame(true);
  const weight = older.state.pet?.weight ?? 0;
  const newer = await openAgain(older);
  // In the lost case the server has counted the newer tab's meal, but the tab still holds it as
  // pending and sends it again later. The server must not count it a second time.
  newer.cable.lostResponses = lostResponses;
  feedMeat(petOf(newer));
  await newer.saveGame(true);
  feedMeat(petOf(older));
  await older.saveGame(true);
  newer.cable.lostResponses = null;
  // This save also brings the older tab's meal into the newer tab, which has not seen it so far.
  await newer.saveGame(true);

  // Two meals from hunger 0 give 2, and each adds 1 to the weight. The empty list shows that no
  // tab still has a meal to send.
  const fedTwice = { hunger: 2, weight: weight + 2, _pendingCareActions: [] };
  expect(older.state.pet).toMatchObject(fedTwice);
  expect(newer.state.pet).toMatchObject(fedTwice);
  expect((await newer.cloudClient.getActivePet()).state).toMatchObject(fedTwice);
});

it("a meal given just before one of two tabs closes survives the next start", async () => {
  const older = await hatchedPlayer("ada");
  if (older.state.pet) older.state.pet.hunger = 0;
  await older.saveGame(true);
  const newer = await openAgain(older);
  feedMeat(petOf(newer));
  await newer.saveGame(true);
  feedMeat(petOf(older));
  await close(older);
  // From here on the newer tab cannot reach the server, so it cannot repair what the closing tab
  // left behind.
  newer.cable.isPlugged = false;

  // The first start has to take in the closing tab's meal and the second must not apply it again,
  // so hunger is 2 both times and not 3.
  for (const visit of ["first", "second"]) {
    const { state } = await openAgain(older);
    expect(state.pet, `the ${visit} start`).toMatchObject({ hunger: 2, _pendingCareActions: [] });
  }
});

it("a meal that was not sent before an update renamed the species survives a save by another tab", async () => {
  const page = openPage();
  await page.cloudClient.register("ada", "ada@example.org", PASSWORD);
  await server.give(page.cloudClient, { rosterId: "quac-bvn", name: "Tinderkit", hunger: 0 });
  const older = await openAgain(page);
  // A save by another tab moves the server's copy on, so the older tab closes with an outdated
  // one.
  await (await openAgain(page)).saveGame(true);
  feedMeat(petOf(older));
  await close(older);
  const key = `zelvo_unsent_save:${page.cloudClient.userId}`;
  // Rewrites the unsent save in storage so that it carries a different species name from the
  // server's record. The quotes in the pattern restrict the change to whole JSON strings.
  page.storage.set(key, page.storage.get(key)?.replaceAll('"Tinderkit"', '"Vulprin"') ?? "");
  // The name has to come from the server's record, and the one meal from the unsent save.
  expect((await openAgain(page)).state.pet).toMatchObject({ name: "Tinderkit", hunger: 1 });
});

it("an unsent save for a pet that another device has stored does not block startup", async () => {
  const [page, other] = [await hatchedPlayer("ada"), openPage()];
  await signIn(other, "ada");
  feedMeat(petOf(other));
  await other.saveGame(true);
  // The pet leaves play on the server while the first page still believes it is active, so that
  // page's closing save is for a pet that can no longer take it.
  await other.cloudClient.storePet(other.session.getCurrentPetId() ?? 0);
  feedMeat(petOf(page));
  await close(page);
  // Let the other device's control expire.
  server.pass(30);
  // Startup must report the stored pets, and neither fail on the leftover save nor bring its pet
  // back.
  expect(await openPage(page.storage).hydrateCloudSave()).toEqual({ source: "stored-cloud-pets", pet: null });
});

it("reconnecting after a dropped connection does not take control from another device", async () => {
  const [first, second] = [await hatchedPlayer("ada"), openPage()];
  await signIn(second, "ada");
  await first.lifecycle.requestReconnect();
  await first.heartbeat.sendDeviceHeartbeat(0);
  expect(first.state.isPlayedElsewhere).toBe(true);
  // A result other than null shows that the second device's save was still accepted after the
  // first one had reconnected.
  expect(await second.saveGame(true)).not.toBeNull();

  first.lifecycle.install();
  // Hiding and showing the page stands for a player who leaves and comes back. Unlike a mere
  // reconnect, this does take control, and the second device learns of it at its next heartbeat.
  for (const hidden of [true, false]) {
    first.document.hidden = hidden;
    first.document.dispatchEvent(new Event("visibilitychange"));
  }
  await vi.waitUntil(() => !first.state.isPlayedElsewhere);
  await second.heartbeat.sendDeviceHeartbeat(0);
  expect(second.state.isPlayedElsewhere).toBe(true);
});

it("a stale page rebases its changes onto the server's copy", async () => {
  const page = await hatchedPlayer("ada");
  const other = openPage();
  await signIn(other, "ada");
  // The two devices change different fields, age here and trainingDifficulty on the stale page, so
  // overwriting in either direction would lose one of them.
  if (other.state.pet) other.state.pet.age = 7;
  await other.saveGame(true);
  // Let the other device's control expire.
  server.pass(30);
  if (page.state.pet) page.state.pet.trainingDifficulty = 2;
  feedMeat(petOf(page));
  // The meal is held as one pending action until a save gets through. After the rebase the list
  // must be empty and hunger 3, which shows that the meal was applied once.
  expect(page.state.pet?._pendingCareActions).toHaveLength(1);
  await page.saveGame(true);
  const both = { age: 7, trainingDifficulty: 2, hunger: 3 };
  expect(page.state.pet).toMatchObject({ ...both, _pendingCareActions: [] });
  expect((await page.cloudClient.getActivePet()).state).toMatchObject(both);
});

it("a stored pet keeps its state while another one is active", async () => {
  const page = await hatchedPlayer("ada");
  const first = page.session.getCurrentPetId() ?? 0;
  await server.hatch(page.cloudClient);
  feedMeat(petOf(page));
  // Nothing saves the meal explicitly, so waking the other pet must do it. On a new server ids are
  // consecutive, which makes first + 1 the pet just hatched.
  await page.petStorage.wake(first + 1);
  expect(page.state.pet?.stage).toBe(0);
  await page.petStorage.wake(first);
  expect(page.state.pet).toMatchObject({ id: first, stage: 1, hunger: 3 });
});

it("switching pets does not save the old pet over the new one", async () => {
  const page = await hatchedPlayer("ada");
  const { state } = await page.cloudClient.getActivePet();
  // The twin differs from the original only in its weight of 33, so the weight tells which pet's
  // state was stored.
  const twin = await server.give(page.cloudClient, { ...state, weight: 33 });
  let finishLoading = () => {};
  // Holds the switch open until finishLoading is called, so the test can save while the session
  // already points to the twin but the page still has the old pet.
  page.page.openRoster = () =>
    new Promise<void>((resolve) => {
      finishLoading = resolve;
    });
  const change = page.petStorage.wake(twin.id);
  await vi.waitUntil(() => page.session.getCurrentPetId() === twin.id);
  // A higher revision must not let the old pet win.
  if (page.state.pet) page.state.pet._serverStateRevision = 99;
  // This save falls in the middle of the switch. Sent under the new id, it would replace the
  // twin's record with the old pet.
  await page.saveGame(true);
  finishLoading();
  await change;
  expect(page.state.pet?.weight).toBe(33);
  expect((await page.cloudClient.getActivePet()).state.weight).toBe(33);
});

it("retrying a hatch after a lost response returns the same egg, but a new one much later", async () => {
  const page = await newPlayer("ada");
  page.cable.lostResponses = "POST";
  await expect(page.createCloudPetFromState(newEgg())).rejects.toThrow("No response");
  page.cable.lostResponses = null;
  server.pass(60);
  const { id } = await page.createCloudPetFromState(newEgg());
  page.cable.lostResponses = "POST";
  await expect(page.createCloudPetFromState(newEgg())).rejects.toThrow("No response");
  page.cable.lostResponses = null;
  server.pass(3600);
  // The player's first egg has id 1. The lost request creates 2, and the retry after 60 seconds
  // returns that same egg. The next lost request creates 3, but an hour later the retry counts as
  // a new wish and creates 4.
  expect([id, (await page.createCloudPetFromState(newEgg())).id]).toEqual([2, 4]);
});

it("a training is issued by the server, played locally and scored from its inputs", async () => {
  const page = openPage();
  await page.cloudClient.register("ada", "ada@example.org", PASSWORD);
  const grown = { name: "Tuffip", speciesId: null, entryId: null, asset: "", stage: 2 };
  await server.give(page.cloudClient, { ...grown, strength: 1, weight: 20 });
  await page.hydrateCloudSave();
  await page.loadGame();
  await train(page);
  // Strength was given as 1, so 2 shows that the training counted. The next line checks that the
  // server arrived at the same values.
  expect(page.state.pet).toMatchObject({ screen: "TRAINING_RESULTS", trainingMastery: 4, strength: 2 });
  expect((await page.cloudClient.getActivePet()).state).toMatchObject({ trainingMastery: 4, strength: 2 });
});

it("signing out waits for the last save and leaves nothing for the next player", async () => {
  const page = await hatchedPlayer("ada");
  const otherTab = await openAgain(page);
  page.lifecycle.install();
  page.cable.isPlugged = false;
  // A sign-out that cannot save has to fail and leave both the session and the pet in place, or
  // the last changes would be lost.
  await expect(page.signOut()).rejects.toThrow("No connection");
  expect([page.cloudClient.isAuthenticated(), page.state.pet !== null]).toEqual([true, true]);

  page.cable.isPlugged = true;
  await page.signOut();
  // A late pagehide and a save from the other tab could each write the old player's pet back into
  // the shared storage, where the next player would find it.
  page.window.dispatchEvent(new Event("pagehide"));
  await otherTab.saveGame(true);
  const next = openPage(page.storage);
  await next.cloudClient.register("bob", "bob@example.org", PASSWORD);
  expect(await next.hydrateCloudSave()).toEqual({ source: "none", pet: null });
  expect(await next.cloudClient.listPets()).toMatchObject({ pets: [] });
});

it("a player can sign out while another device controls the pet", async () => {
  const page = await hatchedPlayer("ada");
  // Moves control to a second device. Signing out on the first must then not hang or fail over a
  // last save that it may no longer make.
  await signIn(openPage(), "ada");
  await page.signOut();
  expect(page.cloudClient.isAuthenticated()).toBe(false);
});

it("meals given without a connection survive another device taking control", async () => {
  const page = await hatchedPlayer("ada");
  page.cable.isPlugged = false;
  feedMeat(petOf(page));
  feedMeat(petOf(page));
  await close(page);
  const other = openPage();
  await signIn(other, "ada");
  feedProtein(petOf(other));
  await other.saveGame(true);
  // Hunger 4 is the starting 2 plus both offline meals, while the strength includes the protein
  // fed on the other device. Neither side may replace the other.
  expect((await openAgain(page)).state.pet).toMatchObject({ hunger: 4, strength: 3 });
});

it("an idle second tab does not erase what the first has saved", async () => {
  const first = await hatchedPlayer("ada");
  const idle = await openAgain(first);
  const changes = { sleepMode: "manual", questStoryUnlocks: { "bazok-v1": ["cave"] } };
  Object.assign(first.state.pet ?? {}, changes);
  await first.saveGame(true);
  server.pass(1);
  await idle.saveGame(true);
  // The first save may only reconcile the idle tab with the server. The second goes out from the
  // result, so it would erase the changes if the tab had kept its old copy.
  await idle.saveGame(true);
  expect((await idle.cloudClient.getActivePet()).state).toMatchObject(changes);
});

it("a conflict keeps story unlocks, and the time since the other save is lived again", async () => {
  const page = await hatchedPlayer("ada");
  const tab = await openAgain(page);
  const record = (completed: boolean) => ({ unlocked: true, completed, replayable: false });
  // Both pages write the record "both", completed in one tab and not in the other, so the merge
  // has to choose. Completed must win.
  const story = (key: string, completed: boolean) => ({
    questStoryUnlocks: { "bazok-v1": [key] },
    questStoryRecords: { [key]: record(true), both: record(completed) },
  });
  Object.assign(tab.state.pet ?? {}, story("cave", true));
  await tab.saveGame(true);

  const pet = Object.assign(page.state.pet ?? testPet(), story("lake", false));
  server.pass(601);
  // The page lives 601 seconds that the server's copy, saved by the other tab, does not contain.
  for (const seconds of [1, 600]) pet.update(seconds);
  pet.lastPlayed = server.now();
  const { evolvedTime } = pet;
  await page.saveGame(true);
  await page.lifecycle.liveTimeAway();
  await page.ensureSaved();
  // The unlock list is compared in order, with the server's "cave" before the page's "lake". A
  // precision of -1 accepts a difference below 5 seconds, so losing the 601 seconds or living them
  // twice would fail.
  const kept = {
    questStoryUnlocks: { "bazok-v1": ["cave", "lake"] },
    questStoryRecords: { cave: record(true), lake: record(true), both: record(true) },
    evolvedTime: expect.closeTo(evolvedTime, -1),
  };
  expect(page.state.pet).toMatchObject(kept);
  expect((await page.cloudClient.getActivePet()).state).toMatchObject(kept);
});

it("page and server agree at every step of an honest life", async () => {
  server.close();
  server = testServer({ maxWaitSeconds: 5 });
  server.luck.draw = 0;
  let page = await newPlayer("ada");
  // Looks the pet up afresh each time, because page is reassigned further down and loading can
  // replace the pet object.
  const pet = () => page.state.pet ?? testPet();
  const FIELDS = [
    ...PROGRESSION_COUNTERS,
    "name",
    "stage",
    "isDead",
    "hunger",
    "strength",
    "weight",
  ] as const;
  const valuesOf = (state: PetSaveRecord) => Object.fromEntries(FIELDS.map((field) => [field, state[field]]));

  /** The page's values must survive a save, and be what the server has stored. */
  async function expectAgreement(expected: PetSaveRecord): Promise<void> {
    // The values are taken before the save, so a correction that the server makes during it counts
    // as a disagreement.
    const shown = valuesOf(pet());
    expect(shown).toMatchObject(expected);
    await page.ensureSaved();
    expect(valuesOf(pet())).toEqual(shown);
    expect(valuesOf((await page.cloudClient.getActivePet()).state)).toEqual(shown);
  }
  async function evolve(): Promise<void> {
    const { stage } = pet();
    // Gives up after 60 seconds without an error. The stage in the following expectAgreement call
    // then fails.
    for (let second = 0; second < 60 && pet().stage === stage; second += 1) await live(page, 1);
  }

  await evolve();
  for (let meal = 0; meal < 3; meal += 1) feedMeat(pet());
  // Hunger goes from 2 to its limit of 4 with two meals, and the third counts as overfeeding.
  await expectAgreement({ stage: 1, hunger: 4, overfeedCount: 1 });
  await evolve();
  await expectAgreement({ stage: 2, overfeedCount: 0 });

  await train(page);
  await expectAgreement({ trainingMastery: 4 });
  pet().screen = "GAME";
  pet().evolutionMode = "manual";

  page.cable.isPlugged = false;
  pet().hunger = 0;
  // The pet goes hungry for 601 seconds offline, which costs one care mistake. The meal afterwards
  // brings hunger to 1, and the server has to accept all of it on reconnecting.
  for (const seconds of [1, 600]) {
    server.pass(seconds);
    await page.step(seconds);
  }
  feedMeat(pet());
  await page.saveGame(true);
  page.cable.isPlugged = true;
  await page.lifecycle.requestReconnect();
  await expectAgreement({ careMistakes: 1, conditionHearts: 3, hunger: 1, trainingMastery: 4 });

  const first = page;
  page = await openAgain(first);
  // Each of the two tabs gives one meal, taking hunger from 1 to 3.
  feedMeat(petOf(first));
  await first.saveGame(true);
  feedMeat(pet());
  await page.saveGame(true);
  await expectAgreement({ hunger: 3, careMistakes: 1 });

  await evolve();
  await expectAgreement({ stage: 3, careMistakes: 0, trainingMastery: 0 });
  pet().die();
  await expectAgreement({ isDead: true });
  await page.rebirthPartner();
  await expectAgreement({ stage: 0, isDead: false });
  await evolve();
  await expectAgreement({ stage: 1 });
});

it.each<[string, (page: Page) => unknown]>([
  ["the server can be reached", () => {}],
  ["there is no connection", ({ cable }) => Object.assign(cable, { isPlugged: false })],
  ["the server's response is lost", ({ cable }) => Object.assign(cable, { lostResponses: "GET" })],
])("a night is lived once when %s", async (_, disturb) => {
  const page = await newPlayer("ada");
  server.pass(7 * HOUR);
  server.setEconomy(page.cloudClient, { energy: 2 });
  const sick = { name: "Torvanax", isSick: true, _sickTimer: HOUR, hunger: 0 };
  await page.loadServerPet(await server.give(page.cloudClient, sick), { force: true });
  const { evolvedTime, careMistakes } = petOf(page);
  // The failure begins before the night, so liveTimeAway runs into it. The cable is restored only
  // afterwards.
  disturb(page);
  server.pass(13 * HOUR);
  await page.lifecycle.liveTimeAway();
  Object.assign(page.cable, { isPlugged: true, lostResponses: null });
  await page.lifecycle.requestReconnect();
  await page.ensureSaved();

  const { state } = await page.cloudClient.getActivePet();
  // Exactly 13 hours, or 46,800 seconds, may be added. Living the night once on the page and again
  // after reconnecting would add 93,600.
  expect(state).toMatchObject({ isDead: false, evolvedTime: evolvedTime + 13 * HOUR, energy: 20 });
  // The pet spent the night sick and with hunger 0, so time that was really lived must have added
  // care mistakes.
  expect(state.careMistakes).toBeGreaterThan(careMistakes);
  expect(petOf(page)).toMatchObject({ careMistakes: state.careMistakes, hunger: state.hunger, energy: 20 });
});
