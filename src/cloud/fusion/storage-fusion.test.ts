/*
 * Runs fusions from a game page against a test server, including answers that get lost on the way
 * back. `pageWithPartner` prepares an active pet and a stored partner, and the tests then compare
 * the page's pet with the server's list.
 */
import { afterEach, beforeEach, expect, it } from "vitest";
import { testServer } from "../../../server/testing";
import { rosters } from "../../core/fusion/testing";
import type { OfflinePlay } from "../offline/offline-play";
import { gamePage } from "../page-testing";

let server: ReturnType<typeof testServer>;
beforeEach(() => {
  server = testServer();
});
afterEach(() => server.close());

async function pageWithPartner({ lostResponses = [] as string[] } = {}) {
  const offline = { queueSnapshot: async () => ({ batchId: "1" }) };
  const page = gamePage({
    rosters,
    offline,
    now: server.now,
    // The request reaches the server before its answer is dropped, so the change has already
    // happened there. Each entry in `lostResponses` is lost once, in order: the second takes
    // effect only after the first has matched.
    async fetch(path, init) {
      const response = await server.request(String(path), init);
      if (!String(path).endsWith(lostResponses[0] ?? "none")) return response;
      lostResponses.shift();
      throw new TypeError("Failed to fetch");
    },
  });
  await page.cloudClient.register("ada", "ada@example.org", "correct horse");
  await server.give(page.cloudClient, { rosterId: "bazok-v2", name: "Heliorax" });
  const { id: petId } = await server.give(page.cloudClient, { name: "Torvanax" });
  await page.hydrateCloudSave();
  await page.loadGame();
  const [partner] = await page.petStorage.list();
  return {
    ...page,
    // Added to the shared `offline` object on demand, so that setting up the page runs without a
    // lease.
    lease: () => Object.assign(offline, { lease: { petId } as OfflinePlay["lease"] }),
    fuse: () => page.storageFusion.fuse(partner),
    names: async () => (await page.petStorage.list()).map(({ name }) => name),
  };
}

it("goes on playing and saving as the fused pet, with the care given just before", async () => {
  const page = await pageWithPartner();
  Object.assign(page.state.pet ?? {}, { hunger: 3 });
  expect(await page.fuse()).toMatchObject({
    source: { name: "Torvanax" },
    result: { name: "Aurothane", hunger: 3 },
  });
  const fused = page.state.pet;
  await page.ensureSaved();
  // The same object must stay in play, so saving may not swap the fused pet for a reloaded one.
  expect(page.state.pet).toBe(fused);
  expect(await page.names()).toEqual(["Aurothane"]);
});

it("succeeds although the response was lost", async () => {
  const page = await pageWithPartner({ lostResponses: ["kinvex"] });
  expect(await page.fuse()).toMatchObject({ source: { name: "Torvanax" }, result: { name: "Aurothane" } });
  expect([page.state.pet?.name, page.state.isSwitchingPet]).toEqual(["Aurothane", false]);
});

it("does not undo a fusion with the next save, if the reload failed too", async () => {
  // Losing the `pets/active` answer as well makes the recovery reload fail, so the page still
  // holds the old pet when it saves.
  const page = await pageWithPartner({ lostResponses: ["kinvex", "pets/active"] });
  await expect(page.fuse()).rejects.toThrow();
  await page.saveGame(true);
  expect(await page.names()).toEqual(["Aurothane"]);
  expect(page.state.pet?.name).toBe("Aurothane");
});

it("fails and keeps the partner when the pet may not evolve", async () => {
  const page = await pageWithPartner();
  page.lease();
  await expect(page.fuse()).rejects.toThrow("Kinvex was not confirmed");
  expect(page.state.pet?.name).toBe("Torvanax");
  // The failed fusion must leave both pets on the server.
  expect(await page.names()).toEqual(["Heliorax", "Torvanax"]);
});

it("refuses a fusion in the middle of a battle", async () => {
  const page = await pageWithPartner();
  // The busy pet gets no preview, so `fuse` rejects before it takes the pet out of play.
  Object.assign(page.state.pet ?? {}, { screen: "BATTLE" });
  await expect(page.fuse()).rejects.toThrow("Invalid Kinvex");
});
