/*
 * Plays story quests on a headless page whose requests go to a test server, with Date.now tied to
 * that server's clock. A test seeds pets with `player`, moves the game on with `enter`, `until`
 * and `play`, and then compares the page's pet with the stored one. The shared `outage` variable
 * decides how story reports and host transfers fail, and can change in the middle of a test.
 * Persistence is checked by opening a second page on the storage of the first.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from "vitest";
import type { PetSeed } from "../../../server/seeding";
import { testServer } from "../../../server/testing";
import { memoryStorage } from "../../cloud/testing";
import { loadRosterCatalogue } from "../../core/catalogue/roster-catalogue";
import { questAdventuresOf } from "../../core/quests/adventures";
import { areaEncounters } from "../../core/quests/encounters";
import { isAdventureComplete, isQuestMapLocked } from "../../core/quests/map-locks";
import { selectQuestEncounter } from "../../core/quests/positions";
import { FIRST_CONTACT_RECORD } from "../../data/built-in/crossover/names";
import type { RosterRecord } from "../../data/rosters";
import type { KeyValueStore } from "../../shared/storage";
import { headlessGame, settled } from "../testing/headless-game";

/** Integration tests: the feature on a headless page, against the real server. */

const CROSSOVER = "alien-crossover";
const RESOLVE = "/api/quest/story-encounters/resolve";
const FARM_DECK = "alien-host-frontier-pastoral";

let rosters: readonly RosterRecord[];
let server: ReturnType<typeof testServer>;
/** The status with which story reports and host transfers fail; 0 loses the response instead. */
let outage: number | null = null;

beforeAll(async () => {
  ({ rosters } = await loadRosterCatalogue({ logger: console }));
});
beforeEach(() => {
  server = testServer({ maxWaitSeconds: 20 });
  outage = null;
  // Page and server must read the same clock, or waits measured on one side would not have passed
  // on the other.
  vi.spyOn(Date, "now").mockImplementation(server.now);
});
afterEach(async () => {
  // Lets outstanding work finish first, so that no request reaches a closed server or runs with
  // the real clock.
  await settled();
  server.close();
  vi.restoreAllMocks();
});

function openPage(storage: KeyValueStore = memoryStorage()) {
  const reports: string[] = [];
  const game = headlessGame({
    server,
    rosters,
    storage,
    async intercept({ path, body }, send) {
      // Other paths keep working during an outage, so pages can still load and save.
      const failure = path === RESOLVE || path.endsWith("/consume-host") ? outage : null;
      // Recorded before the failure is applied, so `reports` counts attempts, not successes.
      if (path === RESOLVE) reports.push(JSON.parse(body).encounterId);
      // A status such as 503 is answered here and the server does not see the request. 0 is falsy
      // and passes on to `send`.
      if (failure) return Response.json({ error: "Out of order" }, { status: failure });
      const response = await send();
      // With 0 the server has already acted, but the page gets an empty 502 and cannot know that.
      return failure === 0 ? Response.json({}, { status: 502 }) : response;
    },
  });
  const { pet, step } = game;
  /** The ids of the scenes that were shown, in order. */
  const watched: string[] = [];

  /** Lets time pass and presses through every scene. */
  async function until(isDone: () => unknown): Promise<void> {
    // `isDone` is asked again before each press and step, so the game stops as soon as the goal is
    // reached. The limit of 300 rounds turns a stuck story into an error that names the screen and
    // the last scene.
    for (let steps = 0; !isDone(); steps++) {
      if (steps > 300) throw new Error(`${pet().name} is stuck on ${pet().screen} after ${watched.at(-1)}`);
      const { questEncounterScene: scene, screen } = pet();
      if (scene) watched.push(scene.definition.id ?? "");
      // Presses B until the scene object is replaced or the goal is reached, so one round gets
      // through a whole scene.
      while (scene && pet().questEncounterScene === scene && !isDone()) pet().handleButtonB();
      if (screen === "BATTLE_REWARDS") pet().handleButtonB();
      // A battle moves on by 20 instead of 3 and so uses up fewer of the 300 rounds.
      if (!isDone()) await step(screen === "BATTLE" ? 20 : 3);
    }
  }

  // Areas count from 1 and encounters from 0, so (id, 2, 0) is the first encounter of the second
  // area.
  async function enter(adventureId: string, areaIndex: number, encounterIndex: number): Promise<void> {
    selectQuestEncounter(pet(), { adventureId, areaIndex, encounterIndex });
    pet().screen = "ENEMY_SELECT";
    pet().handleButtonB();
    // Scenes load asynchronously; without this wait the caller would look at the pet before its
    // scene or refusal is there.
    await pet()._questEncounterSceneLoadPromise;
    await settled();
  }

  // The screen alone is not enough: an active event or an unclaimed battle reward means that the
  // encounter is still going on.
  const isInMenus = () =>
    ["ENEMY_SELECT", "QUEST_STAGE_SELECT"].includes(pet().screen) &&
    !pet().gameEventState.activeInstance &&
    !pet().pendingQuestBattleReward;

  return {
    ...game,
    until,
    enter,
    isInMenus,
    watched,
    reports,
    async play(...position: Parameters<typeof enter>): Promise<void> {
      await enter(...position);
      await until(isInMenus);
      // One more step lets the page's frame steps, which include sending finished stories, run
      // after the return to the menus.
      await step();
    },
  };
}
type Page = ReturnType<typeof openPage>;

