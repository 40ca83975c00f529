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

const cables = new Set<{ isPlugged: boolean }>();
let requests = 0;

function openPage(storage: KeyValueStore = memoryStorage()) {
  const cable = { isPlugged: true };
  cables.add(cable);
  const page = gamePage({
    rosters,
    storage,
    now: server.now,
    async fetch(path, init) {
      if (!cable.isPlugged) throw new TypeError("No connection");
      requests += 1;
      const answer = await server.request(String(path), init);
      requests -= 1;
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

/** The page of a new player who has just laid an egg. */
async function newPlayer(name: string): Promise<Page> {
  const page = openPage();
  await page.client.register(name, `${name}@example.org`, PASSWORD);
  expect(await page.hydrate()).toEqual({ source: "none", pet: null });
  await page.createCloudPet(buildInitialSave(rosters, "bazok-v1", {}, server.now()));
  expect(await page.loadGame()).toBe(true);
  return page;
}

async function hatchedPlayer(name: string): Promise<Page> {
  const page = await newPlayer(name);
  await live(page, 15);
  expect(page.play.pet?.stage).toBe(1);
  return page;
}

it("an egg hatches with the server's leave, is cared for, and is found again on another device", async () => {
  const page = await hatchedPlayer("ada");
  const { pet } = page.play;
  expect(page.told).toEqual([`album ${pet?.name}`]);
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

it("a creature reborn without a connection plays on, and the server hears of it later", async () => {
  const page = await hatchedPlayer("ada");
  page.play.pet?.die();
  await page.saveGame(true);
  page.cable.isPlugged = false;
  page.play.pet?.startRebirth();
  await live(page, 4);
  expect(page.play.pet).toMatchObject({ stage: 0, isDead: false });
  expect(page.getSaveFailure()).toBeInstanceOf(TypeError);

  page.cable.isPlugged = true;
  await page.lifecycle.requestReconnect();
  expect(page.getSaveFailure()).toBeNull();
  const { state } = await page.client.getActivePet();
  expect(state).toMatchObject({ name: page.play.pet?.name, stage: 0, isDead: false });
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
  expect(page.play.pet).toMatchObject({ wins: 7, trainingDifficulty: 2, _pendingCareActions: [] });
  expect((await page.client.getActivePet()).state).toMatchObject({ wins: 7, trainingDifficulty: 2 });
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
  page.lifecycle.install();
  page.cable.isPlugged = false;
  await expect(page.signOut()).rejects.toThrow("No connection");
  expect([page.client.isAuthenticated(), page.play.pet !== null]).toEqual([true, true]);

  page.cable.isPlugged = true;
  await page.signOut();
  page.window.dispatchEvent(new Event("pagehide"));
  const next = openPage(page.storage);
  await next.client.register("bob", "bob@example.org", PASSWORD);
  expect(await next.hydrate()).toEqual({ source: "none", pet: null });
  expect(await next.client.listPets()).toMatchObject({ pets: [] });
});
