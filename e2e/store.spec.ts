/*
 * Plays the Bits shop and the adverts through a real browser, with payments and adverts in test
 * mode. Tests made with the local `test` get a server each, and seed their account into the data
 * folder that this server uses. The checkout opens as a separate page, so checkOut drives that
 * page, closes it and returns its address, which the Bits test later replays. The advert journey
 * is shared by a phone test here and a test on a published release.
 */
import { test as base, expect, type Page } from "@playwright/test";
import { bitsShopLayout } from "../src/panels/shops/bits-shop";
import { middleOf, Player } from "./player";
import { expectRunning, test as releaseTest } from "./release-site";
import { seedAccount } from "./seed";
import { startServer } from "./server-process";

const TEST_MODES = { ZELVO_PAYMENTS: "test", ZELVO_ADS: "test" };
const SLOW = { timeout: 20_000 };

/**
 * A function, because test.info() works only while a test runs. The fixture and the test body call
 * it within the same test and so get the same path.
 */
const dataFolder = () => test.info().outputPath("data");

const test = base.extend({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads a fixture's dependencies from this pattern.
  async baseURL({}, use) {
    const server = await startServer({ ...TEST_MODES, ZELVO_DATA: dataFolder() });
    // The test runs inside `use`, and what follows is its teardown, so the server lives exactly as
    // long as its test.
    await use(server.url);
    await server.stop();
  },
});

/** Leaves the checkout that `open` opens by this control, and comes back to the game. */
async function checkOut(page: Page, open: () => Promise<void>, control: "Pay" | "Cancel", outcome: string) {
  // The wait for the new page starts before `open` runs; started afterwards, it could miss a page
  // that opened quickly.
  const [checkout] = await Promise.all([page.context().waitForEvent("page"), open()]);
  await expect(checkout.getByText("No money is taken")).toBeVisible(SLOW);
  // Read before the click, which may take the checkout to another address.
  const url = checkout.url();
  await checkout.getByText(control, { exact: true }).click();
  await expect(checkout.getByRole("alertdialog")).toContainText(outcome, SLOW);
  await checkout.close();
  // A headless page never loses the focus.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  return url;
}

test("Bits arrive once, and only for a paid checkout", async ({ page, hasTouch }) => {
  test.skip(!hasTouch, "a tap must be able to open the window");
  test.slow();
  const player = new Player(page, hasTouch);
  const spoken = page.locator("#device-status");
  // The shop is drawn on a canvas, so the first pack's button is found through the game's own
  // layout for 96 by 96 pixels.
  const buy = () => player.tap(middleOf(bitsShopLayout({ width: 96, height: 96 }).packs[0]?.buy));
  await seedAccount(page, { pets: [{ name: "Torvane" }] }, dataFolder());
  await page.goto("/");
  await page.getByRole("button", { name: "Buy Bits" }).click();
  await expect(spoken).toHaveText("Bits shop. 0 Bits. SANDBOX");

  // Canceling first shows that an unpaid order leaves the balance at 0, and it supplies an unpaid
  // order number for the forged return below.
  const unpaid = await checkOut(page, buy, "Cancel", "Checkout canceled.");
  await expect(spoken).toHaveText("Bits shop. 0 Bits. SANDBOX");
  const paid = await checkOut(page, buy, "Pay", "500 Bits were added");
  await expect(spoken).toContainText("Bits shop. 500 Bits.");

  // Posts to the paid checkout a second time. The balance must stay at 500 instead of reaching
  // 1,000.
  await page.request.post(paid);
  // Opens the address of a successful return, but with the canceled order's number. The page may
  // only say that it is confirming the payment, and the balance stays at 500.
  await page.goto(`/?checkout=stripe_success&session_id=${new URL(unpaid).searchParams.get("order")}`);
  await expect(page.getByRole("alertdialog")).toContainText("We are confirming it", SLOW);
  await page.getByRole("button", { name: "OK" }).click();
  await expect(page.locator("#topbar-bits")).toHaveText("500", SLOW);
  expect(player.errors).toEqual([]);
});

/** Played by an account without a pet. */
async function watchAndRemoveAdverts(page: Page): Promise<void> {
  await expect(page.locator("#game-banner-ad.is-ready")).toBeVisible(SLOW);
  await page.locator("#prize-wheel-button").click();
  await expect(page.frameLocator("#prize-wheel-banner-ad-frame").getByText("TEST AD")).toBeVisible();
  await page.getByRole("button", { name: "WATCH AD +1 SPIN" }).click();
  await expect(page.locator("#rewarded-ad-feedback")).toHaveText("+1 SPIN RECEIVED", SLOW);
  await page.getByRole("button", { name: "Close ad" }).click();
  await expect(page.locator("#rewarded-ad-status")).toHaveText("4 LEFT TODAY");
  await expect(page.locator("#prize-wheel-kicker")).toHaveText("1 SPIN READY");
  await page.getByRole("button", { name: "Close prize wheel" }).click();

  await page.locator("#game-banner-remove-ads").click();
  const buy = () => page.getByRole("button", { name: "REMOVE ADS — $5" }).click();
  await checkOut(page, buy, "Pay", "Ads were removed permanently");
  await expect(page.locator("#topbar-bits")).toHaveText("5,000");
  // The adverts' frames must go at once, without a reload.
  await expect(page.locator("iframe")).toHaveCount(0);

  let slotRequests = 0;
  // Registered just before the reload, so the count covers the fresh visit and not the adverts
  // shown earlier.
  page.on("request", (request) => request.url().includes("adsterra-slot") && slotRequests++);
  await page.reload();
  await page.locator("#daily-reward-button").click();
  // Waiting for this dialog gives the page time to request adverts; the check of the count below
  // does not retry.
  await expect(page.locator("#daily-reward-reset")).toHaveText("AVAILABLE NOW");
  expect(slotRequests).toBe(0);
}

test("an advert leaves room for dialogs, pays a spin, and can be removed", async ({ page, hasTouch }) => {
  test.skip(!hasTouch, "the desktop plays this in a release");
  test.slow();
  const player = new Player(page, hasTouch);
  await seedAccount(page, { hasAvatar: false }, dataFolder());
  await page.goto("/");
  await expect(page.locator("#game-banner-ad.is-ready")).toBeVisible(SLOW);
  // A ratio of 1 demands that the whole dialog is visible while the banner is up.
  await expect(page.locator("#tamer-avatar-modal")).toBeInViewport({ ratio: 1 });
  await player.takeDefaultAvatar();
  await watchAndRemoveAdverts(page);
  expect(player.errors).toEqual([]);
});

releaseTest.describe("in a release", () => {
  releaseTest.use({ siteSettings: TEST_MODES });

  releaseTest("adverts and the checkout pass the worker and its content policy", async ({ page, site }) => {
    const releaseId = await site.publish();
    const player = new Player(page, false);
    await player.signUp("mira");
    await expectRunning(page, releaseId);
    await watchAndRemoveAdverts(page);
    // Checked again because the journey reloads the page in between.
    await expectRunning(page, releaseId);
    expect(player.errors).toEqual([]);
  });
});
