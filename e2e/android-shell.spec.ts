/*
 * Follows one simulated Android shell through the life of a release: no release, first start,
 * update, rollback and offline start. The steps share a page, a site and the ids of the published
 * releases, so each depends on the state left by the one before and none can run alone.
 */
import { expect } from "@playwright/test";
import {
  androidCalls,
  installAndroidBridge,
  SHELL_DEVICE_ID,
  START_UP_PAGE,
  shellOptions,
} from "./android-shell";
import { Player } from "./player";
import { askWorker, expectRunning, ON_PROBATION, releaseState, reopen, test } from "./release-site";
import { chooseRows, expectRow, leaveCategory, openSettings } from "./settings-panel";

test.use(shellOptions());
// Installed before each test navigates, because an init script only affects pages loaded after it.
test.beforeEach(({ context }) => installAndroidBridge(context));

test("the shell starts a verified release, updates, rolls back and starts offline", async ({
  page,
  context,
  site,
}) => {
  const player = new Player(page, false);
  await test.step("without a release, no game code is loaded", async () => {
    await page.goto(`${START_UP_PAGE}?client=android&other=1`);
    await expect(page.getByRole("alert")).toHaveText("The game did not start. No gameplay code was loaded.");
    const reason =
      "Release stable recusado: release-operation-failed — Stable release pointer is unavailable";
    // The comparison covers the whole list, so any additional call to the shell would fail it too.
    expect(await androidCalls(page)).toEqual([["reportIncompatibleRelease", `bootstrap-${reason}`]]);
  });

  const first = await site.publish();
  await test.step("the first release starts, with the shell's device id", async () => {
    // The release was published after the failed start, so a retry from the error page has to be
    // enough.
    await page.getByRole("button", { name: "Try again" }).click();
    await expectRunning(page, first);
    // The `client` parameter survives the start, while `other` is dropped.
    await expect(page).toHaveURL("/?client=android");
    // Starts listening before the sign-up that triggers the request; waiting only afterwards could
    // miss it.
    const listed = page.waitForRequest("/api/pets");
    await player.signUp("mira");
    expect((await listed).headers()["x-zelvo-device-id"]).toBe(SHELL_DEVICE_ID);
  });

  await test.step("the settings show the version and add the widget", async () => {
    await player.waitForState({ screen: "WELCOME" });
    await openSettings(player);
    await chooseRows(player, "ABOUT");
    await expectRow(player, "VERSION", `Version ${(await releaseState(page))?.activeGeneration}`);
    await leaveCategory(player);
    await chooseRows(player, "MOBILE", "ADD WIDGET");
    await expectRow(player, "ADD WIDGET", "ADDED");
  });

  site.retitle("Second");
  const second = await site.publish(ON_PROBATION);
  await test.step("a second release is staged, tried and committed", async () => {
    await page.reload();
    await page.locator(".update-toast-apply").click();
    await expectRunning(page, second, "candidate");
    // Polled, because the new release first runs as a candidate and its commit can come later.
    await expect
      .poll(() => releaseState(page))
      .toMatchObject({ activeReleaseId: second, previousReleaseId: first });
  });

  await test.step("a rejection soon after the commit rolls back", async () => {
    // Names the second release, which the previous step left active, so the worker has to return
    // to the first.
    const rejection = { type: "ZELVO_RELEASE_REJECT", releaseId: second, attemptId: "0".repeat(32) } as const;
    expect(await askWorker(page, rejection)).toMatchObject({ status: "rolled-back-active" });
    await reopen(page);
    await expectRunning(page, first);
  });

  await test.step("without a network, the game and a prefetched sound come from the cache", async () => {
    const sound = "/assets/Sounds/Death_Music.wav";
    // The sound has to be fetched into the cache while the site still runs; the last assertion
    // reads it offline.
    expect(await askWorker(page, { type: "ZELVO_RELEASE_PREFETCH", urls: [sound] })).toMatchObject({
      files: 1,
    });
    // Without Offline Play, a signed-in player gets no further than the request for their pet.
    await page.evaluate(() => localStorage.clear());
    // Stopping the server and cutting the network leave the cache as the only source.
    await site.stop();
    await context.setOffline(true);
    await page.goto(START_UP_PAGE);
    await expectRunning(page, first);
    expect(await page.evaluate(async (url) => (await fetch(url)).status, sound)).toBe(200);
  });
});
