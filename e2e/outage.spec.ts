/*
 * Breaks two things, the background picture during loading and the storage panel while offline,
 * and expects both to work once the connection is back, without a reload by the test.
 */
import { expect, test } from "@playwright/test";
import { Player, SPOTS } from "./player";
import { seedAccount } from "./seed";

test("what could not be loaded during an outage arrives after it", async ({ page, context, hasTouch }) => {
  test.skip(!hasTouch, "the phone covers it");
  await seedAccount(page, { pets: [{ name: "Torvanax", sleepMode: "manual" }] });
  const player = new Player(page, hasTouch);
  const scenery = /\/rosters\/.*\.png/;
  await page.route(scenery, (route) => route.abort());
  await page.goto("/");
  await player.waitForState({ screen: "GAME" }, 30_000);

  await context.setOffline(true);
  await page.click("#topbar-player-menu-button");
  await page.getByRole("menuitem", { name: "Storage" }).click();
  await expect(page.getByRole("alertdialog")).toContainText("cannot be reached");
  await page.getByRole("button", { name: "OK" }).click();

  // Lifted while still offline, so the picture can only arrive through a new request after the
  // connection returns.
  await page.unroute(scenery);
  const background = await player.read("gameplayBackground");
  await Promise.all([
    page.waitForResponse((response) => response.url().includes(background)),
    context.setOffline(false),
  ]);
  // In a browser that does not repeat the failed import, the first tap reloads the page instead.
  await expect(async () => {
    // Taps only from the home screen, because an earlier attempt may have opened the panel already
    // and a second tap would land inside it.
    if ((await player.read("screen")) === "GAME") await player.tap(SPOTS.storage);
    await player.waitForState({ screen: "CANVAS_STORAGE", canvasPanelLoading: "false" }, 3000);
  }).toPass({ timeout: 45_000 });
});
