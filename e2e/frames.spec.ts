/*
 * Follows device frames from unlocking to a saved choice, on one device and across two. The first
 * test hatches an egg, accepts the frame from its notice and signs in elsewhere to see it kept and
 * not announced again. The second previews a locked frame, buys another and sets a backdrop, then
 * reloads to see what was stored. In both, a preview changes the state before anything is saved.
 */
import { expect, test } from "@playwright/test";
import { Player } from "./player";
import { seedAccount } from "./seed";
import { chooseRows, expectRow, openSettings } from "./settings-panel";

test("a frame is earned by hatching, announced on one device, previewed and kept", async ({
  page,
  browser,
  hasTouch,
}) => {
  test.skip(hasTouch);
  test.slow();
  const player = new Player(page, hasTouch, { seesFrameNotices: true });
  const { username } = await seedAccount(page);
  await page.goto("/");
  await player.chooseEgg();
  // The notice waits for the egg to hatch.
  const notice = page.getByRole("dialog", { name: "FRAME UNLOCKED" });
  // The longer timeout covers the hatching itself.
  await expect(notice).toContainText("VERSION 1 GREY", { timeout: 40_000 });
  await page.getByRole("button", { name: "USE IN SETTINGS" }).click();
  // The notice has only opened a preview of the frame. It is saved by the Enter below, so the wait
  // for the response has to start before that key.
  await player.waitForState({ canvasFrameId: "bazok-v1-grey", frameId: "bazok-v1-grey" });
  const saved = page.waitForResponse("**/api/frames/selection");
  await page.keyboard.press("Enter");
  await saved;
  await expectRow(player, "FRAME", "VERSION 1 GREY");
  await page.close();

  const other = new Player(await browser.newPage(), hasTouch, { seesFrameNotices: true });
  await other.page.goto("/");
  // An empty list means that the server knows the notice was already shown on the first device.
  // The wait is set up before the sign-in that triggers the request.
  const reconciled = other.page.waitForResponse("**/api/frames/reconcile");
  await other.signIn(username);
  expect(await (await reconciled).json()).toMatchObject({ unpresentedFrameIds: [] });
  await other.waitForState({ screen: "GAME", frameId: "bazok-v1-grey" });
  expect([...player.errors, ...other.errors]).toEqual([]);
  await other.page.close();
});

test("a locked frame is previewed and bought, and a backdrop is darkened and kept", async ({
  page,
  hasTouch,
}) => {
  test.slow();
  const player = new Player(page, hasTouch);
  const use = page.locator("#frame-selector-use");
  // Reads the custom property from the inline style of the root element, so it returns a string
  // such as "0.4".
  const darkness = () =>
    page.evaluate(() => document.documentElement.style.getPropertyValue("--backdrop-darkness-opacity"));
  await seedAccount(page, { pets: [{ name: "Tuffip" }], bits: 5200 });
  await page.goto("/");
  await player.waitForState({ screen: "GAME" });
  await openSettings(player);

  await chooseRows(player, "DISPLAY", "FRAME");
  // The common frame comes first, so one step back wraps round to the end of the list. The locked
  // frame there can be previewed, and cancelling has to bring the common one back.
  await page.getByRole("button", { name: "Previous", exact: true }).click();
  await expect(page.locator("#frame-selector-access")).toHaveText("OWN ANY XELCORD ROSTER");
  await player.waitForState({ frameId: "xckd-xelcord-black", canvasFrameLocked: "true" });
  await page.getByRole("button", { name: "CANCEL" }).click();
  await player.waitForState({ frameId: "common", canvasPanelView: "" });

  await chooseRows(player, "FRAME");
  await expect(use).toBeVisible();
  // Four swipes of 50 pixels lead from position 1 to 5: upwards on the phone, to the left on the
  // desktop. Checking the position each time keeps a swipe from starting before the last one has
  // counted.
  for (const position of [2, 3, 4, 5]) {
    await page.mouse.move(200, 200);
    await page.mouse.down();
    await page.mouse.move(hasTouch ? 200 : 150, hasTouch ? 150 : 200);
    await page.mouse.up();
    await expect(page.locator("#frame-selector-position")).toHaveText(`${position} / 29`);
  }
  await expect(use).toHaveText("BUY 5,000 BITS");
  // The first press only buys. The frame is put to use by a second press of the same button.
  await use.click();
  await expect(page.locator("#frame-selector-access")).toHaveText("FRAME PURCHASED — PRESS USE FRAME");
  await use.click();

  await chooseRows(player, "BACKDROP");
  await page.getByRole("button", { name: "Next", exact: true }).click();
  await expect(page.locator("#frame-selector-name")).toHaveText("GRASSLANDS");
  await page.getByLabel("BACKDROP DARKNESS").fill("40");
  await expect.poll(darkness).toBe("0.4");
  await use.click();
  // The panel has to be gone before the reload, which then shows only what was kept. The 200
  // checked below is what remains of 5200 Bits after the 5000 for the frame.
  await expect(use).toBeHidden();

  await page.reload();
  await player.waitForState({ screen: "GAME", frameId: "bazok-v2-black", frameBackground: /Version 1/ });
  expect(await darkness()).toBe("0.4");
  await expect(page.locator("#app")).toContainText("200");
  expect(player.errors).toEqual([]);
});
