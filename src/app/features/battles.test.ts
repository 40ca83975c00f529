/*
 * Plays battles and trainings through a page without a display and checks both what the page shows
 * and what the server has stored. Three shared collections disturb the traffic by path: outages
 * answer with an error, lostResponses drop an answer after the server has acted, and meanwhile
 * runs another tab's work first. A closed page is imitated by opening a second one on the same
 * storage. The tests share one theme: a battle interrupted at an awkward moment must be charged,
 * counted and paid once.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";
import type { PetSeed } from "../../../server/seeding";
import { testServer } from "../../../server/testing";
import { memoryStorage } from "../../cloud/testing";
import { feedMeat } from "../../core/care/player-care";
import { loadRosterCatalogue } from "../../core/catalogue/roster-catalogue";
import type { RosterRecord } from "../../data/rosters";
import type { PetScreen } from "../../data/screens";
import type { KeyValueStore } from "../../shared/storage";
import { headlessGame, settled } from "../testing/headless-game";
import { createPlayer } from "../testing/player";

/** Integration tests: the feature on a headless page, against the real server. */

let rosters: readonly RosterRecord[];
/**
 * Replaced before each test, so accounts and pets do not carry over. Pages must be opened inside a
 * test, since they take the server that is current then.
 */
let server: ReturnType<typeof testServer>;
/** The status with which requests to a path fail. */
const outages = new Map<string, number>();
/** The paths whose next request reaches the server, but whose response is lost. */
const lostResponses = new Set<string>();
/** What another tab does just before a request to a path arrives. */
const meanwhile = new Map<string, () => Promise<unknown>>();

beforeAll(async () => {
  ({ rosters } = await loadRosterCatalogue({ logger: console }));
});
beforeEach(() => {
  server = testServer();
  outages.clear();
  lostResponses.clear();
  meanwhile.clear();
  // Page and server read the same clock, so server.pass ages both at once.
  vi.spyOn(Date, "now").mockImplementation(server.now);
});
afterEach(async () => {
  // Work still under way needs the open server and the mocked clock, so it has to settle before
  // either is taken away.
  await settled();
  server.close();
  vi.restoreAllMocks();
});

function openPage(storage: KeyValueStore = memoryStorage(), hasLease = false) {
  const sent: string[] = [];
  const game = headlessGame({
    server,
    rosters,
    storage,
    hasLease,
    // The order matters: the request is counted, the other tab's work runs, and only then is the
    // request lost, refused or sent. So a refused request still counts, as the tests of retries
    // need.
    async intercept({ path }, send) {
      sent.push(path);
      const before = meanwhile.get(path);
      // Removed before it runs, so that a request to the same path made by the hook itself does
      // not start it again.
      meanwhile.delete(path);
      await before?.();
      // The delete returns true only if the path was listed, which makes the loss happen once: the
      // next request gets its answer.
      if (lostResponses.delete(path)) {
        await send();
        // Fetch rejects with a TypeError when the network fails, so the page takes this for a lost
        // connection and not for a refusal by the server.
        throw new TypeError("Failed to fetch");
      }
      // Unlike the other two, an outage lasts until it is cleared. A status of 0 counts as none,
      // and the request goes through.
      const status = outages.get(path);
      return status ? Response.json({ error: "Out of order" }, { status }) : send();
    },
  });
  const { pet, step } = game;
  return {
    ...game,
    economy: game.economy.economy,
    pressB: createPlayer(game).pressB,
    count: (path: string) => sent.filter((other) => other === path).length,
    async start(): Promise<void> {
      // Sets the screen directly instead of walking through the menus. The button then asks for
      // the battle, and settled waits for the answer to arrive.
      pet().screen = "ENEMY_SELECT";
      pet().handleButtonB();
      await settled();
    },
    /** Plays the battle to its end, and one frame more for the reward. */
    async finish(): Promise<void> {
      expect(pet().screen).toBe("BATTLE");
      // Loops for as long as the battle lasts, so a battle that does not end shows up as a timeout
      // of the test.
      while (pet().screen === "BATTLE") await step(5);
      await step();
    },
  };
}

