import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";
import { PASSWORD, testServer } from "../../server/testing";
import { loadRosterCatalogue } from "../core/catalogue/roster-catalogue";
import { buildInitialSave } from "../core/saving/initial-save";
import type { RosterRecord } from "../data/rosters";
import type { KeyValueStore } from "../shared/storage";
import { gamePage } from "./page-testing";
import { memoryStorage } from "./testing";

/** The game as players meet it: pages on their devices, and the server between them. */

let rosters: readonly RosterRecord[];
let server: ReturnType<typeof testServer>;

beforeAll(async () => {
  ({ rosters } = await loadRosterCatalogue({ logger: console }));
});
beforeEach(() => {
  server = testServer();
});
afterEach(async () => {
  for (const cable of cables) cable.isPlugged = false;
  await vi.waitUntil(() => requests === 0);
  server.close();
});

interface Cable {
  isPlugged: boolean;
  /** Requests with this method arrive, but their answers get lost. */
  lostAnswers: string | null;
}
const cables = new Set<Cable>();
let requests = 0;

function openPage(storage: KeyValueStore = memoryStorage(), now = server.now) {
  const cable: Cable = { isPlugged: true, lostAnswers: null };
  cables.add(cable);
  const page = gamePage({
    rosters,
    storage,
    now,
    async fetch(path, init) {
      if (!cable.isPlugged) throw new TypeError("No connection");
      requests += 1;
      const answer = await server.request(String(path), init);
      requests -= 1;
      if (init?.method === cable.lostAnswers) throw new TypeError("No answer");
      return answer;
    },
  });
  return { ...page, cable };
}
type Page = ReturnType<typeof openPage>;

/** Lets time pass for players and server alike, with a moment for what is on its way between them. */
async function live(page: Page, seconds: number): Promise<void> {
  for (let second = 0; second < seconds; second += 1) {
    server.pass(1);
    await page.step(1);
    await vi.waitUntil(() => !page.isSaving());
  }
}

async function signIn(page: Page, name: string): Promise<void> {
  await page.client.login(name, PASSWORD);
  await page.hydrate();
  await page.loadGame();
}

/** The page as it comes back after a reload, or another tab of the same browser. */
async function openAgain({ storage }: Page): Promise<Page> {
  const page = openPage(storage);
  await page.hydrate();
  await page.loadGame();
  return page;
}

/** The page of a new player who has just laid an egg. */
async function newPlayer(name: string, now = server.now): Promise<Page> {
  const page = openPage(memoryStorage(), now);
  await page.client.register(name, `${name}@example.org`, PASSWORD);
  expect(await page.hydrate()).toEqual({ source: "none", pet: null });
  await page.createCloudPet(newEgg());
  expect(await page.loadGame()).toBe(true);
  return page;
}

const newEgg = () => buildInitialSave(rosters, "bazok-v1", {}, server.now());

async function hatchedPlayer(name: string): Promise<Page> {
  const page = await newPlayer(name);
  await live(page, 15);
  expect(page.play.pet?.stage).toBe(1);
  return page;
}

it("an egg hatches with the server's leave, is cared for, and is found again on another device", async () => {
  const page = await hatchedPlayer("ada");
  const { pet } = page.play;
  pet?.feedMeat();
  await live(page, 10);
  await page.saveGame(true);
  expect(page.getSaveFailure()).toBeNull();

  server.restart();
  server.pass(60);
  const other = openPage();
  await signIn(other, "ada");
  expect(other.play.pet).toMatchObject({ name: pet?.name, hunger: 3, weight: pet?.weight });
});

it.each([-10, 10])("an egg hatches in time on a device whose clock is %d minutes off", async (minutes) => {
  const page = await newPlayer("ada", () => server.now() + minutes * 60_000);
  const attempt = vi.spyOn(page.client, "startEvolutionAttempt");
  await live(page, 15);
  expect(page.play.pet?.stage).toBe(1);
  expect(attempt.mock.calls.length).toBeLessThan(3);
});

it("a creature whose page was closed while it hatched is in the album all the same", async () => {
  const page = await newPlayer("ada");
  while (!page.evolution.authorization) await live(page, 1);
  const { play, album } = await openAgain(page);
  expect(play.pet?.stage).toBe(1);
  expect(album).toContain(play.pet?.name);
});

it.each(["reconnects", "is closed and opened again"])(
  "a creature reborn without a connection plays on, and the server hears of it when the page %s",
  async (comeback) => {
    const page = await hatchedPlayer("ada");
    page.play.pet?.feedMeat();
    page.cable.lostAnswers = "PATCH";
    await page.saveGame(true);
    page.cable.isPlugged = false;
    page.play.pet?.die();
    page.play.pet?.startRebirth();
    await live(page, 4);
    expect(page.play.pet).toMatchObject({ stage: 0, isDead: false });
    expect(page.getSaveFailure()).toBeInstanceOf(TypeError);

    Object.assign(page.cable, { isPlugged: true, lostAnswers: null });
    if (comeback === "reconnects") await page.lifecycle.requestReconnect();
    const { play, getSaveFailure, client } = comeback === "reconnects" ? page : await openAgain(page);
    expect([play.pet?.stage, getSaveFailure()]).toEqual([0, null]);
    const { state } = await client.getActivePet();
    expect(state).toMatchObject({ name: page.play.pet?.name, stage: 0, isDead: false });
  },
);

