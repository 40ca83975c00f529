/*
 * Sends pairs of quick taps as raw input events and checks that the second one does not act on
 * whatever the first has brought up or uncovered. One helper fixes the gap through the events' own
 * time stamps; the other lets real time pass while the page is blocked. The first test closes
 * windows this way, and the second watches the network for requests that would cost the player
 * something.
 */
import { expect, type Locator, type Page, test } from "@playwright/test";
import { statusWindowLayout } from "../src/panels/status/layout";
import { trainingMenuLayout } from "../src/render/screens/training-menu";
import { middleOf, Player, SPOTS } from "./player";
import { seedAccount } from "./seed";

/**
 * The box is measured in the viewport, as the raw input events expect. A control at x 10 that is
 * 20 wide gives 20. The control must be visible, or there is no box.
 */
async function centreOf(control: Locator): Promise<[x: number, y: number]> {
  const { x, y, width, height } = (await control.boundingBox())!;
  return [x + width / 2, y + height / 2];
}

/** Taps twice, and keeps the page busy in between, as a slow phone does. Nothing waits for the page. */
async function doubleTap(page: Page, [x, y]: readonly [x: number, y: number], interval: number) {
  // Raw protocol input skips Playwright's own checks that a target is visible and stable, which
  // would put time between the taps.
  const touch = await page.context().newCDPSession(page);
  const tap = () =>
    Promise.all([
      touch.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [{ x, y }] }),
      touch.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] }),
    ]);
  // The first tap is sent but not awaited, so the blocking loop can start right behind it. With an
  // interval of 130 the second tap goes out while the loop of 1000 ms still has most of its time
  // to run, and has to queue. Everything is awaited together at the end.
  const first = tap();
  const busy = page.evaluate(() => {
    const end = performance.now() + 1000;
    while (performance.now() < end);
  });
  await new Promise((resolve) => setTimeout(resolve, interval));
  await Promise.all([first, busy, tap()]);
}

/** Taps or clicks twice, 200 ms apart by the events' own time stamps, however long that takes. */
async function doubleTapExactly(page: Page, [x, y]: readonly [x: number, y: number], hasTouch: boolean) {
  const input = await page.context().newCDPSession(page);
  // The protocol counts in seconds, hence the division and the 0.2 for 200 ms.
  const start = Date.now() / 1000;
  for (const timestamp of [start, start + 0.2]) {
    if (hasTouch) {
      await input.send("Input.dispatchTouchEvent", {
        type: "touchStart",
        touchPoints: [{ x, y }],
        timestamp,
      });
      await input.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [], timestamp });
    } else {
      // Both presses carry a click count of 1, so they arrive as two single clicks.
      const click = { x, y, timestamp, button: "left", clickCount: 1 } as const;
      await input.send("Input.dispatchMouseEvent", { ...click, type: "mousePressed" });
      await input.send("Input.dispatchMouseEvent", { ...click, type: "mouseReleased" });
    }
  }
}

test("a double tap on an X presses nothing that it uncovers", async ({ page, hasTouch }) => {
  await seedAccount(page, { pets: [{ name: "Torvanax" }] });
  const player = new Player(page, hasTouch);
  await page.goto("/");
  await player.waitForState({ screen: "GAME" });

  // Over the settings icon.
  await player.tap(SPOTS.status);
  await player.waitForState({ screen: "STATUS" });
  const close = middleOf(statusWindowLayout({ width: 96, height: 96 }).close);
  await doubleTapExactly(page, await player.placeOf(close), hasTouch);
  await player.waitForState({ screen: "GAME" });

  // On a phone, over the button of the prize wheel.
  await page.click("#daily-reward-button");
  const reward = page.locator("#daily-reward-modal");
  // Waiting for the mark to go makes sure that the first tap can close the dialog.
  await expect(reward).not.toHaveAttribute("data-unread");
  await doubleTapExactly(page, await centreOf(page.locator("#daily-reward-close")), hasTouch);
  await expect(reward).toBeHidden();
  // No other dialog may be open either, which is how a second tap that got through would show.
  await expect(page.locator("dialog[open]")).toHaveCount(0);

  // A button that stays in its place counts every tap.
  await doubleTapExactly(page, await centreOf(page.getByLabel("A: next")), hasTouch);
  // This is the counterpart to the checks above: ignoring every quick second tap would pass those,
  // but would leave the device short of "Food".
  await expect(page.locator("#device-status")).toHaveText("Food");
});

test("on a busy phone, a double tap neither pays for a training nor deletes a pet", async ({
  page,
  hasTouch,
}) => {
  test.skip(!hasTouch);
  await seedAccount(page, { pets: [{ name: "Torvanax" }, { rosterId: "bazok-v2", name: "Heliorax" }] });
  const player = new Player(page, hasTouch, { isHasty: true });
  // Keeps only requests that delete something or concern challenges, with the first number masked:
  // a DELETE of /api/pets/17 is stored as "DELETE /api/pets/#".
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
  // The text shows that the first tap did its work, so the empty list after it means that the
  // second one started nothing.
  await expect(page.locator("#device-status")).toContainText("Level:");
  expect(requests).toEqual([]);
  await player.tap(SPOTS.outside);

  await page.click("#topbar-player-menu-button");
  await page.getByRole("menuitem", { name: "Storage" }).click();
  const card = page.locator("#pc-pet-list .cloud-card").nth(1);
  // The second tap lands where the Delete button was, by which time the question may already cover
  // it. The question must still be open afterwards, and nothing may have been sent.
  await doubleTap(page, await centreOf(card.getByRole("button", { name: "Delete" })), 520);
  const question = page.locator("#app-dialog-modal");
  await expect(question).toBeVisible();
  await expect(question).not.toHaveAttribute("data-unread");
  expect(requests).toEqual([]);

  // Once it has been read, a single tap answers it.
  await question.getByRole("button", { name: "Delete" }).tap();
  await expect.poll(() => requests).toEqual(["DELETE /api/pets/#"]);
  expect(player.errors).toEqual([]);
});
