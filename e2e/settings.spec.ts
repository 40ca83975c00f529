/*
 * Drives the settings panel through the helpers of settings-panel, which pick rows by what the
 * screen reader says, and checks the outcome in the game's state, on the server and after a
 * reload. The accounts are seeded before the game loads, so each test starts from a known pet, or
 * from none. The helpers work on the panel that is open, so `openSettings` comes first, and a
 * category has to be left before the next one is chosen.
 */
import { expect, test } from "@playwright/test";
import { DEFAULT_BACKGROUND_UNLOCK_KEY } from "../src/data/backgrounds";
import { Player } from "./player";
import { seedAccount } from "./seed";
import {
  chooseRows,
  expectRow,
  leaveCategory,
  openSettings,
  selectRow,
  tapSelectedRow,
} from "./settings-panel";

test("every setting, changed by keys or touch, survives a reload", async ({ page, hasTouch }) => {
  test.slow();
  const player = new Player(page, hasTouch);
  const { headers, read } = await seedAccount(page, { pets: [{ name: "Tuffip" }] });
  // The unlock is made before the game loads, so that the background picker can offer this
  // background later on.
  await page.request.post("/api/album/bazok-v2/unlocks", {
    headers,
    data: { speciesName: DEFAULT_BACKGROUND_UNLOCK_KEY },
  });
  await page.goto("/");
  await player.waitForState({ screen: "GAME" });
  await openSettings(player);

  // The first label opens the category, and the others are rows inside it. VOLUME is chosen twice
  // and then tapped on its left half, even in the run with keys; together the three steps must end
  // at the 30% expected after the reload.
  await chooseRows(player, "AUDIO", "MUTE", "VOLUME", "VOLUME");
  await tapSelectedRow(player, "left");
  await leaveCategory(player);
  await chooseRows(player, "DISPLAY", "BACKGROUND");
  await player.waitForState({ canvasPanelView: "background-picker", canvasBackgroundPeriod: "day" });
  await player.tap([88, 22]);
  await player.waitForState({ canvasBackgroundTheme: "roster:bazok-v2" });
  await player.tap([75, 87]);
  await leaveCategory(player);
  await chooseRows(player, "TIME & SLEEP", "SLEEP MODE", "HOUR");
  await expectRow(player, "CLOCK", "MANUAL");
  await leaveCategory(player);
  await chooseRows(player, "OMBRIX", "EVOLUTION MODE");
  await leaveCategory(player);
  await chooseRows(player, "MORE");
  await page.getByLabel("Developer Mode").check();
  await page.getByLabel("Frame", { exact: true }).selectOption("VERSION 1 RED");
  await player.waitForState({ frameId: "bazok-v1-red" });
  await page.getByLabel("View Mode").selectOption("Frameless");
  await page.getByRole("button", { name: "Save & Close" }).click();

  // Saving goes on in the background. Reloading before the server's copy has both modes could drop
  // the changes that the rest of the test looks for.
  const stored = async () => (await read("pets")).pets[0].state;
  await expect.poll(stored).toMatchObject({ sleepMode: "manual", gameClockMode: "manual" });
  await page.reload();
  await player.waitForState({ screen: "GAME" });
  await expect(page.locator("body")).toHaveClass(/frameless/);
  await openSettings(player);
  const expected = {
    AUDIO: { MUTE: "ON", VOLUME: "30%" },
    DISPLAY: { FRAME: "VERSION 1 RED", BACKGROUND: "VERSION 2" },
    "TIME & SLEEP": { CLOCK: "MANUAL", "SLEEP MODE": "MANUAL" },
    OMBRIX: { "EVOLUTION MODE": "MANUAL" },
  };
  // The outer keys are categories and the inner ones rows: for AUDIO it opens the category,
  // expects MUTE to be ON and VOLUME to be 30%, and leaves again.
  for (const [category, rows] of Object.entries(expected)) {
    await chooseRows(player, category);
    for (const [label, value] of Object.entries(rows)) await expectRow(player, label, value);
    await leaveCategory(player);
  }
  expect(await page.evaluate("transform('Nobody')")).toBe(false);
  // Both calls run in one expression: the first kills the pet, and the second finds nothing left
  // to kill.
  expect(await page.evaluate("[kill(), kill()]")).toEqual([true, false]);
  // Errors that mention 409 are tolerated here; any other one fails the test.
  expect(player.errors.filter((error) => !error.includes("409"))).toEqual([]);
});

test("the panel restarts the pet and logs out, each after one question", async ({ page, hasTouch }) => {
  test.skip(hasTouch);
  const player = new Player(page, hasTouch);
  await seedAccount(page, { pets: [{ name: "Tuffip" }] });
  await page.goto("/");
  // A stage from 1 to 9 means that the egg has hatched, so stage 0 after the reset is a real
  // change.
  await player.waitForState({ screen: "GAME", stage: /[1-9]/ });
  await openSettings(player);
  await chooseRows(player, "OMBRIX", "RESET EGG");
  // Enter has to wait for the question, or it could still act on the row beneath.
  await player.waitForState({ canvasPanelConfirm: "reset" });
  await page.keyboard.press("Enter");
  await player.waitForState({ screen: "GAME", stage: "0" });

  await openSettings(player);
  await chooseRows(player, "ACCOUNT", "LOGOUT");
  await player.waitForState({ canvasPanelConfirm: "logout" });
  await page.keyboard.press("Enter");
  await expect(page.getByRole("button", { name: "CONNECT" })).toBeVisible();
});

test("a player without a pet is never left with an empty screen", async ({ page, hasTouch }) => {
  test.skip(hasTouch);
  const player = new Player(page, hasTouch);
  await seedAccount(page);
  await page.goto("/");
  await player.waitForState({ screen: "WELCOME" });
  await openSettings(player);
  // This moves the selection without opening the category, so a single Escape leaves the settings.
  await selectRow(player, "MORE");
  await page.keyboard.press("Escape");
  await player.waitForState({ screen: "WELCOME" });

  await player.leaveWelcome();
  await page.keyboard.press("Enter");
  await player.waitForState({ screen: "ROSTER_SELECT" });
  await openSettings(player);
  // Escape does not return to the roster here but ends in the storage, which has something to show
  // without a pet.
  await page.keyboard.press("Escape");
  await player.waitForState({ screen: "CANVAS_STORAGE" });
});
