import { singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { pause } from "../../shared/pause";

const BUSY_RETRY_MS = 250;
const MODULE_URL = /https?:\/\/\S+\.js/;

export interface FailedImportDeps {
  fetch(url: string, init: RequestInit): Promise<unknown>;
  /** Whether a reload would cut a battle, a game or an evolution short. */
  isBusy(): boolean;
  ensureSaved(): Promise<void>;
  reload(): void;
  logger: Logger;
}

/**
 * Chromium remembers a failed import until the page reloads, so code that was first needed during an outage would
 * stay missing. Returns a handler for import errors, which saves and reloads if one occurs after an outage has ended.
 * Without an outage it never reloads, so a broken file cannot cause a loop.
 */
export function createImportRecovery(deps: FailedImportDeps): (error: unknown) => Promise<void> {
  let hasSeenOutage = false;

  const saveAndReload = singleFlight(async () => {
    try {
      do {
        while (deps.isBusy()) await pause(BUSY_RETRY_MS);
        await deps.ensureSaved();
      } while (deps.isBusy());
      deps.reload();
    } catch (error) {
      deps.logger.warn("The page was not reloaded, because the save failed:", error);
    }
  });

  return async (error) => {
    const [url] = MODULE_URL.exec(String(error)) ?? [];
    if (!url) return;
    const isReachable = await deps.fetch(url, { cache: "no-store" }).then(
      () => true,
      () => false,
    );
    if (!isReachable) hasSeenOutage = true;
    else if (hasSeenOutage) await saveAndReload();
  };
}