type Page = ReturnType<typeof openPage>;

/**
 * The account and its pet must exist on the server before the page loads, because load is what
 * brings the pet into the game.
 */
async function player(seed: PetSeed = { name: "Torvane" }, hasLease = false) {
  const page = openPage(memoryStorage(), hasLease);
  await page.cloudClient.register("ada", "ada@example.org", "correct horse");
  await server.give(page.cloudClient, seed);
  await page.load();
  return page;
}

const CLAIM = "/api/quest/battle-reward";

it.each([
  ["without saving", false],
  ["after saving", true],
])("resumes the same battle after the page closed %s, and counts it once", async (_, saves) => {
  const closed = await player();
  // Taken before the battle, so that the gain can be measured on the second page.
  const { careScore } = closed.pet();
  await closed.start();
  // The seed identifies the battle: the second page must show the same one, not a new battle
  // against the same enemy.
  const seed = closed.pet().battleStrategicResult?.seed;
  if (saves) await closed.saveGame(true);

  const page = openPage(closed.storage);
  await page.load();
  await page.step();
  expect(page.pet().battleStrategicResult?.seed).toBe(seed);
  await page.finish();
  // One battle from a full 20 energy leaves 19. A second charge would give 18, and a second count
  // would give 2 battles.
  expect(page.pet()).toMatchObject({ screen: "BATTLE_REWARDS", battles: 1, energy: 19, questEnemyIndex: 1 });
  expect(page.pet().careScore - careScore).toBeLessThanOrEqual(5);
  expect(page.economy().bits).toBe(page.pet().battleRewardScreen?.bits);
  // Asks the server again, since the page's own pet could look right without having been saved.
  expect((await page.cloudClient.getActivePet()).state).toMatchObject({
    battles: 1,
    pendingQuestBattleStart: null,
  });
  expect(page.storage.get("zelvo_pending_quest_battle_start_v1")).toBeNull();
});

it("does not resume another pet's battle", async () => {
  const closed = await player();
  await closed.start();
  // The new page loads this second pet, while the storage it shares with the first page dates from
  // the other pet's battle.
  await server.give(closed.cloudClient, { name: "Pyrrel" });
  const page = openPage(closed.storage);
  await page.load();
  await page.step();
  expect(page.pet()).toMatchObject({ name: "Pyrrel", screen: "GAME" });
});

it("resumes and pays a battle when its pet is woken again", async () => {
  const page = await player();
  // Remembered now, because the pet given below takes its place as the current one.
  const fighterId = page.session.getCurrentPetId() ?? 0;
  await page.start();
  const other = await server.give(page.cloudClient, { name: "Pyrrel" });
  await page.cloudClient.activatePet(fighterId);
  // Wakes the other pet first, so that the fighter really leaves the page and has to pick up its
  // battle on return.
  for (const petId of [other.id, fighterId]) {
    await page.petStorage.wake(petId);
    await page.step();
  }
  await page.finish();
  expect(page.economy().bits).toBeGreaterThan(0);
});

it("retries a claim every five seconds, through a save conflict", async () => {
  const page = await player();
  await page.start();
  outages.set(CLAIM, 503);
  await page.finish();
  // One more frame must not send the claim again: the count stays at 1 until the five seconds are
  // over.
  await page.step();
  expect(page.count(CLAIM)).toBe(1);

  outages.clear();
  // Changes the pet on the server without the page's knowledge, so the page's next save is based
  // on an outdated state.
  server.changePet(page.cloudClient, Number(page.pet().cloudPetId), { pendingQuestBattleReward: null });
  await page.step(5);
  // The claim and the conflict take an unknown number of round trips, so the test waits for the
  // payment itself.
  await vi.waitUntil(() => page.economy().bits > 0);
  await page.step();
  expect(page.pet()).toMatchObject({ screen: "BATTLE_REWARDS", pendingQuestBattleReward: null });
});

