/*
 * Drives the avatar editor in a browser and checks the outcome by reading pixels from canvases and
 * from the exported PNG. The first test registers a new player and works with the keyboard from
 * the editor to the downloaded card. The second seeds an account without an avatar, edits by
 * touch, and opens the card from a separate page. Both compare against one "r,g,b" string, so the
 * pixel helpers must build their strings in exactly that form.
 */
import { readFileSync } from "node:fs";
import { expect, type Locator, type Page, test } from "@playwright/test";
import { newName, Player } from "./player";
import { seedAccount } from "./seed";

/** The default hair colour under the "Red" swatch. */
const RED_HAIR = "224,29,14";

/**
 * Reduces a canvas to its distinct colours. A pixel takes four bytes, so pixel 2 is read from
 * bytes 8 to 10 and its alpha in byte 11 is left out. Opacity therefore plays no part in a
 * comparison.
 */
function colorsOf(canvas: Locator): Promise<string[]> {
  return canvas.evaluate((element: HTMLCanvasElement) => {
    const { data } = element.getContext("2d")!.getImageData(0, 0, element.width, element.height);
    return [
      ...new Set(Array.from({ length: data.length / 4 }, (_, at) => data.slice(4 * at, 4 * at + 3).join())),
    ];
  });
}

/** The lengths of all horizontal runs of one colour in a PNG. */
function runLengths(page: Page, png: Buffer, color: string): Promise<number[]> {
  // The arguments of evaluate are serialised on their way into the page, so the PNG travels as
  // base64 text and is turned back into bytes there.
  return page.evaluate(
    async ({ base64, color }) => {
      const image = await createImageBitmap(
        new Blob([Uint8Array.from(atob(base64), (c) => c.charCodeAt(0))]),
      );
      const context = new OffscreenCanvas(image.width, image.height).getContext("2d")!;
      context.drawImage(image, 0, 0);
      const { data } = context.getImageData(0, 0, image.width, image.height);
      const runs = new Set<number>();
      // A run is recorded when the first other pixel follows it: match, match, other counts 1, 2,
      // then stores 2 and starts again from 0. The rows follow one another without a break in the
      // data, so the colour has to stay clear of the left and right edges.
      for (let at = 0, run = 0; at < data.length; at += 4) {
        const matches = `${data[at]},${data[at + 1]},${data[at + 2]}` === color;
        if (!matches && run > 0) runs.add(run);
        run = matches ? run + 1 : 0;
      }
      return [...runs];
    },
    { base64: png.toString("base64"), color },
  );
}

async function tabTo(page: Page, target: Locator): Promise<void> {
  // Each retry presses Tab once more, so this walks the focus order until the target has it. The
  // interval of 0 removes the pauses between presses.
  await expect(async () => {
    await page.keyboard.press("Tab");
    expect(await target.evaluate((element) => element.matches(":focus"))).toBe(true);
  }).toPass({ intervals: [0] });
}

