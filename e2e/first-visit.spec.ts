/*
 * Limits how much is downloaded before the first useful moment, and checks that start-up survives
 * single failed requests. The first two tests measure a load up to a marker and compare both its
 * size and its list of addresses. The others abort or fail one kind of request and then expect the
 * page to carry on.
 */
import { expect, test } from "@playwright/test";
import { newName, Player } from "./player";
import { seedAccount } from "./seed";
import { FIRST_FRAME, measureTransfer, SIGN_IN_READY } from "./transfer";

const MAX_BYTES_BEFORE_SIGN_IN = 150_000;
const MAX_BYTES_BEFORE_FIRST_FRAME = 500_000;

test("the sign-in can be used after at most 150 KB", async ({ page }) => {
  const { bytes, files } = await measureTransfer(page, SIGN_IN_READY);
  await expect(page.locator("#auth-username")).toBeEditable();
  // One address per line lets the patterns with the m flag match at the end of each, and the same
  // text explains a failed size check.
  const urls = files.map(({ url }) => url).join("\n");
  expect(urls).toMatch(/\.js$/m);
  expect(urls).not.toContain("runtime-graphics");
  expect(bytes, urls).toBeLessThanOrEqual(MAX_BYTES_BEFORE_SIGN_IN);
});

test("a returning player sees the pet after at most 500 KB, and the rest follows", async ({ page }) => {
  await seedAccount(page, { pets: [{ name: "Tuffip" }] });
  const deferred = [/\.wav$/m, /canonical-battle-skills/, /\/Skills\//];
  // The waits are set up before the page loads and awaited at the end. Together with the checks in
  // between they show that these files do come, but after the first frame.
  const requested = deferred.map((url) => page.waitForRequest(url));
  const { bytes, files } = await measureTransfer(page, FIRST_FRAME);
  const urls = files.map(({ url }) => url).join("\n");
  expect(urls).toContain("/api/pets");
  expect(urls).not.toMatch(/brick\.png$/m);
  for (const url of deferred) expect(urls).not.toMatch(url);
  expect(bytes, urls).toBeLessThanOrEqual(MAX_BYTES_BEFORE_FIRST_FRAME);
  await Promise.all(requested);
});

test("a showcase that fails to load stays empty and leaves the form usable", async ({ page }) => {
  await page.route("**/api/content/availability", (route) => route.abort());
  await page.goto("/");
  await expect(page.locator("#auth-showcase canvas")).toHaveAttribute("data-runner-count", "0");
  await page.getByRole("tab", { name: "NEW TAMER" }).click();
  await expect(page.locator("#auth-email")).toBeEditable();
});

test("a game that fails to load behind the sign-in is loaded again afterwards", async ({
  page,
  hasTouch,
}) => {
  const player = new Player(page, hasTouch);
  // Counts every script matched by the route below. The second request is aborted, so a total
  // above two proves that the game was asked for again.
  let requests = 0;
  // The first script of this name is the entry; the second is the game.
  await page.route("**/assets/main-*.js", (route) => (++requests === 2 ? route.abort() : route.continue()));
  // Registered before the sign-up, so that a response arriving early is not missed.
  const economy = page.waitForResponse("**/api/economy");
  await player.signUp(newName("retry"));
  await player.waitForState({ screen: "WELCOME" });
  expect(requests).toBeGreaterThan(2);
  // The welcome screen shows the Bits although there is no pet yet.
  expect((await economy).ok()).toBe(true);
});

test("the game starts even if the graphics manifest fails to load", async ({ page, hasTouch }) => {
  test.skip(hasTouch, "Start-up works the same on every screen");
  const player = new Player(page, hasTouch);
  await page.route("**/runtime-graphics.json*", (route) => route.fulfill({ status: 503 }));
  await player.signUp(newName("unlisted"));
  await player.waitForState({ screen: "WELCOME" });
});
