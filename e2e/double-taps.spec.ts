import { expect, type Page, test } from "@playwright/test";
import { trainingMenuLayout } from "../src/render/screens/training-menu";
import { middleOf, Player, SPOTS } from "./player";
import { seedAccount } from "./seed";

/** Taps twice, and keeps the page busy in between, as a slow phone does. Nothing waits for the page. */
async function doubleTap(page: Page, [x, y]: readonly [x: number, y: number], interval: number) {
  const touch = await page.context().newCDPSession(page);
  const tap = () =>
    Promise.all([
      touch.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [{ x, y }] }),
      touch.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] }),
    ]);
  const first = tap();
  const busy = page.evaluate(() => {
    const end = performance.now() + 1000;
    while (performance.now() < end);
  });
  await new Promise((resolve) => setTimeout(resolve, interval));
  await Promise.all([first, busy, tap()]);
}

test("on a busy phone, a double tap neither pays for a training nor deletes a pet", async ({
  page,
  hasTouch,
}) => {
  test.skip(!hasTouch);
  await seedAccount(page, { pets: [{ name: "Torvanax" }, { rosterId: "bazok-v2", name: "Heliorax" }] });
  const player = new Player(page, hasTouch, { isHasty: true });
  const requests: string[] = [];
  page.on("request", (request) => {
    const path = `${request.method()} ${new URL(request.url()).pathname}`;
    if (/DELETE|challenges/.test(path)) requests.push(path.replace(/\d+/, "#"));
  });
  await page.goto("/");
  await player.waitForState({ screen: "GAME" });

  await player.tap(SPOTS.training);
  const power = middleOf(trainingMenuLayout({ width: 96, height: 96 }).cards[0]);
  await doubleTap(page, await player.placeOf(power), 130);
  await expect(page.locator("#device-status")).toContainText("Level:");
  expect(requests).toEqual([]);
  await player.tap(SPOTS.outside);

  await page.click("#topbar-player-menu-button");
  await page.getByRole("menuitem", { name: "Storage" }).click();
  const card = page.locator("#pc-pet-list .cloud-card").nth(1);
  const { x, y, width, height } = (await card.getByRole("button", { name: "Delete" }).boundingBox())!;
  await doubleTap(page, [x + width / 2, y + height / 2], 520);
  const question = page.locator("#app-dialog-modal");
  await expect(question).toBeVisible();
  await expect(question).not.toHaveAttribute("data-unread");
  expect(requests).toEqual([]);

  // Once it has been read, a single tap answers it.
  await question.getByRole("button", { name: "Delete" }).tap();
  await expect.poll(() => requests).toEqual(["DELETE /api/pets/#"]);
  expect(player.errors).toEqual([]);
});
