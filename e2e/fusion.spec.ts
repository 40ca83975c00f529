/*
 * Fuses two pets by several routes and interrupts each at an awkward moment: a request that never
 * arrives, a response that is lost, a server killed halfway, and a reload during a battle. The
 * checks ask the server which pets exist, or watch the pet on screen, so that a failure may
 * neither lose a pet nor leave half a fusion. The test with the killed server uses requests alone;
 * the others play through the page.
 */
import { expect, test } from "@playwright/test";
import type { ListedPet } from "../src/cloud/client/responses";
import { storageGridLayout } from "../src/panels/storage/layout";
import { subScreenLayout } from "../src/render/widgets/image-menus";
import { middleOf, PASSWORD, Player, SPOTS, type Spot } from "./player";
import { seedAccount, withSeeder } from "./seed";
import { startServer } from "./server-process";

const BATTLE_TIMEOUT_MS = 90_000;
const KINVEX_BUTTON: Spot = [48, 51];
const LEAD = { name: "Torvanax" };
const PARTNER = { rosterId: "bazok-v2", name: "Heliorax" };

test("two pets become one, although the first request fails", async ({ page, hasTouch }) => {
  test.skip(hasTouch, "the desktop covers it");
  test.setTimeout(120_000);
  const { read } = await seedAccount(page, { pets: [LEAD, PARTNER] });
  const player = new Player(page, hasTouch);
  const names = async () => (await read("pets")).pets.map((pet: { name: string }) => pet.name);
  // Runs from the storage screen up to the confirmation and is used for both attempts, so a failed
  // one has to lead back to a loaded storage screen. Each tap waits for the state that the one
  // before it brings.
  async function fuse(): Promise<void> {
    await player.waitForState({ screen: "CANVAS_STORAGE", canvasPanelLoading: "false" });
    await player.tap(SPOTS.firstSlot);
    await player.waitForState({ canvasPanelConfirm: "actions" });
    await player.tap(KINVEX_BUTTON);
    await player.waitForState({ canvasPanelConfirm: "kinvex" });
    await player.tap(middleOf(storageGridLayout({ width: 96, height: 96 }).confirmation.yes));
  }
  await page.goto("/");
  await player.waitForState({ screen: "GAME" });
  await player.tap(SPOTS.storage);

  await page.route("**/complete-kinvex", (route) => route.abort(), { times: 1 });
  await fuse();
  // The pet on screen must not change before the server has agreed, and the list read next shows
  // that both pets still exist.
  await player.waitForState({ canvasPanelError: /CANNOT BE REACHED/, petName: "Torvanax" });
  expect(await names()).toEqual(["Heliorax", "Torvanax"]);
  player.errors.length = 0;

  await fuse();
  await player.waitForState({ screen: "STORAGE_KINVEX" });
  await player.tap(SPOTS.battle);
  await player.waitForState({ screen: "GAME", petName: "Aurothane" }, BATTLE_TIMEOUT_MS);
  expect(await names()).toEqual(["Aurothane"]);
  expect(player.errors).toEqual([]);
});

test("the storage dialog fuses too, although the response is lost", async ({ page, hasTouch }) => {
  test.skip(hasTouch, "the desktop covers it");
  await seedAccount(page, { pets: [LEAD, PARTNER] });
  const player = new Player(page, hasTouch);
  await page.goto("/");
  await player.waitForState({ screen: "GAME" });
  // The request is let through and only its answer is dropped. The server has fused the pets by
  // then, so the page has to find that out despite what looks like a failed connection.
  await page.route("**/complete-kinvex", (route) => route.fetch().then(() => route.abort()));
  await page.click("#topbar-player-menu-button");
  await page.getByRole("menuitem", { name: "Storage" }).click();
  await page
    .locator(".cloud-card", { hasText: "Kinvex -> Aurothane" })
    .getByRole("button", { name: "Kinvex" })
    .click();
  await page.getByRole("button", { name: "Fuse" }).click();
  await player.waitForState({ screen: "STORAGE_KINVEX", petName: "Aurothane" });
  await expect(page.locator("#pc-modal")).toBeHidden();
});