async function player(seed: PetSeed, ...stored: PetSeed[]): Promise<Page> {
  const page = openPage();
  await page.cloudClient.register("ada", "ada@example.org", "correct horse");
  // The stored pets come first and the pet to play last. Its seed is spread after the defaults, so
  // a test can choose another roster.
  for (const other of stored) await server.give(page.cloudClient, other);
  await server.give(page.cloudClient, { rosterId: CROSSOVER, sleepMode: "manual", ...seed });
  await page.load();
  return page;
}

/**
 * Only the storage is carried over. The new page starts with empty `watched` and `reports`, while
 * the server keeps its data.
 */
async function reload({ storage }: Page): Promise<Page> {
  const page = openPage(storage);
  await page.load();
  return page;
}

async function chooseHost(page: Page, id: string): Promise<void> {
  await page.until(() => page.pet().screen === "ALIEN_HOST_SELECT");
  const index = page.pet().alienHostOptions.findIndex((option) => option.id === id);
  // This must hold before the loop below: with an index of -1 the selection would never match and
  // A would be pressed forever.
  expect(index, `${id} is offered`).toBeGreaterThanOrEqual(0);
  while (page.pet().alienHostSelection !== index) page.pet().handleButtonA();
  page.pet().handleButtonB();
}

it("plays the campaign from the egg to its last map, through every kind of host", {
  timeout: 120_000,
}, async () => {
  const page = await player({}, { name: "Pyrrel" });
  const { pet, cloudClient } = page;

  /** Stands in for days of trainings and care; nothing about the story is seeded. */
  async function seed(fields: PetSeed): Promise<void> {
    // Saves first because the forced load below replaces the page's pet with the server's, and
    // unsaved progress would be lost.
    await page.saveGame(true);
    server.setEconomy(cloudClient, { energy: 20 });
    const cared = { hunger: 4, strength: 4, poopCount: 0, injuryCount: 0, isSick: false, careMistakes: 0 };
    // `fields` comes after the care values and can override them.
    await page.loadServerPet(server.changePet(cloudClient, Number(pet().id), { ...cared, ...fields }), {
      force: true,
    });
  }
  async function growInto(...names: string[]): Promise<void> {
    for (const name of names) {
      // Each form must be reached before the trainings for the next are seeded.
      await page.until(() => pet().name === name);
      await seed({ trainingCount: 32 });
    }
  }
  async function clear(first: number, last: number): Promise<void> {
    // `first` and `last` count from 1 and are both included: clear(8, 9) slices from 7 to 9 and
    // takes the eighth and ninth adventures.
    for (const adventure of questAdventuresOf(pet()).slice(first - 1, last)) {
      expect(isQuestMapLocked(pet(), adventure), `${adventure.id} is locked`).toBe(false);
      for (const [area, fields] of adventure.areas.entries()) {
        for (const index of areaEncounters(fields).keys()) {
          // Progress is the number of encounters passed in the area. At 2, indexes 0 and 1 are
          // skipped and index 2 is played until progress reaches 3, so a lost battle is simply
          // tried again.
          for (let tries = 0; (pet().questAdventureProgress[adventure.id]?.[area] ?? 0) <= index; tries++) {
            if (tries > 200) throw new Error(`${adventure.id} ${area + 1}/${index} cannot be passed`);
            // Restores energy and health before each try, so that earlier battles cannot block the
            // next one.
            await seed({});
            await page.play(adventure.id, area + 1, index);
          }
        }
      }
    }
    pet().screen = "GAME";
  }
  async function nextLife(): Promise<void> {
    await seed({ isDead: true });
    pet().startRebirth();
    await page.until(() => pet().screen === "ALIEN_HOST_SELECT");
    // Runs the frame steps once with the host screen showing, before a host is chosen.
    await page.step();
  }

  await chooseHost(page, "human");
  await growInto("Ruptrel", "Jessal Child", "Jessal Drone");
  expect(page.watched).toEqual([
    "alien-first-contact-leap",
    "alien-first-human-implantation",
    "alien-second-heart",
  ]);
  await clear(1, 7);

  await nextLife();
  await chooseHost(page, "human-royal");
  await growInto("Royal Ruptrel", "Queen");
  await clear(8, 9);

  for (const [host, larva, adult] of [
    ["quadruped", "Runner Ruptrel", "Runner"],
    ["engineer", "Yorvath Ruptrel", "Yorvath"],
    ["sevrath", "Rokhast Ruptrel", "Rokhast"],
  ] as const) {
    await nextLife();
    await chooseHost(page, host);
    await growInto(larva, adult);
    // `watched` grows over all lives, so only the last two scenes belong to this one. For "Runner"
    // the second id becomes alien-ruptrel-birth-runner-ruptrel.
    expect(page.watched.slice(-2)).toEqual([
      `alien-host-preparation-${host}`,
      `alien-ruptrel-birth-${adult.toLowerCase()}-ruptrel`,
    ]);
  }

  await nextLife();
  expect(pet().alienHostOptions.map(({ label }) => label)).toEqual([
    "HUMAN",
    "HUMAN / ROYAL",
    "QUADRUPED",
    "ENGINEER",
    "SEVRATH",
    "PYRREL",
  ]);
  // The sixth host is the stored pet itself, so it is taken by the transfer command instead of the
  // on-screen choice.
  await page.commands.transferHostPet(Number(page.petStorage.storedPets()[0]?.id));
  await growInto("Eroded Ruptrel", "Eroded Pyrrel");
  expect(page.watched.slice(-2)).toEqual([
    "alien-host-preparation-pyrrel",
    "alien-ruptrel-birth-eroded-ruptrel",
  ]);
  await clear(10, 10);

  // A fresh page shows that the progress was kept and did not just live in the first page's
  // memory.
  const last = await reload(page);
  expect(
    questAdventuresOf(last.pet()).map((adventure) => isAdventureComplete(last.pet(), adventure)),
  ).toEqual(Array(10).fill(true));
  expect(last.pet().questStoryUnlocks[CROSSOVER]).toEqual(
    expect.arrayContaining(["origin:spore", "origin:hollix", "digital-erosion-stabilized"]),
  );
  // The transfer used up the stored pet, so only the played one is left.
  expect((await cloudClient.listPets()).pets).toHaveLength(1);
});

