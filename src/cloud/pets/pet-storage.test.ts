/*
 * Runs a whole game page against an in-process test server to check what happens to the current
 * pet when another one takes its place. Each test opens its own page, then steers the shared
 * `network` object to delay or refuse requests. A second client on the same account plays the part
 * of another device.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { PASSWORD, testServer } from "../../../server/testing";
import { feedMeat } from "../../core/care/player-care";
import { buildRosterCatalog } from "../../core/catalogue/roster-catalogue";
import { buildInitialSave } from "../../core/saving/initial-save";
import { canonicalRosters } from "../../data/built-in/canonical-rosters";
import { pause } from "../../shared/pause";
import { gamePage, petOf } from "../page-testing";

const { rosters } = buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
let server: ReturnType<typeof testServer>;

beforeEach(() => {
  server = testServer();
});
afterEach(() => server.close());

/** A page that plays a Tuffip and has an egg in storage. */
async function openPage() {
  const other = await server.player("ada");
  const { id: eggId } = await server.give(other);
  // Given last, so this is the active pet that the page loads, while the egg stays in storage.
  const { id: petId } = await server.give(other, { name: "Tuffip", hunger: 1 });
  // The pattern matches only an empty string, and a request always holds at least a space, so
  // nothing fails until a test replaces it.
  const network = { delayMs: 0, fails: /^$/, status: 503, sent: [] as { request: string; body: string }[] };
  const page = gamePage({
    rosters,
    now: server.now,
    async fetch(path, init) {
      const request = `${init?.method} ${path}`;
      network.sent.push({ request, body: String(init?.body) });
      // Refused before the server sees it, so its data stays unchanged, though the request is
      // already logged in `sent`.
      if (network.fails.test(request)) return Response.json({ error: "Refused" }, { status: network.status });
      const response = await server.request(String(path), init);
      // The server has already acted by now, so the page learns of a change late.
      await pause(network.delayMs);
      return response;
    },
  });
  await page.cloudClient.login("ada", PASSWORD);
  await page.hydrateCloudSave();
  await page.loadGame();
  return { ...page, network, other, petId, eggId };
}
type Page = Awaited<ReturnType<typeof openPage>>;

const SWITCHES: [string, (page: Page) => Promise<unknown>][] = [
  ["waking", (page) => page.petStorage.wake(page.eggId)],
  ["viewing", (page) => page.petStorage.view(page.eggId)],
  ["storing", (page) => page.petStorage.store(page.petId)],
  [
    "hatching",
    (page) => page.createCloudPetFromState(buildInitialSave(rosters, "bazok-v1", {}, server.now())),
  ],
];

it("a pet that saves in every tick is never saved as the one being woken", async () => {
  const page = await openPage();
  page.network.delayMs = 500;
  feedMeat(petOf(page));
  // Ticks come faster than responses: with 200 ms against 500 ms, saves are requested while an
  // earlier request is still pending.
  const ticks = setInterval(() => void page.saveGame(true), 200);
  await page.petStorage.wake(page.eggId).finally(() => clearInterval(ticks));
  await page.saveGame(true);
  await vi.waitUntil(() => !page.isSaving(), 10_000);
  const eggSaves = page.network.sent.filter(
    ({ request }) => request === `PATCH /api/pets/${page.eggId}/state`,
  );
  // Every save sent to the egg's address must carry the name of the pet now in play. An empty list
  // would fail too, because the expected set has one entry.
  expect(new Set(eggSaves.map(({ body }) => JSON.parse(body).state.name))).toEqual(
    new Set([page.state.pet?.name]),
  );
  // Hunger began at 1 and the meal made it 2, so the last state of Tuffip reached the server
  // before the switch.
  expect(await page.petStorage.list()).toMatchObject([
    { stage: 0, isActive: true },
    { name: "Tuffip", state: { hunger: 2 } },
  ]);
}, 20_000);

// Four switches with two statuses each give eight cases.
it.each(SWITCHES.flatMap(([name, change]) => [503, 404].map((status) => [name, status, change] as const)))(
  "%s stops when the save fails with %i",
  async (_, status, change) => {
    const page = await openPage();
    const { pet } = page.state;
    Object.assign(page.network, { fails: /^PATCH/, status });
    await expect(change(page)).rejects.toThrow("Refused");
    expect(page.state).toMatchObject({ pet, isSwitchingPet: false });
    // Only PATCH is refused, so this list comes from the server. A length of 2 shows that hatching
    // added no third pet.
    expect(await page.cloudClient.listPets()).toMatchObject({ activePetId: page.petId, pets: { length: 2 } });
  },
);

it.each(SWITCHES)("the pet carries on when the server refuses %s", async (_, change) => {
  const page = await openPage();
  const { pet } = page.state;
  page.network.fails = /^POST/;
  await expect(change(page)).rejects.toThrow("Refused");
  // Compares identity: the same object must still be in play, not a rebuilt copy.
  expect(page.state.pet).toBe(pet);
  expect(page.session.getCurrentPetId()).toBe(page.petId);
});

it("a device conflict stops the switch; once the page only mirrors the pet, it may switch", async () => {
  const page = await openPage();
  await page.other.activatePet(page.petId);
  await expect(page.petStorage.wake(page.eggId)).rejects.toThrow("another device");
  await page.petStorage.wake(page.eggId);
  expect(page.state).toMatchObject({ pet: { stage: 0 }, isPlayedElsewhere: false });
});

it("storing saves the pet and leaves the page without one", async () => {
  const page = await openPage();
  // This meal is not saved explicitly, so the hunger of 2 expected below depends on `store`
  // sending it.
  feedMeat(petOf(page));
  await page.petStorage.store(page.petId);
  await page.petStorage.release(page.eggId);
  expect([page.state.pet, page.session.getCurrentPetId(), page.notices]).toEqual([null, null, ["storage"]]);
  // The array must match in length as well, so this also proves that the egg was released.
  expect(await page.petStorage.list()).toMatchObject([{ isActive: false, state: { hunger: 2 } }]);
});

it("listing follows a switch made on another device", async () => {
  const page = await openPage();
  await page.other.activatePet(page.eggId);
  await page.petStorage.list();
  // No load is requested here, so `list` itself must have brought the egg into play.
  expect(page.state.pet?.stage).toBe(0);
  expect(page.petStorage.storedPets()).toMatchObject([{ name: "Tuffip" }]);
});
