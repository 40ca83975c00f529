import type { Logger } from "../../shared/logger";
import type { Scheduler } from "../scheduler";

/** The pauses before one try after another; the last one goes on. */
const RETRY_DELAYS_MS = [1000, 3000, 10_000, 30_000];

export type ReconnectReason = "visible" | "online" | "retry" | "resume";

export interface ForegroundReconnectDeps {
  reconnect(reason: ReconnectReason): Promise<unknown>;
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
  let running: Promise<unknown> | null = null;
  let tries = 0;
  let callOffRetry: (() => void) | null = null;

  const canReconnect = () => deps.isWanted() && !page.hidden && deps.isOnline();

  function forgetRetries(): void {
    callOffRetry?.();
    callOffRetry = null;
    tries = 0;
  }

  async function requestReconnect(reason: ReconnectReason = "resume"): Promise<unknown> {
    if (!canReconnect()) {
      if (!deps.isOnline()) forgetRetries();
      return null;
    }
    running ??= reconnect(reason).finally(() => {
      running = null;
    });
    return running;
  }

  async function reconnect(reason: ReconnectReason): Promise<unknown> {
    try {
      const result = await deps.reconnect(reason);
      forgetRetries();
      return result;
    } catch (error) {
      logger.warn("Foreground reconnection failed:", error);
      retryLater();
      return null;
    }
  }

  function retryLater(): void {
    if (callOffRetry || !canReconnect()) return;
    const delay = RETRY_DELAYS_MS[Math.min(tries, RETRY_DELAYS_MS.length - 1)] ?? 0;
    tries += 1;
    callOffRetry = scheduler.after(delay, () => {
      callOffRetry = null;
      void requestReconnect("retry");
    });
  }

  function onVisibilityChange(): void {
    if (!page.hidden) {
      void requestReconnect("visible");
      return;
    }
    forgetRetries();
    deps.onHidden();
  }
  const onOnline = () => void requestReconnect("online");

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
