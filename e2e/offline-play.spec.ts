/*
 * Plays through a day in which the connection fails in different ways, and checks that the server
 * ends up with what was done on the device. The steps form one story and depend on their order:
 * the lease is taken, play goes on without a network, syncs are cut off, the server hangs, the
 * lease expires, and at last the pet is released. Progress is seen from three sides: the page, the
 * device's own database, and a second device that asks the server directly. The helpers before the
 * test do the playing and inject the faults.
 */
import { type BrowserContext, expect, type Page } from "@playwright/test";
import { foodMenuLayout } from "../src/render/screens/food-menu";
import { installAndroidBridge, START_UP_PAGE, shellOptions } from "./android-shell";
import { middleOf, Player, SPOTS } from "./player";
import { askWorker, expectRunning, ON_PROBATION, test } from "./release-site";
import { seedAccount, withSeeder } from "./seed";
import { chooseRows, leaveCategory, openSettings } from "./settings-panel";
import { finishEasyTraining, startEasyTraining } from "./training";

const size = { width: 96, height: 96 };
const TIMEOUT_MS = 60_000;
const ADVENTURE = "alien-little-shadow";

test.use(shellOptions());
test.beforeEach(({ context }) => installAndroidBridge(context));

async function feed(player: Player, hunger: number): Promise<void> {
  await player.tap(SPOTS.food);
  await player.waitForState({ screen: "FOOD_SELECT" });
  await player.tap(middleOf(foodMenuLayout(size).rows.meat));
  // Eating has to finish first; the poll then waits until the device has stored the meal, which a
  // later reload depends on.
  await player.waitForState({ hunger: String(hunger), currentAction: "WALKING" }, TIMEOUT_MS);
  await expect.poll(() => storedHunger(player.page)).toBe(hunger);
}

async function train(player: Player): Promise<void> {
  await player.tap(SPOTS.training);
  await startEasyTraining(player);
  await finishEasyTraining(player, TIMEOUT_MS);
  await player.waitForState({ screen: "GAME", currentAction: "WALKING" }, TIMEOUT_MS);
}

async function playStory(player: Player): Promise<void> {
  const { keyboard } = player.page;
  await player.tap(SPOTS.battle);
  await player.waitForState({ screen: "BATTLE_MODE_SELECT" });
  await keyboard.press("ArrowUp");
  await expect(async () => {
    // A press that comes too early prolongs the wait, so that pressing on would never get there.
    await expect(player.canvas).not.toHaveAttribute("data-unread");
    await keyboard.press("Enter");
    // A short wait: a press that only moves the story along fails here and makes the loop press
    // again.
    await player.waitForState({ screen: "QUEST_ENCOUNTER" }, 300);
  }).toPass({ intervals: [0], timeout: TIMEOUT_MS });
  await player.pressUntil("screen", "QUEST_STAGE_SELECT");
  await expect(async () => {
    // Looks before pressing, so that no Escape is sent once the main screen is back.
    if ((await player.read("screen")) !== "GAME") await keyboard.press("Escape");
    await player.waitForState({ screen: "GAME" }, 300);
  }).toPass({ intervals: [0] });
}

/** Reads the one record of a store on the device, after writing `changes` into it. */
function deviceRecord(page: Page, name: "leases" | "snapshots", changes?: object) {
  return page.evaluate(
    async ({ name, changes }) => {
      const resultOf = <Result>(request: IDBRequest<Result>) =>
        new Promise<Result>((resolve) => request.addEventListener("success", () => resolve(request.result)));
      const database = await resultOf(indexedDB.open("zelvo-offline-v1"));
      const transaction = database.transaction(name, "readwrite");
      const [record] = await resultOf(transaction.objectStore(name).getAll());
      // Has to follow the read directly: a transaction commits by itself once nothing is pending,
      // and a put after that would throw. The caller still gets the record as it was before the
      // changes.
      if (changes) transaction.objectStore(name).put({ ...record, ...changes });
      await new Promise((resolve) => transaction.addEventListener("complete", resolve));
      return record;
    },
    { name, changes },
  );
}

