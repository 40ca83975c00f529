/*
 * Drives the player menu with real DOM events and checks its visibility, focus, sounds and
 * actions. A fresh menu is mounted beside a plain button that takes the role of the game, and each
 * test starts with focus on the menu's own button.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createPlayerMenu, type PlayerMenu } from "./player-menu";

const sounds: string[] = [];
const settings = vi.fn();
const game = document.createElement("button");
let player: PlayerMenu;

/**
 * Looked up anew each time, since every test mounts another menu.
 */
const menu = () => document.getElementById("topbar-player-menu")!;
const focused = () => document.activeElement?.textContent;
/**
 * Goes to whatever has focus, so each press depends on where the last one moved it.
 */
const press = (key: string) =>
  document.activeElement?.dispatchEvent(
    new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true }),
  );

beforeEach(() => {
  // Emptied in place, because the array is a constant shared by all tests.
  sounds.length = 0;
  settings.mockClear();
  player = createPlayerMenu({
    actions: { logout: () => {}, settings, storage: () => {} },
    playSound: (sound) => sounds.push(sound),
    focusGame: () => game.focus(),
  });
  document.body.replaceChildren(player.root, game);
  player.button.focus();
});

test("keys open the menu, cycle through its entries and close it", () => {
  expect(menu().hidden).toBe(true);
  press("ArrowDown");
  expect([focused(), player.button.getAttribute("aria-expanded")]).toEqual(["Storage", "true"]);
  // Wraps from the first entry to the last; the next ArrowDown wraps back to Storage.
  press("ArrowUp");
  expect(focused()).toBe("Logout");
  press("ArrowDown");
  press("ArrowDown");
  expect(focused()).toBe("Settings");
  press("Escape");
  expect([menu().hidden, document.activeElement]).toEqual([true, player.button]);
  // Opening, moving and closing together make a single sound.
  expect(sounds).toEqual(["Decision"]);
});

test("an entry closes the menu and focuses the game before running its action once", () => {
  // Checked inside the action, since a check after the click could not tell which came first.
  settings.mockImplementation(() => expect([menu().hidden, document.activeElement]).toEqual([true, game]));
  player.button.click();
  menu().querySelector<HTMLElement>("[data-player-menu-action=settings]")!.click();
  expect(settings).toHaveBeenCalledTimes(1);
});

test("a press elsewhere closes the menu", () => {
  player.button.click();
  menu().dispatchEvent(new Event("pointerdown", { bubbles: true }));
  expect(menu().hidden).toBe(false);
  document.body.dispatchEvent(new Event("pointerdown", { bubbles: true }));
  expect(menu().hidden).toBe(true);
});
