import type { LoadingOverlay } from "../startup/loading-overlay";

/** Keeps the loading overlay from flashing on a fast load. */
const MIN_OVERLAY_MS = 600;

export const pause = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

export interface GameEntryDeps {
  overlay: LoadingOverlay;
  loadEconomy(): Promise<unknown>;
  /** Resolves to false if there is no pet to show. */
  loadGame(): Promise<boolean>;
  /** Shows the device and starts the frame loop. */
  startFrames(): void;
  /** Shows the entry prompts, such as release notes and the daily reward. */
  greet(): unknown;
  monotonicNow(): number;
}

export type GameEntry = ReturnType<typeof createGameEntry>;

/** `enterGame` loads the active pet behind the loading overlay, and resolves to false if there is none. */
export function createGameEntry(deps: GameEntryDeps) {
  const { overlay, monotonicNow } = deps;

  function showApp(): void {
    overlay.hide();
    deps.startFrames();
  }

  async function enterGame(): Promise<boolean> {
    const startedAt = monotonicNow();
    overlay.show("Loading Zelvo");
    await deps.loadEconomy();
    const isLoaded = await deps.loadGame();
    const remainingMs = MIN_OVERLAY_MS - (monotonicNow() - startedAt);
    if (remainingMs > 0) await pause(remainingMs);
    showApp();
    if (isLoaded) void deps.greet();
    return isLoaded;
  }

  return { enterGame, showApp };
}
