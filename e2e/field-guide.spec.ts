/*
 * Checks the field guide in the three places where it opens: on the device's screen when there is
 * a pet, in a dialog when there is none, and as a species page inside a frame. The tests seed
 * album entries through the API before loading the game, so the expected counts and states follow
 * from that seed and the pet. The last test runs the frame against a published release.
 */
import { expect, type Page, test } from "@playwright/test";
import { installAndroidBridge } from "./android-shell";
import { middleOf, Player } from "./player";
import { expectRunning, test as releaseTest } from "./release-site";
import { seedAccount } from "./seed";

/**
 * The menu must not be used before the runtime has marked the page as ready. Pressing Enter on a
 * locator focuses it first, so the same steps work with and without touch.
 */
async function openFromMenu(page: Page): Promise<void> {
  await expect(page.locator("html[data-zelvo-runtime-ready]")).toBeAttached();
  await page.locator("#topbar-player-menu-button").press("Enter");
  await page.getByRole("menuitem", { name: "Field Guide" }).press("Enter");
}

async function seedAlbum(page: Page, headers: Record<string, string>): Promise<void> {
  // The plain name makes a species "Owned", and the prefixed one only "Found", as the filtered
  // list in the dialog test shows.
  for (const speciesName of ["Fimmo", "__encountered__:Moggurn"]) {
    await page.request.post("/api/album/bazok-v1/unlocks", { headers, data: { speciesName } });
  }
}

/**
 * Counts each sheet once, however often it is requested, and only from the moment of the call. It
 * therefore has to run before the guide is opened.
 */
function trackSheets(page: Page): Set<string> {
  const sheets = new Set<string>();
  page.on("request", (request) => request.url().includes("/sprites/sheets/") && sheets.add(request.url()));
  return sheets;
}

test("with a pet, the device's guide opens profiles, and an evolution card opens its species' page", async ({
  page,
  hasTouch,
}) => {
  const player = new Player(page, hasTouch);
  const { headers } = await seedAccount(page, { pets: [{ name: "Tuffip" }] });
  await seedAlbum(page, headers);
  // The bridge belongs to the browser context and has to be there before the page loads. Only then
  // does the widget receive entries; on the desktop they stay "[]".
  if (hasTouch) await installAndroidBridge(page.context());
  await page.goto("/");
  await player.waitForState({ screen: "GAME" });
  await player.waitForState({ widgetFieldGuideEntries: hasTouch ? /"name":"Fimmo"[^}]+"owned":true/ : "[]" });
  await openFromMenu(page);
  // Three are found: the two seeded species and the pet's own. The test without a pet counts two
  // from the same seed.
  await player.waitForState({ screen: "STATUS", fieldGuideRoster: "all", fieldGuideFound: "3" });

  for (const key of ["ArrowDown", "ArrowRight", "ArrowDown"]) await page.keyboard.press(key);
  await player.waitForState({ fieldGuideRoster: "device:official:ombrix", statusScroll: /^[1-9]/ });
  const lookup = page.waitForResponse("/api/v1/ombrix/Fimmo");
  await page.keyboard.press("Enter");
  await player.waitForState({ fieldGuideProfile: "Fimmo" });
  expect((await lookup).ok()).toBe(true);
  await page.keyboard.press("Escape");
  await player.waitForState({ fieldGuideProfile: "", screen: "STATUS" });
  // The list has been scrolled by now, so the second tile's place is read from the current state
  // instead of being fixed.
  await player.tap(middleOf(JSON.parse(await player.read("fieldGuideTiles"))[1].hit));
  await player.waitForState({ fieldGuideProfile: "Tuffip" });
  await player.tap([85, 12]);
  await player.waitForState({ fieldGuideProfile: "" });

  await player.tap([58, 24]);
  await player.waitForState({ menuPage: "2" });
  await player.tap([48, 70]);
  const frame = page.frameLocator("#evolution-field-guide-frame");
  await expect(frame.locator("canvas[data-painted]").first()).toBeVisible();
  await expect(frame.locator("h1")).not.toHaveText("Tuffip");
  // The length is taken once the frame is open and compared again after a link was followed and
  // the dialog closed. A link that added an entry would make Back step through the frame's pages.
  const historyLength = await page.evaluate(() => history.length);
  await frame.getByRole("link", { name: "Tuffip" }).press("Enter");
  await expect(frame.locator("h1")).toHaveText("Tuffip");
  // The focus is inside the frame here, and key events do not cross into the page around it by
  // themselves, yet Escape has to close the outer dialog.
  await frame.getByRole("link", { name: "Fimmo" }).press("Escape");
  await expect(page.locator("#evolution-field-guide-modal")).toBeHidden();
  // The arrow key only turns the page if the keyboard is back with the game.
  await page.keyboard.press("ArrowRight");
  await player.waitForState({ menuPage: "3" });
  expect([await page.evaluate(() => history.length), player.errors]).toEqual([historyLength, []]);

  // From here on species pages fail to load, so opening one again has to show a message in place
  // of the frame.
  await page.route("/field-guide/*", (route) => route.abort());
  for (const key of ["ArrowLeft", "i"]) await page.keyboard.press(key);
  await expect(page.getByText("The field guide could not be loaded.")).toBeVisible();
});

