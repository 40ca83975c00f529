import { pause } from "../../shared/pause";
import type { LoadingOverlay } from "../startup/loading-overlay";

/** Keeps the loading overlay from flashing on a fast load. */
const MIN_OVERLAY_MS = 600;

export interface GameEntryDeps {
  overlay: LoadingOverlay;
  loadEconomy(): Promise<unknown>;
  /** Resolves to false if there is no pet to show. */
  loadGame(): Promise<boolean>;
  /** Whether the pet to load belongs to another roster than the one on the screen. */
  isRosterChanging(): boolean;
  /** Runs `load` while the page is faded to black. */
  fade<Result>(load: () => Promise<Result>): Promise<Result>;
  /** Shows the device and starts the frame loop. */
  startFrames(): void;
  /** Shows the entry prompts, such as release notes and the daily reward. */
  greet(): unknown;
  monotonicNow(): number;
}

export type GameEntry = ReturnType<typeof createGameEntry>;

/** `enterGame` loads the active pet out of sight, and resolves to false if there is none. */
export function createGameEntry(deps: GameEntryDeps) {
  const { overlay, monotonicNow } = deps;

  function showApp(): void {
    overlay.hide();
    deps.startFrames();
  }

  async function load(): Promise<boolean> {
    await deps.loadEconomy();
    return deps.loadGame();
  }

  async function behindOverlay(work: () => Promise<boolean>): Promise<boolean> {
    const startedAt = monotonicNow();
    overlay.show("Loading Zelvo");
    const isLoaded = await work();
    const remainingMs = MIN_OVERLAY_MS - (monotonicNow() - startedAt);
    if (remainingMs > 0) await pause(remainingMs);
    return isLoaded;
  }

  /** `onLoaded` runs while the game is still covered. */
  async function enterGame(onLoaded?: () => void): Promise<boolean> {
    const cover = deps.isRosterChanging() ? deps.fade : behindOverlay;
    const isLoaded = await cover(() => load().finally(onLoaded));
    showApp();
    if (isLoaded) void deps.greet();
    return isLoaded;
  }

  return { enterGame, showApp };
}