it("what was done after the sign-in had ended is there after the next one", async () => {
  const page = await hatchedPlayer("ada");
  server.pass(91 * 86_400);
  page.play.pet?.feedMeat();
  await page.saveGame(true);
  expect(page.told).toEqual(["sign in"]);
  await page.client.login("ada", PASSWORD);
  expect((await openAgain(page)).play.pet?.hunger).toBe(3);
});

it("what two devices do for a creature adds up", async () => {
  const first = await hatchedPlayer("ada");
  const second = openPage();
  await signIn(second, "ada");
  second.play.pet?.feedMeat();
  await second.saveGame(true);
  await first.heartbeat.sendWhenDue(0);
  expect(first.play.isPlayedElsewhere).toBe(true);

  await second.client.releaseDeviceController(second.session.getCurrentPetId() ?? 0);
  await first.heartbeat.sendWhenDue(10_000);
  await vi.waitUntil(() => !first.play.isPlayedElsewhere);
  expect(first.play.pet).toMatchObject({ hunger: 3 });
});

it.each([
  { answers: "heard", lostAnswers: null },
  { answers: "lost", lostAnswers: "PATCH" },
])(
  "what two tabs of one browser do for a creature adds up, with answers that are $answers",
  async ({ lostAnswers }) => {
    const older = await hatchedPlayer("ada");
    if (older.play.pet) older.play.pet.hunger = 0;
    await older.saveGame(true);
    const weight = older.play.pet?.weight ?? 0;
    const newer = await openAgain(older);
    newer.cable.lostAnswers = lostAnswers;
    newer.play.pet?.feedMeat();
    await newer.saveGame(true);
    older.play.pet?.feedMeat();
    await older.saveGame(true);
    newer.cable.lostAnswers = null;
    await newer.saveGame(true);

    const fedTwice = { hunger: 2, weight: weight + 2, _pendingCareActions: [] };
    expect(older.play.pet).toMatchObject(fedTwice);
    expect(newer.play.pet).toMatchObject(fedTwice);
    expect((await newer.client.getActivePet()).state).toMatchObject(fedTwice);
  },
);

it("a meal given just before one of two tabs was closed is there at the next start", async () => {
  const older = await hatchedPlayer("ada");
  if (older.play.pet) older.play.pet.hunger = 0;
  await older.saveGame(true);
  const newer = await openAgain(older);
  newer.play.pet?.feedMeat();
  await newer.saveGame(true);
  older.play.pet?.feedMeat();
  older.lifecycle.install();
  older.window.dispatchEvent(new Event("pagehide"));
  await vi.waitUntil(() => requests === 0);
  newer.cable.isPlugged = false;

  for (const visit of ["first", "second"]) {
    const { play } = await openAgain(older);
    expect(play.pet, `the ${visit} start`).toMatchObject({ hunger: 2, _pendingCareActions: [] });
  }
});

it("a meal that came too late for a creature which another device has put away holds up no later start", async () => {
  const [page, other] = [await hatchedPlayer("ada"), openPage()];
  await signIn(other, "ada");
  other.play.pet?.feedMeat();
  await other.saveGame(true);
  await other.client.storePet(other.session.getCurrentPetId() ?? 0);
  page.play.pet?.feedMeat();
  page.lifecycle.install();
  page.window.dispatchEvent(new Event("pagehide"));
  await vi.waitUntil(() => requests === 0);
  // The other device has fallen silent, so this one may play again.
  server.pass(30);
  expect(await openPage(page.storage).hydrate()).toEqual({ source: "stored-cloud-pets", pet: null });
});

it("a page that only lost its connection leaves the creature to the device that plays it now", async () => {
  const [first, second] = [await hatchedPlayer("ada"), openPage()];
  await signIn(second, "ada");
  await first.lifecycle.requestReconnect();
  await first.heartbeat.sendWhenDue(0);
  expect(first.play.isPlayedElsewhere).toBe(true);
  expect(await second.saveGame(true)).not.toBeNull();

  first.lifecycle.install();
  for (const hidden of [true, false]) {
    first.document.hidden = hidden;
    first.document.dispatchEvent(new Event("visibilitychange"));
  }
  await vi.waitUntil(() => !first.play.isPlayedElsewhere);
  await second.heartbeat.sendWhenDue(0);
  expect(second.play.isPlayedElsewhere).toBe(true);
});

