import type { LoadingOverlay } from "../startup/loading-overlay";

/** Shorter, the covering picture would only flash. */
const SHORTEST_COVER_MS = 600;

export const pause = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

export interface GameEntryDeps {
  overlay: LoadingOverlay;
  loadEconomy(): Promise<unknown>;
  /** Answers false when there is no creature that could be shown. */
  loadGame(): Promise<boolean>;
  /** Shows the device and lets the creature live. */
  startFrames(): void;
  /** Tells the player what is new. */
  greet(): unknown;
  now(): number;
}

export type GameEntry = ReturnType<typeof createGameEntry>;

/** Shows the game with the active creature; answers false when there is none. */
export function createGameEntry(deps: GameEntryDeps) {
  const { overlay, now } = deps;

  function showApp(): void {
    overlay.hide();
    deps.startFrames();
  }

  async function enterGame(): Promise<boolean> {
    const begun = now();
    overlay.show("Loading Zelvo");
    await deps.loadEconomy();
    const isLoaded = await deps.loadGame();
    const rest = SHORTEST_COVER_MS - (now() - begun);
    if (rest > 0) await pause(rest);
    showApp();
    if (isLoaded) void deps.greet();
    return isLoaded;
  }

  return { enterGame, showApp };
}