test("without a pet, the dialog filters all species and loads only the sprites in view", async ({
  page,
  hasTouch,
}) => {
  test.skip(hasTouch, "The dialog works the same on every screen");
  const player = new Player(page, hasTouch);
  await seedAlbum(page, (await seedAccount(page)).headers);
  await page.goto("/");
  await player.waitForState({ screen: "WELCOME" });
  const sheets = trackSheets(page);
  await openFromMenu(page);
  await page.locator(".field-guide-summary").waitFor();
  await expect(page.locator(".field-guide-summary")).toContainText("2 Found");
  await expect(page.locator("#field-guide-body")).toHaveAttribute("aria-busy", "false");
  const lastCard = page.locator(".field-guide-card").last();
  await lastCard.scrollIntoViewIfNeeded();
  await lastCard.locator("[data-painted]").waitFor();
  // Even after jumping to the last card, the sheets must stay below a third of the cards: with 90
  // cards, at most 29.
  expect(sheets.size).toBeLessThan((await page.locator(".field-guide-card").count()) / 3);

  const card = (key: string) => page.locator(`[data-species-key="${key}"]`);
  // Panels count from 0, so the second button belongs to panel 1. Its sprite has to be painted
  // once the panel is active.
  await card("cindrath").locator("button").nth(1).press("Enter");
  await card("cindrath").locator('.active[data-field-guide-panel="1"] [data-painted]').waitFor();
  await page.selectOption("#field-guide-roster-filter", "bazok-v1");
  for (const [key, state] of Object.entries({ fimmo: "Owned", moggurn: "Found", tuffip: "Missing" })) {
    await expect(card(key).locator(".field-guide-state")).toHaveText(state);
  }
  // The roster filter is still set, so both filters apply together and leave nothing to show.
  await page.selectOption("#field-guide-category-filter", "crossover");
  await expect(page.getByText("No entries match these filters.")).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(page.locator("#field-guide-modal")).toBeHidden();

  // An address with an unknown species must still offer links to the others.
  await page.goto("/field-guide/nobody");
  await page.getByRole("link", { name: "Moggurn", exact: true }).click();
  await expect(page).toHaveTitle("Moggurn — Field Guide");
  expect(player.errors).toEqual([]);
});

releaseTest("a species' page opens in a frame of a release, which keeps running", async ({ page, site }) => {
  const releaseId = await site.publish();
  const player = new Player(page, false);
  await player.signUp("reader");
  await expectRunning(page, releaseId);
  await player.chooseEgg();
  await openFromMenu(page);
  await player.waitForState({ fieldGuideTotal: /\d/ });
  for (const key of ["ArrowLeft", "i"]) await page.keyboard.press(key);
  const frame = page.frameLocator("#evolution-field-guide-frame");
  await expect(frame.locator("canvas[data-painted]").first()).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(page.locator("#evolution-field-guide-modal")).toBeHidden();
  // The same release must still be running after the frame has opened and closed.
  await expectRunning(page, releaseId);
  expect(player.errors).toEqual([]);
});