test("a server killed while fusing leaves both pets of a pair, or the fused one", async ({
  hasTouch,
  request,
}) => {
  test.skip(hasTouch, "this test does not use a browser");
  // Both servers are started on this folder, so the second one sees exactly what the first had
  // stored when it was killed.
  const folder = test.info().outputPath("data");
  const first = await startServer({ ZELVO_DATA: folder });
  const email = "fuser@example.org";
  const account = { username: "fuser", email, emailConfirmation: email, password: PASSWORD };
  const { token } = await (await request.post(`${first.url}/api/auth/register`, { data: account })).json();
  const headers = { Authorization: `Bearer ${token}` };
  // Prepares 30 separate pairs, so that plenty of fusions are still to come when the kill happens
  // after the fifth.
  const pairs = withSeeder(
    ({ pet }) =>
      Array.from({ length: 30 }, () => ({ petId: pet(1, LEAD).id, storedPetId: pet(1, PARTNER).id })),
    folder,
  );

  // Counts the fusions whose answer arrived. The server may have finished one more without being
  // able to say so, which makes this a lower bound.
  let acknowledged = 0;
  // Works through the pairs one at a time, so the first ones in the list are those acknowledged.
  // The random delay of under 10 ms moves the kill to a different point from run to run.
  const fuseAll = async () => {
    for (const { petId, storedPetId } of pairs) {
      await request.post(`${first.url}/api/pets/${petId}/activate`, { headers });
      // The kill comes at some point of the next fusions.
      if (acknowledged === 5) setTimeout(() => first.stop("SIGKILL"), 10 * Math.random());
      const data = { storedPetId, targetName: "Aurothane" };
      // An error status throws here, so the count below only grows for fusions that succeeded.
      await request.post(`${first.url}/api/pets/${petId}/complete-kinvex`, {
        headers,
        data,
        failOnStatusCode: true,
      });
      acknowledged += 1;
    }
  };
  // The kill breaks off a request in progress, and that rejection is expected.
  await fuseAll().catch(() => {});
  // Awaited this time, unlike in the timer, so that the next server does not start before this has
  // been dealt with.
  await first.stop("SIGKILL");

  const { url, stop } = await startServer({ ZELVO_DATA: folder });
  const { pets }: { pets: ListedPet[] } = await (await request.get(`${url}/api/pets`, { headers })).json();
  await stop();
  // A pet that no longer exists gives an empty name. A fused pair thus becomes "Aurothane" after
  // trimming and an untouched one "Torvanax Heliorax"; a lost partner would leave "Torvanax"
  // alone, which matches neither.
  const nameOf = (id: number) => pets.find((pet) => pet.id === id)?.name ?? "";
  const left = pairs.map(({ petId, storedPetId }) => `${nameOf(petId)} ${nameOf(storedPetId)}`.trim());
  // Without this, a run that broke off early would pass with nothing fused.
  expect(acknowledged).toBeGreaterThanOrEqual(5);
  // With 7 acknowledged, the first 7 pairs must be fused after the restart. The rest may be in
  // either state, but in no third one.
  expect(left.slice(0, acknowledged)).toEqual(Array(acknowledged).fill("Aurothane"));
  for (const names of left) expect(["Aurothane", "Torvanax Heliorax"]).toContain(names);
});

test("a pet recruits a Friend, fights fused with it across a reload, and returns to its own form", async ({
  page,
  hasTouch,
}) => {
  test.skip(!hasTouch, "the phone covers it");
  test.setTimeout(240_000);
  const { action, nav } = subScreenLayout({ width: 96, height: 96 });
  const { read } = await seedAccount(page, {
    pets: [{ rosterId: "wendal", name: "Crestel Regal", sleepMode: "manual" }],
  });
  const player = new Player(page, hasTouch);
  // Starts from the game screen and presses Enter once for each screen named, waiting for it to
  // appear. The list must therefore give every screen on the way, in order.
  async function openQuests(...screens: string[]): Promise<void> {
    await player.tap(SPOTS.battle);
    await player.waitForState({ screen: "BATTLE_MODE_SELECT" });
    await page.keyboard.press("ArrowUp");
    for (const screen of screens) {
      await page.keyboard.press("Enter");
      await player.waitForState({ screen });
    }
  }
  await page.goto("/");
  await player.waitForState({ screen: "GAME" });

  await openQuests("WENDAL_EVENT", "BATTLE");
  await player.waitForState({ screen: "GAME", wins: "1", energy: "19" }, BATTLE_TIMEOUT_MS);

  await openQuests(
    "BATTLE_SELECT",
    "QUEST_MAP_SELECT",
    "QUEST_STAGE_SELECT",
    "ENEMY_SELECT",
    "WENDAL_FORM_SELECT",
  );
  await player.tap(middleOf(nav.next));
  await player.waitForState({ wendalBattleFormName: "Crestel X2" });
  await player.tap(middleOf(action));
  // The same state is awaited before and after the reload, so the battle has to come back with the
  // fused form and not with the pet's own.
  const fused = { screen: "BATTLE", battleFusion: "ombriquorl", petName: "Crestel X2" };
  await player.waitForState(fused);
  await page.reload();
  await player.waitForState(fused);
  // Only the number of battles is checked and not the wins, so the test holds whichever way this
  // fight ends. The energy falls from 19 to 17.
  const restored = { petName: "Crestel Regal", wendalActiveBattleForm: "", battles: "2", energy: "17" };
  await player.waitForState(restored, BATTLE_TIMEOUT_MS);

  expect((await read("pets/active")).state).toMatchObject({
    name: "Crestel Regal",
    battles: 2,
    wendalFriends: ["Drumbler"],
  });
  // Polled, because the album entry may be stored later than the end of the battle.
  await expect.poll(async () => (await read("album/wendal")).unlocks).toContain("Crestel X2");
  expect(player.errors).toEqual([]);
});
