import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";
import type { PetSeed } from "../../../server/seeding";
import { testServer } from "../../../server/testing";
import { createEconomyState } from "../../account/economy/economy-state";
import { gamePage } from "../../cloud/page-testing";
import { memoryStorage } from "../../cloud/testing";
import { loadRosterCatalogue } from "../../core/catalogue/roster-catalogue";
import type { VPet } from "../../core/vpet";
import type { RosterRecord } from "../../data/rosters";
import type { KeyValueStore } from "../../shared/storage";
import type { Game } from "../game/game";
import type { Frame } from "../loop/frame-loop";
import { battles } from "./battles";

/** Integration tests: the feature on a headless page, against the real server. */

let rosters: readonly RosterRecord[];
let server: ReturnType<typeof testServer>;
let requests = 0;
/** The status with which requests to a path fail. */
const outages = new Map<string, number>();

beforeAll(async () => {
  ({ rosters } = await loadRosterCatalogue({ logger: console }));
});
beforeEach(() => {
  server = testServer();
  outages.clear();
  vi.spyOn(Date, "now").mockImplementation(server.now);
});
afterEach(async () => {
  await settled();
  server.close();
  vi.restoreAllMocks();
});

/** Waits until no request is in flight and none follows. */
async function settled(): Promise<void> {
  for (let quiet = 0; quiet < 3; quiet = requests === 0 ? quiet + 1 : 0) await new Promise(setImmediate);
}

function openPage(storage: KeyValueStore = memoryStorage(), hasLease = false) {
  const sent: string[] = [];
  const page = gamePage({
    rosters,
    storage,
    now: server.now,
    async fetch(path, init) {
      sent.push(String(path));
      const status = outages.get(String(path));
      if (status) return Response.json({ error: "Out of order" }, { status });
      requests += 1;
      const response = await server.request(String(path), init);
      requests -= 1;
      return response;
    },
  });
  const { client, state } = page;
  const logger = { info() {}, warn() {}, error: console.error };
  const economy = createEconomyState({
    client,
    state,
    storage,
    hasGuestPet: () => true,
    now: server.now,
    logger,
  });
  const feature = battles({
    ...{ client, state, storage, logger, services: page, commands: {}, isOfflinePlayActive: () => hasLease },
    account: { economy, frames: { refresh() {} } },
  } as unknown as Game);
  const { onPetCreated, onPetLoaded } = feature;
  Object.assign(page.page, { onPetCreated, onPetLoaded, applyEconomy: economy.applyEconomy });

  const pet = () => state.pet as VPet;
  async function step(seconds = 1): Promise<void> {
    server.pass(seconds);
    await page.step(seconds);
    feature.steps?.questRewards?.(pet(), {} as Frame);
    await settled();
  }
  return {
    ...page,
    economy: economy.economy,
    pet,
    step,
    count: (path: string) => sent.filter((other) => other === path).length,
    async load(): Promise<void> {
      if (client.isAuthenticated()) await page.hydrateCloudSave();
      await page.loadGame();
      await economy.loadEconomy();
    },
    async start(): Promise<void> {
      pet().screen = "ENEMY_SELECT";
      pet().handleButtonB();
      await settled();
    },
    /** Plays the battle to its end, and one frame more for the reward. */
    async finish(): Promise<void> {
      expect(pet().screen).toBe("BATTLE");
      while (pet().screen === "BATTLE") await step(5);
      await step();
    },
  };
}

async function player(seed: PetSeed = { name: "Torvane" }, hasLease = false) {
  const page = openPage(memoryStorage(), hasLease);
  await page.client.register("ada", "ada@example.org", "correct horse");
  await server.give(page.client, seed);
  await page.load();
  return page;
}

const CLAIM = "/api/quest/battle-reward";

