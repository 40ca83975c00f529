/*
 * Runs a whole game page against a fake server and checks the requests it sends when it is hidden,
 * shown, cut off or closed. Each test calls `setUp`, changes `server` to simulate another state or
 * a lost connection, triggers an event and advances the fake timers. The assertions compare the
 * request log and the pet in memory.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { TEST_NOON, testRoster } from "../../core/testing";
import type { PetSaveRecord } from "../../data/save-record";
import { gamePage } from "../page-testing";
import { fakeServer, memoryStorage, tokenFor } from "../testing";

/**
 * Revision 3 is the baseline for both sides; tests raise the server's copy above it to make that
 * one newer.
 */
const BRINDLE: PetSaveRecord = {
  rosterId: "test-meadow",
  name: "Brindle",
  stage: 3,
  _serverStateRevision: 3,
};
const SAVE = "PATCH /api/pets/7/state";
const READ = "GET /api/pets/active?catchUp=1";

// The retry test spans minutes, which only fake timers make quick and exact.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A signed-in page with a pet, and a server that can be made unreachable. */
async function setUp() {
  // Read afresh on each request, so a test can change it midway.
  const server = { isThere: true, state: BRINDLE };
  const { fetch, sent } = fakeServer(({ method }) => {
    if (!server.isThere) return new TypeError("lost");
    return method === "GET" ? { id: 7, state: server.state } : {};
  });
  const storage = memoryStorage({ quenor_token: tokenFor(9) });
  const page = gamePage({ rosters: [testRoster()], storage, fetch, now: () => TEST_NOON });
  await page.loadServerPet({ id: 7, state: BRINDLE });
  // Lets work started by loading finish, so that its requests fall before `start` and are not
  // counted.
  await vi.advanceTimersByTimeAsync(0);
  page.lifecycle.install();
  const start = sent.length;
  const requests = () => sent.slice(start).map(({ method, path }) => `${method} ${path}`);
  // The flag has to change before the event, because the handler reads `hidden` to tell leaving
  // from returning.
  function turn(hidden: boolean): void {
    page.document.hidden = hidden;
    page.document.dispatchEvent(new Event("visibilitychange"));
  }
  return { ...page, server, requests, turn };
}

it("saves when hidden; when visible again, waits for that save and then catches up once", async () => {
  const { turn, requests, window, server, state } = await setUp();
  const pet = state.pet;
  turn(true);
  server.state = { ...BRINDLE, hunger: 1, _serverStateRevision: 4 };
  turn(false);
  // A second trigger while the first still waits for the save: the single READ below shows that
  // they were joined.
  window.dispatchEvent(new Event("online"));
  await vi.advanceTimersByTimeAsync(100);
  expect(requests()).toEqual([SAVE, READ]);
  // The newer state must be written into the existing object, since other code may hold a
  // reference to it.
  expect(state.pet).toBe(pet);
  expect(pet?.hunger).toBe(1);
});

it("keeps a local pet that is ahead of the server's copy", async () => {
  const { lifecycle, state } = await setUp();
  // The server still has revision 3, the same as this pet, so the fetched copy must not overwrite
  // these unsaved changes.
  if (state.pet) Object.assign(state.pet, { hunger: 1, isCleaning: true });
  await lifecycle.requestReconnect();
  expect(state.pet).toMatchObject({ hunger: 1, isCleaning: true });
});

it("loads a pet that has moved on, and keeps only its pending battle start", async () => {
  const { lifecycle, state, server } = await setUp();
  const battle = { adventureId: "meadow", areaIndex: 1, encounterIndex: 0 };
  if (state.pet) state.pet.pendingQuestBattleStart = battle;
  // Revision 9 is far past the local 3, so the server's state replaces the pet. The battle start
  // exists only locally and has to be carried over.
  server.state = { ...BRINDLE, hunger: 1, _serverStateRevision: 9 };
  await lifecycle.requestReconnect();
  expect(state.pet).toMatchObject({ hunger: 1, _serverStateRevision: 9, pendingQuestBattleStart: battle });
});

it("retries after 1, 3, 10 and then every 30 seconds while the page is visible", async () => {
  const { server, lifecycle, requests, turn } = await setUp();
  server.isThere = false;
  await lifecycle.requestReconnect();
  const times: number[] = [];
  // Advances one second at a time, so each retry can be dated to the second in which its request
  // appears.
  for (let second = 1; second <= 80; second += 1) {
    const before = requests().length;
    await vi.advanceTimersByTimeAsync(1000);
    if (requests().length > before) times.push(second);
  }
  // The delays add up: 1, 1 + 3 = 4, 4 + 10 = 14, then 30 more each time.
  expect(times).toEqual([1, 4, 14, 44, 74]);
  turn(true);
  // Lets the save made on hiding go out first, so that it is not mistaken for a retry.
  await vi.advanceTimersByTimeAsync(0);
  const before = requests().length;
  await vi.advanceTimersByTimeAsync(100_000);
  expect(requests()).toHaveLength(before);
});

it("releases control with the latest state on page exit", async () => {
  const { window, requests } = await setUp();
  window.dispatchEvent(new Event("pagehide"));
  await vi.advanceTimersByTimeAsync(0);
  // One request is expected: the exit sends no separate save before the release.
  expect(requests()).toEqual(["POST /api/device-sessions/controller/release"]);
});
