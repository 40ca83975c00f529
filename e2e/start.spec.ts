/*
 * Covers the first moments of the page, up to the sign-in form or the message shown in its place.
 * Failures are staged from outside: an init script changes the browser before the page's own code
 * runs, and a route replaces a server response. Taking the cause away must then let the start
 * succeed.
 */
import { expect, test } from "@playwright/test";
import { Player } from "./player";

test("the page loads and the server responds", async ({ page, hasTouch }) => {
  const { errors } = new Player(page, hasTouch);
  await page.goto("/");
  await expect(page.locator("#auth-username")).toBeVisible();
  await expect(page.locator("html")).toHaveAttribute("data-zelvo-runtime-ready-phase", "auth");
  const responses = await page.evaluate(async () => {
    const images = await fetch("/assets/runtime-graphics.json");
    const content = await fetch("/api/content/availability");
    return [await images.json(), await content.json()];
  });
  expect(responses).toMatchObject([
    { files: expect.arrayContaining(["assets/TinyFont.png"]) },
    { publicRosterIds: expect.arrayContaining(["bazok-v1"]) },
  ]);
  expect(errors).toEqual([]);
});

test("a browser that is too old is told so before the sign-in", async ({ page }) => {
  // The page finds a browser without this array method, as an old one would be, because init
  // scripts run before its own.
  await page.addInitScript(() => void Reflect.deleteProperty(Array.prototype, "toSorted"));
  // Navigation counts as done once the response arrives, so the test does not depend on the page
  // finishing its load.
  await page.goto("/", { waitUntil: "commit" });
  await expect(page.getByRole("alert")).toHaveText(/^This browser is too old for Zelvo/);
  await expect(page.locator("#auth-username")).not.toBeAttached();
});

test("a failed start shows an error and can be retried", async ({ page }) => {
  // One empty snapshot is served; the retry then reaches the real server.
  await page.route("**/api/content/snapshot", (route) => route.fulfill({ json: {} }), { times: 1 });
  await page.goto("/");
  const overlay = page.locator("#loading-overlay");
  await expect(overlay).toBeInViewport({ ratio: 1 });
  await expect(overlay).toContainText("SERVER UPDATE REQUIRED. TRY AGAIN IN A MOMENT.");
  await expect(page.locator("html")).toHaveAttribute("data-zelvo-runtime-contract", "incompatible");
  await overlay.getByRole("button").click();
  await expect(page.locator("#auth-username")).toBeVisible();
});

test("a release candidate that lacks a common image never reports ready", async ({ page, isMobile }) => {
  test.skip(isMobile, "Start-up works the same on every screen");
  await page.addInitScript(() => {
    Object.assign(window, {
      __zelvoReleaseContext: { role: "candidate" },
      // Session storage outlasts the reload below, and a test can read it at any time.
      __zelvoReleaseReady: () => sessionStorage.setItem("reported", "ready"),
    });
  });
  const reported = () => page.evaluate(() => sessionStorage.getItem("reported"));
  await page.route("**/Poop.png*", (route) => route.fulfill({ status: 404 }));
  await page.goto("/");
  await expect(page.locator("#loading-overlay")).toHaveClass(/failed/, { timeout: 20_000 });
  // Checked after the start has failed, so null does not merely mean that it was too early.
  expect(await reported()).toBeNull();

  // The init script stays in force, so the reloaded page is a candidate again, this time with the
  // image.
  await page.unrouteAll();
  await page.reload();
  await expect.poll(reported, { timeout: 20_000 }).toBe("ready");
});