it("charges one energy for a battle whose response was lost, however late the page saves", async () => {
  const page = await player();
  // The server starts the battle and takes the energy, yet the page sees a failure.
  lostResponses.add("/api/quest/battles");
  await page.start();
  server.pass(60);
  await page.saveGame(true);
  await settled();
  // The second press must lead to the battle already paid for. A new one would leave 18 energy
  // instead of 19.
  await page.start();
  await page.finish();
  expect(page.pet()).toMatchObject({ battles: 1, energy: 19 });
  expect(await page.stored()).toMatchObject({ battles: 1, energy: 19 });
});

// The last column is in seconds: 60 is within the time in which the request is still repeated on
// loading, while 10,800, which is three hours, is beyond it. In the first case the battle starts
// by itself and costs one energy; in the second the pet is on its normal screen with all 20.
it.each([
  ["a minute", "BATTLE", 19, 60],
  ["hours", "GAME", 20, 10_800],
])(
  "after %s, a battle that never reached the server leads to the screen %s",
  async (_, screen, energy, seconds) => {
    const closed = await player();
    outages.set("/api/quest/battles", 503);
    await closed.start();
    await closed.saveGame(true);
    server.pass(seconds);
    outages.clear();

    const page = openPage(closed.storage);
    await page.load();
    await page.step();
    expect(page.pet()).toMatchObject({ screen, energy, menuFeedback: null });
    expect(await page.stored()).toMatchObject({ energy });
    // Pressing BATTLE again asks for a new one.
    if (screen === "GAME") await page.start();
    await page.finish();
    // Both rows end alike, because the late player has by now asked for a battle and paid for it.
    expect(page.pet()).toMatchObject({ battles: 1, energy: 19 });
  },
);

// The columns are the status of the outage, the hours away and the energy right after the start.
// In the first row nothing was charged, so 20 remain; in the second a status of 0 lets the request
// through, which costs one.
it.each([
  ["never reached the server", 503, 3, 20],
  ["was left two days ago", 0, 48, 19],
])("does not begin or pay a training anew that %s", async (_, status, hours, energy) => {
  const closed = await player();
  outages.set(`/api/pets/${closed.session.getCurrentPetId()}/training/challenges`, status);
  closed.pet().screen = "TRAINING_SELECT";
  // Two presses are needed: the first picks the mode, the second the level and thereby starts the
  // training.
  for (const _press of ["mode", "level"]) closed.pet().handleButtonB();
  await settled();
  expect(closed.economy().energy).toBe(energy);
  await closed.saveGame(true);
  server.pass(hours * 3600);
  outages.clear();

  const page = openPage(closed.storage);
  await page.load();
  await page.step(5);
  expect(page.pet().screen).toBe("GAME");
  // Both rows expect 20. The failed start took nothing, and after 48 hours the energy spent is
  // there again.
  expect(page.economy().energy).toBe(20);
});

it("plays the battle that took the last energy although its response was lost", async () => {
  const page = await player({ name: "Torvane", energy: 1 });
  server.setEconomy(page.cloudClient, { energy: 1 });
  // Loads again because the account's energy was changed after the first load.
  await page.load();
  lostResponses.add("/api/quest/battles");
  await page.start();
  await page.saveGame(true);
  await settled();
  await page.step();
  expect(page.pet().energy).toBe(0);
  // With 0 energy left this press must still play, as the lost request has already paid for the
  // battle.
  await page.start();
  await page.finish();
  expect(await page.stored()).toMatchObject({ battles: 1, energy: 0 });
  // The counterpart: with no paid battle waiting, the same press on 0 energy is refused.
  await page.start();
  expect(page.pet().menuFeedback).toBe("NO_ENERGY");
});

it("does not undo a meal that another tab gives when a battle starts", async () => {
  const page = await player({ name: "Torvane", hunger: 1 });
  const other = openPage(page.storage);
  await other.load();
  // The other tab feeds and saves just before the battle request arrives, so this page still holds
  // a hunger of 1 while the server has 2. Saving the page's whole pet afterwards would undo the
  // meal.
  meanwhile.set("/api/quest/battles", async () => {
    feedMeat(other.pet());
    await other.saveGame(true);
  });
  await page.start();
  await page.finish();
  await page.saveGame(true);
  await settled();
  expect(await page.stored()).toMatchObject({ hunger: 2, battles: 1 });
  expect(page.pet()).toMatchObject({ hunger: 2, battles: 1 });
});

