/** Timers, injectable for tests. */
export interface Scheduler {
  /** Returns a function that cancels the timer. */
  after(ms: number, run: () => void): () => void;
  /** Runs the callback when the page is idle, or after a second at most. */
  whenIdle(run: () => void): void;
}

const MAX_IDLE_WAIT_MS = 1000;

export const pageScheduler: Scheduler = {
  after(ms, run) {
    const timer = setTimeout(run, ms);
    return () => clearTimeout(timer);
  },
  whenIdle(run) {
    // Not every browser has requestIdleCallback.
    if (typeof requestIdleCallback === "undefined") setTimeout(run);
    else requestIdleCallback(run, { timeout: MAX_IDLE_WAIT_MS });
  },
};