const storedHunger = async (page: Page) => (await deviceRecord(page, "snapshots")).state.hunger;

/** The page's next sync reaches the server, but its response is lost or never arrives. */
function breakNextSync(page: Page, fault: "lost" | "hangs"): Promise<void> {
  return page.evaluate((fault) => {
    const send = window.fetch;
    window.fetch = async (url, init) => {
      if (!String(url).endsWith("/sync")) return send(url, init);
      // Puts the real function back first, so only one sync is hit and later ones go through.
      window.fetch = send;
      await send(url, init);
      // Never settles, so the page stays in the middle of its sync until it is closed.
      if (fault === "hangs") await new Promise(() => {});
      throw new TypeError("Failed to fetch");
    };
  }, fault);
}

async function openApp(
  context: BrowserContext,
  releaseId: string,
  missing: string[],
  role = "active",
): Promise<Player> {
  const player = new Player(await context.newPage(), false);
  // Registered before the first navigation, to catch messages from the start-up too. The caller's
  // list collects them across pages.
  player.page.on("console", (message) => {
    if (/^(?:Failed to load (?:asset|sound)|Battle skills could not)/.test(message.text()))
      missing.push(message.text());
  });
  await player.page.goto(`${START_UP_PAGE}?client=android`);
  await expectRunning(player.page, releaseId, role);
  await player.waitForState({ screen: "GAME" }, TIMEOUT_MS);
  return player;
}