it.each([
  ["cat", "Hollix Cat"],
  ["sheep", "Hollix Sheep"],
])("a Hollix that links to a %s hatches as %s", async (host, name) => {
  const page = await player({ name: "Hollix" });
  await chooseHost(page, host);
  await page.until(() => page.pet().stage > 0);
  expect((await page.stored()).name).toBe(name);
});

it("a spore sac hatches without a host", async () => {
  const page = await player({ name: "Zodiv Adi" });
  await page.until(() => page.pet().stage > 0);
  expect(await page.stored()).toMatchObject({ name: "Nembral", alienLineage: { origin: "spore" } });
});

it("asks for a host again if its scene is left", async () => {
  const page = await player({ name: "Hollix" });
  await chooseHost(page, "cat");
  // Leaving the scene must undo the choice: the host is null again and the selection returns.
  page.pet().handleButtonC();
  await page.step();
  expect(page.pet()).toMatchObject({ screen: "ALIEN_HOST_SELECT", alienLineage: { host: null } });
});

it("takes a stored host whose transfer was not answered, but not one whose transfer failed", async () => {
  const questStoryRecords = { [FIRST_CONTACT_RECORD]: { unlocked: true, completed: true, replayable: true } };
  const page = await player({ name: "Nilvask", questStoryRecords }, { name: "Pyrrel" });
  await page.step();
  const hostId = Number(page.petStorage.storedPets()[0]?.id);
  // The server does not receive this transfer, so the command fails and the stored pet remains for
  // the next try.
  outage = 503;
  await expect(page.commands.transferHostPet(hostId)).rejects.toThrow("Out of order");
  // Now the server does take the host and only its answer is lost; the command must still succeed
  // and start the scene.
  outage = 0;
  await page.commands.transferHostPet(hostId);
  expect(page.pet().questEncounterScene?.definition.id).toBe("alien-host-preparation-pyrrel");
  await page.until(() => page.pet().name === "Eroded Ruptrel");
});

