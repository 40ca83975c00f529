import { singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import type { Scheduler } from "../scheduler";

/** The pauses before one try after another; the last one goes on. */
const RETRY_DELAYS_MS = [1000, 3000, 10_000, 30_000];

export interface ForegroundReconnectDeps {
  reconnect(): Promise<void>;
  onHidden(): void;
  /** Whether there is a creature to bring up to date. */
  isWanted(): boolean;
  isOnline(): boolean;
  page: Pick<Document, "hidden" | "addEventListener" | "removeEventListener">;
  window: Pick<Window, "addEventListener" | "removeEventListener">;
  scheduler: Pick<Scheduler, "after">;
  logger: Logger;
}

/** Reconnects when the player comes back to the page or the connection comes back, until it has worked. */
export function createForegroundReconnect(deps: ForegroundReconnectDeps) {
  const { page, window, scheduler, logger } = deps;
  let tries = 0;
  let callOffRetry: (() => void) | null = null;

  const canReconnect = () => deps.isWanted() && !page.hidden && deps.isOnline();

  function forgetRetries(): void {
    callOffRetry?.();
    callOffRetry = null;
    tries = 0;
  }

  async function requestReconnect(): Promise<void> {
    if (canReconnect()) await reconnect();
    else if (!deps.isOnline()) forgetRetries();
  }

  const reconnect = singleFlight(async () => {
    try {
      await deps.reconnect();
      forgetRetries();
    } catch (error) {
      logger.warn("Foreground reconnection failed:", error);
      retryLater();
    }
  });

  function retryLater(): void {
    if (callOffRetry || !canReconnect()) return;
    const delay = RETRY_DELAYS_MS[Math.min(tries, RETRY_DELAYS_MS.length - 1)] ?? 0;
    tries += 1;
    callOffRetry = scheduler.after(delay, () => {
      callOffRetry = null;
      void requestReconnect();
    });
  }

  function onVisibilityChange(): void {
    if (!page.hidden) {
      void requestReconnect();
      return;
    }
    forgetRetries();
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
      forgetRetries();
    },
  };
}
