export type ReadyPhase = "auth" | "game";

/** What the script of a release keeps on the page; a page without releases has none of it. */
export interface ReleaseHost {
  __zelvoReleaseContext?: { blocked?: boolean; role?: string };
  __zelvoReleaseReady?: () => void;
}

/** The page's global object, as far as releases use it. */
export const releaseHost: ReleaseHost & typeof globalThis = globalThis;

/** Reports once that the player can use the page, at the sign-in or in the game. */
export function markRuntimeReady(
  phase: ReadyPhase,
  { dataset }: Pick<HTMLElement, "dataset"> = document.documentElement,
  host: ReleaseHost = releaseHost,
): boolean {
  if (dataset["zelvoRuntimeReady"]) return false;
  dataset["zelvoRuntimeReady"] = "true";
  dataset["zelvoRuntimeReadyPhase"] = phase;
  host.__zelvoReleaseReady?.();
  return true;
}