it("offers Octarin to a Gubblet whose friend was met in an earlier life", async () => {
  const seed = {
    rosterId: "vaddorin",
    name: "Marlance",
    questAdventureProgress: { vaddorin: [9, 9, 3] },
    questAreaUnlocks: { vaddorin: 3 },
  };
  const page = await player(seed);
  await page.play("vaddorin", 3, 3);
  const { questAdventureProgress } = await page.stored();
  // Carries the stored progress over to a new pet, which stands for the later life. The 3 in the
  // seed means that indexes 0 to 2 were passed, so index 3 was the one just played.
  await server.give(page.cloudClient, { ...seed, name: "Gubblet", questAdventureProgress });

  const next = await reload(page);
  await next.until(() => next.pet().screen === "EVOLUTION_SELECT");
  expect(next.pet().evolutionChoices).toEqual(["Octarin", "Dolvane"]);
  // B takes the selected choice, here the first.
  next.pet().handleButtonB();
  await next.until(() => next.pet().stage === 3);
  expect((await next.stored()).name).toBe("Octarin");
});

it("plays both episodes of the island expedition, with the battle between them", async () => {
  const page = await player({ rosterId: "bazok-v1", name: "Torvane" });
  // Three encounters give only two scenes, because the one between them is the battle; progress
  // still counts all three.
  for (const index of [0, 1, 2]) await page.play("gruvo-zabro-island", 1, index);
  expect(page.watched).toEqual(["adventure:episode-01:complete-opening", "adventure:episode-01:cliff-fall"]);
  expect((await page.stored()).questAdventureProgress?.["gruvo-zabro-island"]?.[0]).toBe(3);
});

describe("finished stories", () => {
  const SHADOW = "alien-little-shadow";
  const child = { name: "Jessal Child", questAdventureProgress: { "alien-incident-records": [1] } };

  it.each([
    ["the server is down", 503],
    ["the sign-in has expired", 401],
    ["the responses are lost", 0],
  ])("wait while %s, survive a reload and are sent in order", async (_, failure) => {
    const page = await player(child);
    outage = failure;
    await page.play(SHADOW, 1, 0);
    await page.play(SHADOW, 2, 0);
    // The plays above may already have sent reports, so only the increase counts. Fewer than two
    // in two steps shows that a failed report is not repeated on every frame.
    const sent = page.reports.length;
    await page.step(1);
    await page.step(1);
    expect(page.reports.length - sent).toBeLessThan(2);

    outage = null;
    const next = await reload(page);
    for (let frame = 0; frame < 3; frame++) await next.step();
    // The new page's list started empty, so equality proves the order and that each story was sent
    // just once.
    expect(next.reports).toEqual([
      `${SHADOW}:area-1:story-little-shadow`,
      `${SHADOW}:area-2:story-calibration-feed`,
    ]);
    expect(next.pet().questAdventureProgress[SHADOW]).toEqual([1, 1, 0]);
    expect((await next.stored()).questAdventureProgress?.[SHADOW]).toEqual([1, 1, 0]);
  });

  it("are dropped when the server refuses them", async () => {
    const page = await player(child);
    outage = 422;
    await page.play(SHADOW, 1, 0);
    await page.step(10);
    // Unlike an outage, a 422 is final: ten further steps bring no second attempt.
    expect(page.reports).toHaveLength(1);
  });

  it("are sent once more if the page's revision is behind", async () => {
    const page = await player(child);
    await page.enter(SHADOW, 1, 0);
    // Even an empty change moves the pet's revision on, so the page's first report arrives with an
    // outdated one.
    server.changePet(page.cloudClient, Number(page.pet().id), {});
    await page.until(page.isInMenus);
    await page.step();
    expect(page.reports).toHaveLength(2);
    expect((await page.stored()).questAdventureProgress?.[SHADOW]).toEqual([1, 0, 0]);
  });
});

