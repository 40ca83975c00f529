import { expect, test } from "@playwright/test";
import { newName, Player } from "./player";

test("settings changed by keyboard or touch survive a reload", async ({ page, hasTouch }) => {
  const player = new Player(page, hasTouch);
  const mute = page.getByRole("switch", { name: "Sound" });
  const openSettings = async () => {
    const menu = page.locator("#topbar-player-menu-button");
    if (hasTouch) {
      await menu.tap();
      await page.getByRole("menuitem", { name: "Settings" }).tap();
    } else {
      await menu.focus();
      await page.keyboard.press("ArrowDown");
      while (
        !(await page.getByRole("menuitem", { name: "Settings" }).evaluate((item) => item.matches(":focus")))
      ) {
        await page.keyboard.press("ArrowDown");
      }
      await page.keyboard.press("Enter");
    }
    await expect(page.getByRole("dialog", { name: "Settings" })).toBeVisible();
  };

  await player.signUp(newName("setter"));
  await player.waitForState({ screen: "WELCOME" });
  await openSettings();
  await page.getByLabel("Frame", { exact: true }).selectOption("VERSION 1 RED");
  await page.getByLabel("Backdrop", { exact: true }).selectOption("GRASSLANDS");
  if (hasTouch) await mute.tap();
  else {
    await mute.focus();
    await page.keyboard.press("Space");
  }
  await expect(mute).not.toBeChecked();
  if (hasTouch) await page.getByRole("button", { name: "Done" }).tap();
  else await page.keyboard.press("Escape");
  await expect(page.getByRole("dialog")).toBeHidden();
  await player.waitForState({ screen: "WELCOME" });

  await page.reload();
  await player.waitForState({ screen: "WELCOME" });
  await expect(page.locator("html")).toHaveAttribute("data-frame-background-fit", "cover");
  await openSettings();
  await expect(mute).not.toBeChecked();
  await expect(page.getByLabel("Frame", { exact: true })).toHaveValue("bazok-v1-red");
  expect(player.errors).toEqual([]);
});
