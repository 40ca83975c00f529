/*
 * Covers what meets a player around loading: the queue of notices, an evolution that must come
 * before them, the links in the info menu with the install banner, and the preview of the welcome
 * scene. Routes replace the server's answers where a test needs certain content, and accounts are
 * seeded where it needs a pet.
 */
import { expect, test } from "@playwright/test";
import { Player } from "./player";
import { seedAccount, withSeeder } from "./seed";

const PETS = [{ name: "Fimmo" }];

test("release notes, announcements, the daily reward and the frame notice come one at a time, once", async ({
  page,
  hasTouch,
}) => {
  test.skip(hasTouch);
  const player = new Player(page, hasTouch, { seesFrameNotices: true, seesDailyReward: true });
  const { accountId } = await seedAccount(page, { pets: PETS, seesDailyReward: true });
  // As for an account that is older than this release.
  withSeeder((_, database) => database.run("DELETE FROM presentations WHERE account_id = ?", accountId));
  // The markup has to appear literally in the dialog; if it were parsed, the expected text would
  // never match.
  const titles = ["First", "<b>Second</b>", "Third"];
  const announcements = titles.map((title) => ({
    id: title,
    title,
    imageUrl: "/assets/common/app/ombricase.png",
  }));
  await page.route("**/game-announcements/active", (route) => route.fulfill({ json: { announcements } }));
  await page.goto("/");

  const dialogs = page.locator("dialog[open]");
  // The text check needs exactly one open dialog, so two at once fail it. Escape dismisses each,
  // which makes way for the next.
  for (const text of ["WHAT IS NEW", ...titles, /daily/i, /frame unlocked/i]) {
    await expect(dialogs).toContainText(text);
    await page.keyboard.press("Escape");
  }

  // The route answers from this same array, so the reload gets four entries, and only the unseen
  // one may open.
  announcements.push({ id: "Fourth", title: "Fourth", imageUrl: "" });
  await page.reload();
  await expect(dialogs).toContainText("Fourth");
  expect(player.errors).toEqual([]);
});

test("an evolution that is due is watched before the daily reward covers it", async ({ page, hasTouch }) => {
  const player = new Player(page, hasTouch, { seesDailyReward: true });
  const due = { name: "Tuffip", evolvedTime: 1e6, trainingCount: 16, sleepMode: "manual" as const };
  await seedAccount(page, { pets: [due], seesDailyReward: true });
  /** Whether a dialog was open, for every frame of the evolution. */
  await page.addInitScript(() => {
    const frames: boolean[] = [];
    Object.assign(window, { evolutionFrames: frames });
    // Samples once per frame, starting before the page's own scripts run, so a dialog that opens
    // only briefly is recorded too.
    const watch = () => {
      const isEvolving = document.querySelector<HTMLElement>("#gameCanvas")?.dataset["isEvolving"] === "true";
      if (isEvolving) frames.push(document.querySelector("dialog[open]") !== null);
      requestAnimationFrame(watch);
    };
    watch();
  });
  await page.goto("/");
  await expect(page.locator("#daily-reward-kicker")).toBeVisible({ timeout: 40_000 });
  const frames = await page.evaluate(() => Reflect.get(window, "evolutionFrames"));
  // More than ten frames prove that the evolution did play, since an empty list would also contain
  // no open dialog.
  expect([frames.length > 10, frames.includes(true)]).toEqual([true, false]);
  await player.waitForState({ stage: "3", isEvolving: "false" });
});

test("the site's links and the app are offered if the server has them", async ({ page, hasTouch }) => {
  const player = new Player(page, hasTouch);
  await page.route("**/api/site", (route) =>
    route.fulfill({ json: { paths: ["/downloads/zelvo.apk", "/faq/"] } }),
  );
  await page.goto("/");
  await page.click("#game-info-menu-button");
  await expect(page.locator("#game-info-menu a")).toHaveText(["Download APK", "FAQ"]);
  // Touch devices follow the link in place, without a target.
  expect(await page.getByRole("menuitem", { name: "FAQ" }).getAttribute("target")).toBe(
    hasTouch ? null : "_blank",
  );
  await page.keyboard.press("Escape");
  await expect(page.locator("#game-info-menu-button")).toBeFocused();
  await expect(page.locator("dialog[open]")).toHaveCount(0);
  if (!hasTouch) return;

  await seedAccount(page, { pets: PETS });
  await page.goto("/");
  await page.click("#mobile-apk-install-dismiss");
  await page.click("#mobile-apk-install-banner-close");
  await page.reload();
  // Waiting for the game first keeps the next check from passing merely because the page has not
  // got round to the banner.
  await player.waitForState({ screen: "GAME" });
  await expect(page.locator("#mobile-apk-install-banner")).toHaveJSProperty("hidden", true);
});

test("the welcome scene can be previewed without signing in", async ({ page, hasTouch }) => {
  test.skip(hasTouch);
  const player = new Player(page, hasTouch);
  await page.goto("/dev/hobrenn/");
  await player.waitForState({ screen: "WELCOME" });
  await expect(player.canvas).toBeVisible();
  expect(player.errors).toEqual([]);
  // Added only now, so the first load is not intercepted and the reload meets the 404.
  await page.route("**/api/dev/scenes/hobrenn", (route) => route.fulfill({ status: 404 }));
  await page.reload();
  await expect(page.getByText("The local preview endpoint is disabled on this server.")).toBeVisible();
});
