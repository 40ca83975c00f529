/*
 * Plays a page against a fake server that refuses one save with 409 and STALE_PET_STATE, then
 * checks how the page recovers. setUp loads Brindle at revision 9, lets any saving finish, and
 * only then arms the refusal, so that it meets the test's own saveGame call.
 */
import { expect, it, vi } from "vitest";
import { TEST_NOON, testRoster } from "../../core/testing";
import type { PetSaveRecord } from "../../data/save-record";
import { gamePage } from "../page-testing";
import { fakeServer, memoryStorage, tokenFor } from "../testing";

const BRINDLE: PetSaveRecord = {
  rosterId: "test-meadow",
  name: "Brindle",
  stage: 3,
  _serverStateRevision: 9,
};

/** A page whose next save is rejected as stale; the server then returns `copy`. */
async function setUp(copy: PetSaveRecord | Error) {
  const server = { isStale: false };
  const { fetch, sent } = fakeServer(({ method }) => {
    if (method === "GET") return copy instanceof Error ? copy : { id: 7, state: copy };
    if (!server.isStale) return {};
    // One refusal only, so the save sent after the recovery goes through.
    server.isStale = false;
    return Response.json({ error: "No", code: "STALE_PET_STATE" }, { status: 409 });
  });
  const storage = memoryStorage({ quenor_token: tokenFor(9) });
  const page = gamePage({ rosters: [testRoster()], storage, fetch, now: () => TEST_NOON });
  await page.loadServerPet({ id: 7, state: BRINDLE });
  // A save still running from the load would use up the refusal armed below.
  await vi.waitUntil(() => !page.isSaving());
  server.isStale = true;
  const start = sent.length;
  return { ...page, requests: () => sent.slice(start) };
}

it("adopts the server's copy even if it is older, as after restoring a backup", async () => {
  // Revision 2 is lower than the page's 9, yet its wins are taken. The difficulty changed on the
  // page survives and goes out with the second PATCH.
  const { saveGame, state, requests } = await setUp({ ...BRINDLE, wins: 3, _serverStateRevision: 2 });
  if (state.pet) state.pet.trainingDifficulty = 2;
  expect(await saveGame(true)).toMatchObject({ id: 7 });
  expect(state.pet).toMatchObject({ wins: 3, trainingDifficulty: 2 });
  expect(requests().map(({ method }) => method)).toEqual(["PATCH", "GET", "PATCH"]);
  expect(requests().at(-1)?.body["state"]).toMatchObject({ wins: 3, trainingDifficulty: 2 });
});

it("brings nothing from an earlier life of the same species", async () => {
  // The names match but changedAt differs, so isSameForm sees two lives and the local 500 is
  // dropped for the server's 5.
  const life = (day: number) => ({
    _serverCompetitiveIdentity: { changedAt: `2026-01-0${day}T00:00:00.000Z` },
  });
  const { saveGame, state } = await setUp({ ...BRINDLE, ...life(2), evolvedTime: 5, timeToEvolve: 60 });
  Object.assign(state.pet ?? {}, { ...life(1), evolvedTime: 500, timeToEvolve: 60 });
  await saveGame(true);
  expect(state.pet).toMatchObject({ ...life(2), evolvedTime: 5 });
});

it("keeps the local pet if the server is unreachable", async () => {
  const { saveGame, state, syncStatus } = await setUp(new TypeError("lost"));
  const { pet } = state;
  expect(await saveGame(true)).toBeNull();
  expect(state.pet).toBe(pet);
  expect(syncStatus()).toBe("Offline");
});