test("a new player makes an avatar by keyboard, finds their card by its address and exports it", async ({
  page,
  hasTouch,
}) => {
  test.setTimeout(60_000);
  const player = new Player(page, hasTouch);
  const name = newName("stylist");
  let isLoadingShown = false;
  // The request is held until the overlay has been looked at, so the check happens while the
  // avatar is certainly still loading. The route has to exist before registration, which leads to
  // this request.
  await page.route("**/api/avatar/me", async (route) => {
    isLoadingShown = await page.locator("#loading-overlay").isVisible();
    await route.continue();
  });
  await player.register(name);
  await expect(page.getByRole("tab", { name: "Face" })).toBeFocused();
  expect(isLoadingShown).toBe(true);
  // Escape must leave the editor open here, since the arrow key and the buttons after it still
  // need it.
  await page.keyboard.press("Escape");
  await page.keyboard.press("ArrowRight");
  // Names match as substrings unless exact is set, so "Red" could otherwise match a longer label.
  for (const label of ["Hair 3", "Red", "CONFIRM"]) {
    await tabTo(page, page.getByRole("button", { name: label, exact: true }));
    await page.keyboard.press("Enter");
  }
  await player.waitForState({ screen: "WELCOME" });
  await expect.poll(() => colorsOf(page.locator("#topbar-tamer-avatar"))).toContain(RED_HAIR);

  await page.click("#topbar-player-menu-button");
  await page.getByRole("menuitem", { name: "Tamer Profile" }).click();
  await expect(page).toHaveURL(`/tamers/${name}`);
  // After a reload the card can only come from the address, not from what the menu had opened.
  await page.reload();
  await expect(page.getByText("YOUR CARD")).toBeVisible();
  await expect.poll(() => colorsOf(page.locator("#tamer-profile-scene"))).toContain(RED_HAIR);

  // The wait starts before Enter is pressed, because a download that begins at once would
  // otherwise be missed.
  const downloading = page.waitForEvent("download");
  await tabTo(page, page.locator("#tamer-profile-share"));
  await page.keyboard.press("Enter");
  const download = await downloading;
  expect(download.suggestedFilename()).toBe(`tamer-card-${name}.png`);
  // The remainders must be exactly the set {0}, so finding no red at all fails too. On the phone a
  // run of 24 leaves 0, while one blurred edge pixel would make it 23 and leave 11.
  const runs = await runLengths(page, readFileSync(await download.path()), RED_HAIR);
  // An avatar pixel is 4 CSS pixels wide; the phone exports at scale 3, the desktop at 2.
  expect(new Set(runs.map((run) => run % (hasTouch ? 12 : 8)))).toEqual(new Set([0]));

  await page.keyboard.press("Escape");
  await expect(page).toHaveURL("/");
  expect(player.errors).toEqual([]);
});

test("an existing player is invited once, edits from the card, and anyone can see the result", async ({
  page,
  browser,
  hasTouch,
}) => {
  test.skip(!hasTouch, "one project is enough");
  test.setTimeout(60_000);
  const player = new Player(page, hasTouch);
  const { username } = await seedAccount(page, { hasAvatar: false, pets: [{ name: "Tuffip" }, {}] });
  await page.goto("/");
  await page.getByRole("button", { name: "Close Tamer customization" }).tap();
  // The reload puts "once" to the test: the steps after it go straight to the player menu, with no
  // second invitation to close.
  await page.reload();
  await player.waitForState({ screen: "GAME" });

  await page.tap("#topbar-player-menu-button");
  await page.getByRole("menuitem", { name: "Tamer Profile" }).tap();
  await page.getByRole("button", { name: "Customize your Tamer" }).tap();
  await page.getByRole("tab", { name: "Hair" }).tap();
  await page.getByRole("button", { name: "Red", exact: true }).tap();
  // Closing with an unsaved colour asks first. "Keep Editing" has to return with red still chosen,
  // because the confirmation that follows saves whatever is selected then.
  await page.getByRole("button", { name: "Close Tamer customization" }).tap();
  await page.getByRole("button", { name: "Keep Editing" }).tap();
  await page.tap("#tamer-avatar-confirm");
  await expect.poll(() => colorsOf(page.locator("#tamer-profile-scene"))).toContain(RED_HAIR);
  await page.goBack();
  await expect(page.locator("#tamer-profile-modal")).toBeHidden();
  expect(player.errors).toEqual([]);

  // A page made from the browser gets a context of its own, so it shares no sign-in with the
  // player. The address is made absolute from the first page's.
  const stranger = await browser.newPage();
  await stranger.goto(new URL(`/tamers/${username}`, page.url()).href);
  await expect(stranger.locator("#tamer-profile-active-name")).toHaveText("TUFFIP");
  await expect(stranger.locator("#tamer-profile-partner-list canvas")).toHaveAttribute("data-painted", "1");
  await expect(stranger.locator("#tamer-profile-avatar-action")).toBeDisabled();
  await stranger.close();
});