it("a page that missed a change takes it over and keeps what was done on it", async () => {
  const page = await hatchedPlayer("ada");
  const other = openPage();
  await signIn(other, "ada");
  if (other.play.pet) other.play.pet.wins = 7;
  await other.saveGame(true);
  // The other device has fallen silent, so this one may play again.
  server.pass(30);
  if (page.play.pet) page.play.pet.trainingDifficulty = 2;
  page.play.pet?.feedMeat();
  expect(page.play.pet?._pendingCareActions).toHaveLength(1);
  await page.saveGame(true);
  const both = { wins: 7, trainingDifficulty: 2, hunger: 3 };
  expect(page.play.pet).toMatchObject({ ...both, _pendingCareActions: [] });
  expect((await page.client.getActivePet()).state).toMatchObject(both);
});

it("a creature rests as it was left while another one is played", async () => {
  const page = await hatchedPlayer("ada");
  const first = page.session.getCurrentPetId() ?? 0;
  await server.give(page.client);
  page.play.pet?.feedMeat();
  expect(await page.activatePet(first + 1)).toBe(true);
  expect(page.play.pet?.stage).toBe(0);
  await page.activatePet(first);
  expect(page.play.pet).toMatchObject({ id: first, stage: 1, hunger: 3 });
});

it("a creature that another one is replacing is not saved in its place", async () => {
  const page = await hatchedPlayer("ada");
  const { state } = await page.client.getActivePet();
  const twin = await server.give(page.client, { ...state, weight: 33 });
  let showPictures = () => {};
  page.page.openRoster = () =>
    new Promise<void>((resolve) => {
      showPictures = resolve;
    });
  const change = page.activatePet(twin.id);
  await vi.waitUntil(() => page.session.getCurrentPetId() === twin.id);
  // Its own number of saves must not matter.
  if (page.play.pet) page.play.pet._serverStateRevision = 99;
  await page.saveGame(true);
  showPictures();
  await change;
  expect(page.play.pet?.weight).toBe(33);
  expect((await page.client.getActivePet()).state.weight).toBe(33);
});

it("an egg asked for again after a lost answer is the same one, and later another", async () => {
  const page = await newPlayer("ada");
  page.cable.lostAnswers = "POST";
  await expect(page.createCloudPet(newEgg())).rejects.toThrow("No answer");
  page.cable.lostAnswers = null;
  server.pass(60);
  const { id } = await page.createCloudPet(newEgg());
  page.cable.lostAnswers = "POST";
  await expect(page.createCloudPet(newEgg())).rejects.toThrow("No answer");
  page.cable.lostAnswers = null;
  server.pass(3600);
  expect([id, (await page.createCloudPet(newEgg())).id]).toEqual([2, 4]);
});

it("a training is issued by the server, played here, and judged there by what was pressed", async () => {
  const page = openPage();
  await page.client.register("ada", "ada@example.org", PASSWORD);
  const grown = { name: "Tuffip", speciesId: null, entryId: null, asset: "", stage: 2 };
  await server.give(page.client, { ...grown, strength: 1, weight: 20 });
  await page.hydrate();
  await page.loadGame();
  page.play.pet?.train();
  page.play.pet?.handleButtonB();
  page.play.pet?.handleButtonB();
  await vi.waitUntil(() => page.play.pet?._trainingChallenge);
  for (let tenth = 0; page.play.pet?.screen !== "TRAINING_RESULTS" && tenth < 300; tenth += 1) {
    server.pass(0.1);
    await page.step(0.1);
    if (page.play.pet?.screen === "TRAINING_EASY") page.play.pet.handleButtonB();
    if (page.play.pet?.currentAction === "TRAINING_SYNC") {
      await vi.waitUntil(() => !page.play.pet?._trainingCompletionPending);
    }
  }
  expect(page.play.pet).toMatchObject({ screen: "TRAINING_RESULTS", trainingMastery: 4, strength: 2 });
  expect((await page.client.getActivePet()).state).toMatchObject({ trainingMastery: 4, strength: 2 });
});

it("signing out leaves nothing for the next player on the device, and waits for the last save", async () => {
  const page = await hatchedPlayer("ada");
  const otherTab = await openAgain(page);
  page.lifecycle.install();
  page.cable.isPlugged = false;
  await expect(page.signOut()).rejects.toThrow("No connection");
  expect([page.client.isAuthenticated(), page.play.pet !== null]).toEqual([true, true]);

  page.cable.isPlugged = true;
  await page.signOut();
  page.window.dispatchEvent(new Event("pagehide"));
  await otherTab.saveGame(true);
  const next = openPage(page.storage);
  await next.client.register("bob", "bob@example.org", PASSWORD);
  expect(await next.hydrate()).toEqual({ source: "none", pet: null });
  expect(await next.client.listPets()).toMatchObject({ pets: [] });
});

it("a player can sign out where another device plays the creature", async () => {
  const page = await hatchedPlayer("ada");
  await signIn(openPage(), "ada");
  await page.signOut();
  expect(page.client.isAuthenticated()).toBe(false);
});