it("shows a reward whose response was lost, and is paid once", async () => {
  const page = await player();
  await page.start();
  lostResponses.add(CLAIM);
  await page.finish();
  // Five seconds bring the second claim. The server has paid for the first one already, so the
  // count is 2 but the bits stay at 50, not 100.
  await page.step(5);
  await page.step();
  expect(page.pet()).toMatchObject({ screen: "BATTLE_REWARDS", battleRewardScreen: { bits: 50 } });
  expect([page.count(CLAIM), page.economy().bits]).toEqual([2, 50]);
});

it("gives up a claim that is refused for good", async () => {
  const page = await player();
  await page.start();
  outages.set(CLAIM, 404);
  await page.finish();
  // Ten seconds leave room for two more attempts at the usual pace. After a 404 none is made,
  // whereas a 503 is tried again.
  await page.step(10);
  expect(page.count(CLAIM)).toBe(1);
  expect(page.pet()).toMatchObject({ screen: "ENEMY_SELECT", pendingQuestBattleReward: null });
});

// The third column prepares the accident. Only the first row installs the lifecycle, so the
// pagehide event sent below finds it there; in the crash nothing is prepared.
it.each([
  ["the page closed during it", "ZURGO_EVENT", (page: Page) => page.lifecycle.install()],
  ["the page crashed during it", "GILOV_EVENT", () => {}],
  ["the response was lost", "ZURGO_EVENT", () => lostResponses.add("/api/economy/spend-energy")],
])("charges one energy for an event battle that is fought again because %s", async (_, screen, prepare) => {
  const [rosterId, name] = screen === "ZURGO_EVENT" ? ["zurgo", "Tholgar"] : ["gilov-xa", "Slagget"];
  const closed = await player({
    rosterId,
    name,
    zurgoPendingEncounter: { id: "e1", opponent: "Kelsip", power: 1 },
    gilovPendingEventId: rosters.find(({ id }) => id === rosterId)?.randomEncounters?.[0]?.id ?? null,
  });
  // With a single energy a second charge could not be paid, so the repeated fight has to use the
  // first one.
  server.setEconomy(closed.cloudClient, { energy: 1 });
  await closed.load();
  prepare(closed);
  closed.pet().screen = screen as PetScreen;
  await closed.pressB();
  closed.window.dispatchEvent(new Event("pagehide"));
  await settled();

  const page = openPage(closed.storage);
  await page.load();
  // The event is put on the screen again by hand, as if the player met it a second time.
  page.pet().screen = screen as PetScreen;
  await page.pressB();
  await page.finish();
  await page.ensureSaved();
  expect(await page.stored()).toMatchObject({ battles: 1, energy: 0 });
});

it("keeps the request during Offline Play", async () => {
  const page = await player(undefined, true);
  await page.start();
  expect(page.pet().menuFeedback).toBe("Quest battles require Online Play");
  // The refusal must not discard the request: it stays on the pet with its area and encounter.
  expect(page.pet().pendingQuestBattleStart).toMatchObject({ areaIndex: 1, encounterIndex: 0 });
});

it("pays a guest once for each encounter", async () => {
  const page = openPage();
  const { state } = await (await player({ name: "Torvanax" })).cloudClient.getActivePet();
  // Borrows a registered player's pet and removes both ids, which makes it a guest's pet that the
  // server does not know.
  page.session.setActiveState({ ...state, id: undefined, cloudPetId: undefined });
  await page.load();
  for (const screen of ["BATTLE_REWARDS", "ENEMY_SELECT"]) {
    // A victory moves the index on, so it is set back to fight the same encounter twice. The first
    // fight shows the reward and brings 50 bits; the second returns to the selection with the sum
    // still at 50.
    page.pet().questEnemyIndex = 0;
    await page.start();
    await page.finish();
    expect([page.pet().screen, page.economy().bits]).toEqual([screen, 50]);
  }
  // Energy is charged for both fights, paid or not: 20 less 2.
  expect(page.pet().energy).toBe(18);
});
