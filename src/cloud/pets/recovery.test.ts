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

/** A page whose next save is refused because the server has another copy, which it then reads. */
async function setUp(copy: PetSaveRecord | Error) {
  const server = { isStale: false };
  const { fetch, sent } = fakeServer(({ method }) => {
    if (method === "GET") return copy instanceof Error ? copy : { id: 7, state: copy };
    if (!server.isStale) return {};
    server.isStale = false;
    return Response.json({ error: "No", code: "STALE_PET_STATE" }, { status: 409 });
  });
  const storage = memoryStorage({ quenor_token: tokenFor(9) });
  const page = gamePage({ rosters: [testRoster()], storage, fetch, now: () => TEST_NOON });
  await page.playPet({ id: 7, state: BRINDLE });
  await vi.waitUntil(() => !page.isSaving());
  server.isStale = true;
  const start = sent.length;
  return { ...page, requests: () => sent.slice(start) };
}

it("takes the server's copy also when that is the older one, as after a restored backup", async () => {
  const { saveGame, play, requests } = await setUp({ ...BRINDLE, wins: 3, _serverStateRevision: 2 });
  if (play.pet) play.pet.trainingDifficulty = 2;
  expect(await saveGame(true)).toMatchObject({ id: 7 });
  expect(play.pet).toMatchObject({ wins: 3, trainingDifficulty: 2 });
  expect(requests().map(({ method }) => method)).toEqual(["PATCH", "GET", "PATCH"]);
  expect(requests().at(-1)?.body["state"]).toMatchObject({ wins: 3, trainingDifficulty: 2 });
});

it("leaves the creature as it is when the server cannot be reached", async () => {
  const { saveGame, play, getSaveFailure } = await setUp(new TypeError("lost"));
  const { pet } = play;
  expect(await saveGame(true)).toBeNull();
  expect(play.pet).toBe(pet);
  expect(getSaveFailure()).toMatchObject({ code: "STALE_PET_STATE" });
});