describe("the farm deck", () => {
  const opened = {
    questAdventureProgress: { "alien-incident-records": [1], "alien-little-shadow": [1, 2, 3] },
  };

  it("fights its battle once, even across a reload, and is a replay afterwards", async () => {
    // A fixed draw makes the outcome of the battle repeatable.
    server.luck.draw = 0.5;
    const closed = await player({ name: "Queen", ...opened });
    await closed.enter(FARM_DECK, 1, 0);
    await closed.until(() => closed.pet().screen === "BATTLE");

    const page = await reload(closed);
    await page.until(() => page.pet().screen === "BATTLE");
    // The result must survive the reload; otherwise reloading would give the player another chance
    // at a better one.
    expect(page.pet().battleStrategicResult).toEqual(closed.pet().battleStrategicResult);
    await page.until(page.isInMenus);
    await page.play(FARM_DECK, 1, 0);
    // One success scene follows the battle and one the replay, yet the totals below count a single
    // battle and win.
    expect(page.watched.filter((id) => id.endsWith("release-success"))).toHaveLength(2);
    const once = { battles: 1, wins: 1, energy: 19, questAdventureProgress: { [FARM_DECK]: [1] } };
    expect(page.pet()).toMatchObject(once);
    expect(await page.stored()).toMatchObject(once);
  });

  it("goes on to its battle after a lost response", async () => {
    server.luck.draw = 0.5;
    const page = await player({ name: "Queen", ...opened });
    outage = 0;
    await page.enter(FARM_DECK, 1, 0);
    // The attempt is recorded before its response is lost, so the outage can end here and the next
    // attempt gets through.
    await page.until(() => page.reports.length > 0);
    outage = null;
    await page.until(() => page.pet().screen === "BATTLE");
    // The server handled the first report too, so this shows that repeating it did not cost energy
    // twice.
    expect(page.pet().energy).toBe(19);
    await page.until(page.isInMenus);
    const once = { battles: 1, questAdventureProgress: { [FARM_DECK]: [1] } };
    expect(page.pet()).toMatchObject(once);
    expect(await page.stored()).toMatchObject(once);
  });

  it.each([
    ["refuses before its first scene", {}, { screen: "ENEMY_SELECT", menuFeedback: "NO_ENERGY" }],
    ["can still be replayed", { [CROSSOVER]: ["farm-deck-runner-defeated"] }, { screen: "QUEST_ENCOUNTER" }],
  ])("%s without energy", async (_, questStoryUnlocks, expected) => {
    const page = await player({ name: "Queen", ...opened, questStoryUnlocks });
    Object.assign(page.pet(), { energy: 0, accountEnergy: 0 });
    await page.enter(FARM_DECK, 1, 0);
    expect(page.pet()).toMatchObject(expected);
  });

  it("unlocks nothing after a lost battle", async () => {
    server.luck.draw = 0.5;
    // The draw is the same as for the Queen above, but this weaker form loses with it.
    const page = await player({ name: "Jessal Child", ...opened });
    await page.play(FARM_DECK, 1, 0);
    expect(page.watched.at(-1)).toBe("alien:scene:farm-deck-release-failure");
    const stored = await page.stored();
    expect(stored).toMatchObject({ battles: 1, wins: 0, questAdventureProgress: { [FARM_DECK]: [0] } });
    expect(stored.questStoryUnlocks).toEqual({});
  });
});
