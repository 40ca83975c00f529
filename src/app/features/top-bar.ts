/*
 * Creates the bar from the shared state and the game's commands, and returns its update function
 * as the `afterDraw` hook, so the bar is refreshed along with the canvas.
 */
import type { Feature } from "../feature";
import type { Game } from "../game/game";
import { createTopBar } from "../top-bar/top-bar";

/** The bar above the device, with the player menu. */
export function topBar({ stage, state, account, features, commands, playSound }: Game): Feature {
  const update = createTopBar({
    host: stage.app,
    state,
    economy: account.economy.economy,
    actions: features.menuEntries,
    resume: () => commands.setPaused(false),
    paintAvatar: commands.paintAvatar,
    openLowEnergyPopup: commands.openLowEnergyPopup,
    openBitsShop: commands.openBitsShop,
    // Without `preventScroll` the browser could scroll the page to the canvas.
    focusGame: () => stage.gameCanvas.focus({ preventScroll: true }),
    playSound,
  });
  return { afterDraw: update };
}
