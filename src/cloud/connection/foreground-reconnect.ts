/*
 * Decides when to reconnect, while the injected `reconnect` does the work. Page events, retry
 * timers and outside callers all go through `requestReconnect`, which checks that a pet is wanted,
 * the page visible and the device online. A failure schedules one retry with a growing delay;
 * success, hiding the page, being offline or `stop` clears the timer and the count.
 */
import { singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import type { Scheduler } from "../scheduler";

/** Backoff between retries; the last delay repeats. */
const RETRY_DELAYS_MS = [1000, 3000, 10_000, 30_000];

export interface ForegroundReconnectDeps {
  reconnect(): Promise<void>;
  onHidden(): void;
  /** Whether there is a pet to sync. */
  isWanted(): boolean;
  isOnline(): boolean;
  page: Pick<Document, "hidden" | "addEventListener" | "removeEventListener">;
  window: Pick<Window, "addEventListener" | "removeEventListener">;
  scheduler: Pick<Scheduler, "after">;
  logger: Logger;
}

/** Reconnects when the page becomes visible or comes back online, retrying until it succeeds. */
export function createForegroundReconnect(deps: ForegroundReconnectDeps) {
  const { page, window, scheduler, logger } = deps;
  let retries = 0;
  let cancelRetry: (() => void) | null = null;

  const canReconnect = () => deps.isWanted() && !page.hidden && deps.isOnline();

  function resetRetries(): void {
    cancelRetry?.();
    cancelRetry = null;
    retries = 0;
  }

  async function requestReconnect(): Promise<void> {
    // Offline, a timer would be pointless: the `online` event starts again, from the shortest
    // delay.
    if (canReconnect()) await reconnect();
    else if (!deps.isOnline()) resetRetries();
  }

  // Overlapping triggers, such as `pageshow` together with `visibilitychange`, share one run
  // instead of syncing twice.
  const reconnect = singleFlight(async () => {
    try {
      await deps.reconnect();
      resetRetries();
    } catch (error) {
      logger.warn("Foreground reconnection failed:", error);
      retryLater();
    }
  });

  function retryLater(): void {
    // A pending retry is kept, so a failed extra request neither adds a second timer nor lengthens
    // the delay.
    if (cancelRetry || !canReconnect()) return;
    // With `retries` at 0, 1, 2 and 3 this gives 1, 3, 10 and 30 seconds; 4 and above stay at 30.
    const delay = RETRY_DELAYS_MS[Math.min(retries, RETRY_DELAYS_MS.length - 1)] ?? 0;
    retries += 1;
    cancelRetry = scheduler.after(delay, () => {
      // Cleared before the request, or a new failure would take this spent timer for a pending one
      // and stop retrying.
      cancelRetry = null;
      void requestReconnect();
    });
  }

  function onVisibilityChange(): void {
    if (!page.hidden) {
      void requestReconnect();
      return;
    }
    // Retries end before `onHidden` runs, so no timer reconnects in the background.
    resetRetries();
    deps.onHidden();
  }
  const onOnline = () => void requestReconnect();

  return {
    requestReconnect,
    install(): void {
      page.addEventListener("visibilitychange", onVisibilityChange);
      window.addEventListener("pageshow", onOnline);
      window.addEventListener("online", onOnline);
    },
    stop(): void {
      page.removeEventListener("visibilitychange", onVisibilityChange);
      window.removeEventListener("pageshow", onOnline);
      window.removeEventListener("online", onOnline);
      resetRetries();
    },
  };
}
