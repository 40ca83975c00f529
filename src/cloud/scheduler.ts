/** Later moments, as the services around the game ask for them. */
export interface Scheduler {
  /** Answers with what calls it off. */
  after(ms: number, run: () => void): () => void;
  /** Waits for a moment in which the page has nothing to do, but no longer than a second. */
  whenIdle(run: () => void): void;
}

const LONGEST_IDLE_WAIT_MS = 1000;

export const pageScheduler: Scheduler = {
  after(ms, run) {
    const timer = setTimeout(run, ms);
    return () => clearTimeout(timer);
  },
  whenIdle(run) {
    // Not every browser tells when it is idle.
    if (typeof requestIdleCallback === "undefined") setTimeout(run);
    else requestIdleCallback(run, { timeout: LONGEST_IDLE_WAIT_MS });
  },
};