it.each([
  ["without saving", false],
  ["after saving", true],
])("resumes the same battle after the page closed %s, and counts it once", async (_, saves) => {
  const closed = await player();
  const { careScore } = closed.pet();
  await closed.start();
  const seed = closed.pet().battleStrategicResult?.seed;
  if (saves) await closed.saveGame(true);

  const page = openPage(closed.storage);
  await page.load();
  await page.step();
  expect(page.pet().battleStrategicResult?.seed).toBe(seed);
  await page.finish();
  expect(page.pet()).toMatchObject({ screen: "BATTLE_REWARDS", battles: 1, energy: 19, questEnemyIndex: 1 });
  expect(page.pet().careScore - careScore).toBeLessThanOrEqual(5);
  expect(page.economy().bits).toBe(page.pet().battleRewardScreen?.bits);
  expect((await page.client.getActivePet()).state).toMatchObject({
    battles: 1,
    pendingQuestBattleStart: null,
  });
  expect(page.storage.get("zelvo_pending_quest_battle_start_v1")).toBeNull();
});

it("does not resume another pet's battle", async () => {
  const closed = await player();
  await closed.start();
  await server.give(closed.client, { name: "Pyrrel" });
  const page = openPage(closed.storage);
  await page.load();
  await page.step();
  expect(page.pet()).toMatchObject({ name: "Pyrrel", screen: "GAME" });
});

it("retries a claim every five seconds, through a save conflict", async () => {
  const page = await player();
  await page.start();
  outages.set(CLAIM, 503);
  await page.finish();
  await page.step();
  expect(page.count(CLAIM)).toBe(1);

  outages.clear();
  server.changePet(page.client, Number(page.pet().cloudPetId), { pendingQuestBattleReward: null });
  await page.step(5);
  await vi.waitUntil(() => page.economy().bits > 0);
  await page.step();
  expect(page.pet()).toMatchObject({ screen: "BATTLE_REWARDS", pendingQuestBattleReward: null });
});

it("gives up a claim that is refused for good", async () => {
  const page = await player();
  await page.start();
  outages.set(CLAIM, 404);
  await page.finish();
  await page.step(10);
  expect(page.count(CLAIM)).toBe(1);
  expect(page.pet()).toMatchObject({ screen: "ENEMY_SELECT", pendingQuestBattleReward: null });
});

it("keeps the request during Offline Play", async () => {
  const page = await player(undefined, true);
  await page.start();
  expect(page.pet().menuFeedback).toBe("Quest battles require Online Play");
  expect(page.pet().pendingQuestBattleStart).toMatchObject({ areaIndex: 1, encounterIndex: 0 });
});

it("pays a guest once for each encounter", async () => {
  const page = openPage();
  const { state } = await (await player({ name: "Torvanax" })).client.getActivePet();
  page.session.setActiveState({ ...state, id: undefined, cloudPetId: undefined });
  await page.load();
  for (const screen of ["BATTLE_REWARDS", "ENEMY_SELECT"]) {
    page.pet().questEnemyIndex = 0;
    await page.start();
    await page.finish();
    expect([page.pet().screen, page.economy().bits]).toEqual([screen, 50]);
  }
  expect(page.pet().energy).toBe(18);
});

it("an egg reaches stage 5 by care and quest battles alone", { timeout: 60_000 }, async () => {
  // How many draws the server has made by each battle depends on when the saves arrive.
  server.luck.draw = 0.5;
  const page = await player({});
  for (let minutes = 0; page.pet().stage < 5 && minutes < 3 * 24 * 60; minutes += 5) {
    const pet = page.pet();
    if (pet.stage > 0 && !pet.isSleeping) {
      while (pet.hunger < 4 && pet.feedMeat()) await page.step(5);
      while (pet.strength < 4 && pet.feedProtein()) await page.step(5);
      if (pet.poopCount > 0) pet.clean();
      if (pet.isSick) pet.heal();
    }
    if (pet.stage === 4 && pet.stageBattles < 15 && !pet.isSleeping) {
      await page.start();
      await page.finish();
      page.pet().handleButtonC();
      page.pet().screen = "GAME";
    }
    await page.step(300);
  }
  expect(page.pet()).toMatchObject({ stage: 5, battles: 15 });
  expect((await page.client.getActivePet()).state).toMatchObject({ name: page.pet().name, battles: 15 });
});
