import type { Confirmations } from "../../render/page/dialog";
import { singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { pause } from "../../shared/pause";

const BUSY_RETRY_MS = 250;
const FAILURES_BEFORE_OFFER = 2;
const RELOAD_OFFER = {
  title: "Reload Needed",
  message: "Some of the game could not be loaded. Reload the page to try again.",
  confirmLabel: "Reload",
  cancelLabel: "Later",
};

export interface FailedImportDeps {
  /** Any request that rejects while the server cannot be reached. */
  pingServer(): Promise<unknown>;
  /** Whether a reload would cut a battle, a game or an evolution short. */
  isBusy(): boolean;
  ensureSaved(): Promise<void>;
  dialog: Pick<Confirmations, "confirm">;
  reload(): void;
  logger: Logger;
}

/**
 * Some browsers remember a failed import until the page reloads, so code that was first needed during an outage would
 * stay missing. Returns a handler for import errors, which saves and reloads if one occurs after an outage has ended.
 * Without an outage it asks first, and only once, so a broken file cannot cause a loop.
 */
export function createImportRecovery(deps: FailedImportDeps): () => Promise<void> {
  let hasSeenOutage = false;
  let failures = 0;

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

  return async () => {
    try {
      await deps.pingServer();
    } catch {
      hasSeenOutage = true;
      return;
    }
    failures += 1;
    if (hasSeenOutage || (failures === FAILURES_BEFORE_OFFER && (await deps.dialog.confirm(RELOAD_OFFER)))) {
      await saveAndReload();
    }
  };
}
