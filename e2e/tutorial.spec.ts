/*
 * Follows the tutorial as a beginner on touch and desktop, and checks how it is left, resumed and
 * replayed. The game names the control it currently points at in tutorialTarget, and the tests
 * wait for that name before they act. Progress is read from the server, so what the canvas shows
 * and what is stored are checked separately.
 */
import { expect, type Page, test } from "@playwright/test";
import { Player, SPOTS, type Spot } from "./player";
import { seedAccount, withSeeder } from "./seed";
import { chooseRows, openSettings } from "./settings-panel";

const BACK: Spot = [10, 7];
/**
 * Mirrors BACK on a canvas 96 pixels wide: 96 - 10 = 86.
 */
const SKIP: Spot = [86, 7];
/** Awake at any hour. At night, the tutorial would otherwise only teach the player to put the pet to bed. */
const AWAKE_BEGINNER = { hunger: 2, strength: 2, wakeUpTimer: 3600 };

async function beginner(page: Page, hasTouch: boolean) {
  const player = new Player(page, hasTouch, { seesTutorial: true });
  const { headers, read, accountId } = await seedAccount(page, {
    pets: [{ name: "Fimmo", ...AWAKE_BEGINNER }],
  });
  // Sets the progress before the first visit, so that the page finds a tutorial still to be
  // started.
  await page.request.patch("/api/tutorial/progress", { headers, data: { status: "pending" } });
  await page.goto("/");
  await player.canvas.waitFor();
  await player.waitForState({ tutorialTarget: "pet" });
  const status = async () => (await read("tutorial/progress")).progress.status;
  return { player, accountId, status };
}

test("the tutorial leads through status, meat, play and training", async ({ page, hasTouch }) => {
  test.slow();
  const { player, accountId, status } = await beginner(page, hasTouch);
  // Touch uses the spot and ignores the key; the desktop does the reverse.
  const press = (spot: Spot, key = "Enter") => (hasTouch ? player.tap(spot) : page.keyboard.press(key));
  async function follow(tutorialTarget: string, spot: Spot): Promise<void> {
    // follow is also the first step after a new visit, when the canvas may not be there yet.
    await player.canvas.waitFor();
    await player.waitForState({ tutorialTarget }, 20_000);
    await press(spot);
  }

  // Taps something other than the target. The next step still expects "pet", so this must not
  // advance the tutorial.
  await player.tap(SPOTS.food);
  // The pet moves, so its position is read just before the tap: a petX of 30 gives 46.
  await follow("pet", [Number(await player.read("petX")) + 16, 48]);
  await player.waitForState({ screen: "STATUS" });
  await press([0, 0], "Escape");
  // The icon's left edge lies under BACK.
  await follow("icon:food", [25, 7]);
  await follow("menu:FOOD_MEAT", SPOTS.meat);
  // The beginner starts with a hunger of 2, so 3 shows that the meat was eaten.
  await player.waitForState({ hunger: "3", tutorialTarget: "icon:training" });
  await press(SPOTS.training);
  await follow("menu:ACTIVITY_PLAY", [48, 38]);
  await player.waitForState({ screen: "PLAY" });
  const isPlayed = page.waitForResponse((response) =>
    /complete-play/.test(response.request().postData() ?? ""),
  );
  // The server must have answered the finished play before the page is left below.
  await isPlayed;
  expect(await status()).toBe("active");

  // Leaves the game before its pet is replaced in the data. The new visit has another pet but
  // resumes at training, since progress belongs to the account.
  await page.goto("about:blank");
  withSeeder((seeder) => seeder.pet(accountId, { name: "Tuffip", ...AWAKE_BEGINNER }));
  await page.goto("/");
  await follow("icon:training", SPOTS.training);
  await player.waitForState({ tutorialTarget: "menu:ACTIVITY_TRAIN" });
  // Keys start on the play entry and must move down one; a tap reaches the training entry
  // directly.
  if (!hasTouch) await page.keyboard.press("ArrowDown");
  await press([48, 55]);
  await follow("menu:TRAINING_MODE", [48, 30]);
  await follow("menu:TRAINING_DIFFICULTY", [48, 50]);
  await expect.poll(status, { timeout: 30_000 }).toBe("completed");
  expect(player.errors).toEqual([]);
});

test("BACK lasts until the next visit, SKIP for good, and the settings replay", async ({
  page,
  hasTouch,
}) => {
  test.skip(!hasTouch);
  const { player, status } = await beginner(page, hasTouch);
  await player.tap(BACK);
  await player.waitForState({ tutorialTarget: "" });
  await page.reload();
  await player.canvas.waitFor();
  await player.waitForState({ tutorialTarget: "pet" });
  await player.tap(SKIP);
  // Polled, because the tap returns before the server has stored the new status.
  await expect.poll(status).toBe("skipped");

  await page.reload();
  await openSettings(player);
  await chooseRows(player, "HELP", "TUTORIAL");
  await player.waitForState({ tutorialTarget: "pet", tutorialReplay: "true" });
  // A replay must leave the stored status as it was.
  expect(await status()).toBe("skipped");
});

test("starting the tutorial from the settings does not end a battle", async ({ page, hasTouch }) => {
  test.skip(hasTouch, "the desktop covers it");
  await seedAccount(page, { pets: [{ name: "Torvanax", sleepMode: "manual" }] });
  const player = new Player(page, hasTouch);
  await page.goto("/");
  await player.waitForState({ screen: "GAME" }, 30_000);
  await player.tap(SPOTS.battle);
  await player.waitForState({ screen: "BATTLE_MODE_SELECT" });
  await page.keyboard.press("ArrowUp");
  for (const screen of ["BATTLE_SELECT", "QUEST_STAGE_SELECT", "ENEMY_SELECT", "BATTLE"]) {
    await page.keyboard.press("Enter");
    await player.waitForState({ screen });
  }
  await openSettings(player);
  await chooseRows(player, "HELP", "TUTORIAL");
  await player.waitForState({ screen: /^BATTLE/ });
});