test("a day without a connection loses nothing", async ({ page, context, request, site }) => {
  test.setTimeout(5 * TIMEOUT_MS);
  const pet = {
    ...({ rosterId: "alien-crossover", name: "Jessal Child", sleepMode: "manual" } as const),
    hunger: 0,
    questAdventureId: ADVENTURE,
    questAdventureProgress: { "alien-incident-records": [1] },
  };
  const { headers, petIds } = await seedAccount(page, { pets: [pet], bits: 777 }, site.dataFolder);
  // The same account under another device id, so that the server can hold the lease against it.
  const otherDevice = { headers: { ...headers, "X-Zelvo-Device-Id": "laptop" } };
  // This request context is separate from the browser's, so it still reaches the server while the
  // page is offline.
  const stored = async () => (await (await request.get("/api/pets/active", otherDevice)).json()).state;
  // Writes back the state just read, so a save that is let through brings no change of its own.
  const saveElsewhere = async () =>
    request.patch(`/api/pets/${petIds[0]}/state`, { ...otherDevice, data: { state: await stored() } });
  const expectStored = (fields: Record<string, unknown>) =>
    expect.poll(stored, { timeout: TIMEOUT_MS }).toMatchObject(fields);

  const release = await site.publish();
  let update = "";
  const missing: string[] = [];
  let player = await openApp(context, release, missing);
  // A function, because player is replaced when the app is opened again.
  const syncStatus = () => player.page.locator("#cloud-sync");

  await test.step("turning it on locks out other devices", async () => {
    await openSettings(player);
    await chooseRows(player, "MOBILE", "OFFLINE PLAY");
    await expect(syncStatus()).toHaveText("Offline", { timeout: TIMEOUT_MS });
    await leaveCategory(player);
    await player.page.keyboard.press("Escape");
    await player.waitForState({ screen: "GAME" });
    expect(await (await saveElsewhere()).json()).toMatchObject({ code: "PET_OFFLINE_LEASED" });
  });

  await test.step("care and training survive a reload without a network, also with an update waiting", async () => {
    site.retitle("Update");
    // Staged but not yet running: the reload below has to work with a second release waiting,
    // which takes over in the next step.
    update = await site.publish(ON_PROBATION);
    const check = { type: "ZELVO_RELEASE_CHECK", cohortSeed: "seed-1" } as const;
    expect(await askWorker(player.page, check)).toMatchObject({ status: "staged" });
    await context.setOffline(true);
    await train(player);
    await playStory(player);
    await feed(player, 1);
    await player.page.reload();
    await player.waitForState({ screen: "GAME", hunger: "1", energy: "19" }, TIMEOUT_MS);
    await expect(player.page.locator("#topbar-bits")).toHaveText("777");
    // The network is off, so this sound can only come from what was stored on the device.
    expect(await player.page.evaluate("fetch('/assets/Sounds/Death_Music.wav').then((r) => r.ok)")).toBe(
      true,
    );
    expect(missing).toEqual([]);
  });

  // One easy training counts as two.
  const progress = { energy: 19, trainingCount: 2, questAdventureProgress: { [ADVENTURE]: [1, 0, 0] } };
  await test.step("the page is closed during the sync", async () => {
    // The server stores the sync, but the page never hears of it. The reopened app may therefore
    // send the same work again, and trainingCount must still be 2 and not 4.
    await breakNextSync(player.page, "hangs");
    await context.setOffline(false);
    await expectStored({ hunger: 1 });
    await player.page.close();
    player = await openApp(context, update, missing, "candidate");
    await expectStored({ ...progress, hunger: 1 });
  });

  await test.step("the response is lost", async () => {
    await context.setOffline(true);
    await feed(player, 2);
    await breakNextSync(player.page, "lost");
    await context.setOffline(false);
    await expectStored({ ...progress, hunger: 2 });
    await expect(syncStatus()).toHaveAttribute("data-sync", "local");
  });

  await test.step("the game starts from the device although the server never answers", async () => {
    site.setHanging(true);
    // Waits only for the commit, as the load event may not come while requests hang.
    await player.page.reload({ waitUntil: "commit", timeout: TIMEOUT_MS });
    await player.waitForState({ screen: "GAME", hunger: "2" }, TIMEOUT_MS);
    site.setHanging(false);
    await expect(syncStatus()).toHaveAttribute("data-sync", "local", { timeout: TIMEOUT_MS });
  });

  await test.step("the lease expires meanwhile", async () => {
    await context.setOffline(true);
    await feed(player, 3);
    // The lease expires on both sides, here on the device and next in the server's table. The meal
    // comes before that, so work done under the old lease is what has to survive.
    await deviceRecord(player.page, "leases", { expiresAt: new Date(0).toISOString() });
    withSeeder((_, database) => database.run("UPDATE offline_leases SET expires_at = 0"), site.dataFolder);
    await player.page.reload();
    await player.page.getByRole("alertdialog", { name: "Offline Play Expired" }).waitFor();
    await player.page.click("#app-dialog-confirm");
    // Resuming without a connection must be refused. Once that dialog is confirmed nothing more is
    // clicked, so reconnecting alone has to end the pause.
    await player.page.click("#topbar-paused");
    await expect(player.page.getByRole("alertdialog")).toContainText("Reconnect before resuming the game.");
    await player.page.click("#app-dialog-confirm");
    await context.setOffline(false);
    await player.waitForState({ paused: "false" }, TIMEOUT_MS);
    await expectStored({ ...progress, hunger: 3 });
  });

  await test.step("turning it off frees the pet", async () => {
    await openSettings(player);
    await chooseRows(player, "MORE");
    await player.page.locator("#offline-play-help").waitFor();
    await player.page.click("#btn-offline-play");
    await expect(player.page.locator("#offline-play-status")).toHaveText("OFF", { timeout: TIMEOUT_MS });
    await player.page.close();
    await request.get("/api/pets/active?catchUp=1", otherDevice);
    // The same save that was refused with PET_OFFLINE_LEASED now has to return the state,
    // including the training and the meals from offline.
    expect((await (await saveElsewhere()).json()).state).toMatchObject({ ...progress, hunger: 3 });
  });
});
