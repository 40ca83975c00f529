/*
 * Checks two ways of showing the pet's screen: a small picture-in-picture window that must keep
 * the game going while its tab is hidden, and a phone screen that can be zoomed with two fingers.
 * In the first test one `Player` drives the tab and another the small window, and the tab's frames
 * are stopped and later restored by hand. In the second, raw touch events make the pinch.
 */
import { expect, test } from "@playwright/test";
import { Player, SPOTS } from "./player";
import { seedAccount } from "./seed";

const PETS = [{ name: "Fimmo", hunger: 2 }];

test("the pet lives on in the small window while the tab is hidden", async ({ page, context, hasTouch }) => {
  test.skip(hasTouch);
  const player = new Player(page, hasTouch);
  await seedAccount(page, { pets: PETS });
  await page.goto("/");
  await player.canvas.waitFor();
  // Waiting for the new page starts together with the click, because the window could open before
  // a later wait began.
  const [small] = await Promise.all([context.waitForEvent("page"), page.click("#btn-pip")]);
  const watcher = new Player(small, false);
  await expect(watcher.canvas).toBeVisible();
  // A second click must not open another window, so the count stays at the tab and its one small
  // window.
  await page.click("#btn-pip");
  expect(context.pages()).toHaveLength(2);

  // Under test a tab is never really hidden, so take away what a hidden one loses.
  await page.evaluate(() => {
    // The own property hides the browser's getter and is configurable so that it can be deleted
    // later. The original frame function is kept as `ownFrames`, and the event comes last so that
    // its listeners already find the tab hidden.
    Object.defineProperty(document, "hidden", { value: true, configurable: true });
    Object.assign(window, { ownFrames: requestAnimationFrame, requestAnimationFrame: () => 0 });
    document.dispatchEvent(new Event("visibilitychange"));
  });
  // The tap is repeated until the food screen opens, but just from the GAME screen, so that a
  // retry does not tap inside the food screen.
  await expect(async () => {
    if ((await watcher.read("screen")) === "GAME") await watcher.tap(SPOTS.food);
    expect(await watcher.read("screen")).toBe("FOOD_SELECT");
  }).toPass();
  await small.keyboard.press("Enter");
  await watcher.waitForState({ hunger: "3", currentAction: "EATING" });
  await expect(watcher.canvas).not.toHaveAttribute("data-current-action", "EATING", { timeout: 15_000 });

  // Deleting the property brings the browser's own getter back, and the tab gets its frames again
  // before the window closes.
  await page.evaluate(
    "delete document.hidden; requestAnimationFrame = ownFrames; documentPictureInPicture.window.close()",
  );
  await player.waitForState({ hunger: "3" });
  await player.tap(SPOTS.status);
  await player.waitForState({ screen: "STATUS" });
  expect(player.errors).toEqual([]);
});

test.describe("on a narrow phone", () => {
  test.use({ viewport: { width: 390, height: 700 }, deviceScaleFactor: 3 });

  test("the screen starts large, and a pinch zooms for good without tapping", async ({
    page,
    context,
    hasTouch,
  }) => {
    test.skip(!hasTouch);
    const player = new Player(page, hasTouch);
    await seedAccount(page, { pets: PETS });
    await page.goto("/");
    await player.canvas.waitFor();
    const box = async () => (await player.canvas.boundingBox())!;
    const { x, y, width } = await box();
    expect(Math.round(width)).toBe(288);

    const touch = await context.newCDPSession(page);
    // The first finger rests on the status icon, so a pinch mistaken for a tap would leave the
    // GAME screen.
    const onStatusIcon = { id: 0, x: x + 48, y: y + 24 };
    const second = (distance: number) => ({ id: 1, x: onStatusIcon.x + distance, y: onStatusIcon.y });
    await touch.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [onStatusIcon] });
    await touch.send("Input.dispatchTouchEvent", {
      type: "touchStart",
      touchPoints: [onStatusIcon, second(200)],
    });
    await touch.send("Input.dispatchTouchEvent", {
      type: "touchMove",
      touchPoints: [onStatusIcon, second(240)],
    });
    await touch.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
    // The fingers move from 200 to 240 pixels apart, a factor of 1.2: 288 becomes 345.6, which
    // rounds to 346.
    await expect.poll(async () => Math.round((await box()).width)).toBe(346);
    expect(await player.read("screen")).toBe("GAME");

    await page.reload();
    await player.canvas.waitFor();
    expect(Math.round((await box()).width)).toBe(346);
  });
});
