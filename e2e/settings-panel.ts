import { expect } from "@playwright/test";
import type { Player } from "./player";

const MAX_ROWS = 10;

export async function openSettings(player: Player): Promise<void> {
  await player.page.click("#topbar-player-menu-button");
  await player.page.getByRole("menuitem", { name: "Settings" }).click();
  await player.waitForState({ screen: "CANVAS_SETTINGS", canvasSettingsCategory: "" });
}

/** Moves the selection with the keys until the screen reader names `label`. */
export async function selectRow({ page }: Player, label: string): Promise<void> {
  const status = page.locator("#device-status");
  for (const key of ["ArrowDown", "ArrowUp"]) {
    for (let row = 0; row < MAX_ROWS; row += 1) {
      if ((await status.textContent())?.split(", ")[0] === `Settings: ${label}`) return;
      await page.keyboard.press(key);
    }
  }
  throw new Error(`The settings have no row ${label}`);
}

/** Chooses each category or row in turn, by touch or with Enter. */
export async function chooseRows(player: Player, ...labels: string[]): Promise<void> {
  for (const label of labels) {
    await selectRow(player, label);
    // A quick second tap on the same spot would be ignored after a category has opened.
    const half = (await player.read("canvasSettingsCategory")) ? "right" : "left";
    if (player.hasTouch) await tapSelectedRow(player, half);
    else await player.page.keyboard.press("Enter");
  }
}

export async function tapSelectedRow(player: Player, half: "left" | "right"): Promise<void> {
  const top = 29 + 20 * Number(await player.read("canvasPanelSelection"));
  await player.tap([half === "left" ? 20 : 70, top + 9 - Number(await player.read("canvasPanelScrollY"))]);
}

export async function expectRow(player: Player, label: string, value: string): Promise<void> {
  await selectRow(player, label);
  await expect(player.page.locator("#device-status")).toHaveText(`Settings: ${label}, ${value}`);
}

export async function leaveCategory(player: Player): Promise<void> {
  if (player.hasTouch) await player.tap([15, 20]);
  else await player.page.keyboard.press("Escape");
  await player.waitForState({ canvasSettingsCategory: "" });
}
