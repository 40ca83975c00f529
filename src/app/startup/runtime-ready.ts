export type ReadyPhase = "auth" | "game";

/** Globals set by the release boot script. They are absent on a page served without releases. */
export interface ReleaseHost {
  __zelvoReleaseContext?: { blocked?: boolean; role?: string };
  __zelvoReleaseReady?: () => void;
  __zelvoReleaseFailed?: () => void;
  __zelvoReleaseRequest?: (response: Promise<unknown>) => void;
}

export const releaseHost: ReleaseHost & typeof globalThis = globalThis;

/** Reports that the page is usable. Only the first call counts; later ones return false. */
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
