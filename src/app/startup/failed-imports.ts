import type { Confirmations } from "../../render/page/dialog";

export interface FailedImportDeps {
  /** Any request that rejects while the server cannot be reached. */
  pingServer(): Promise<unknown>;
  dialog: Pick<Confirmations, "confirm">;
  reload(): void;
}

/** The first failure may date from an outage that has just ended. */
const FAILURES_BEFORE_OFFER = 2;

/**
 * Returns the handler for a failed `import()`. Some browsers cache the failure until the page reloads, and an updated
 * server no longer has the old files. If imports keep failing although the server responds, it offers a reload, once.
 */
export function createFailedImportHandler({ pingServer, dialog, reload }: FailedImportDeps) {
  let failures = 0;
  return async (): Promise<void> => {
    if (failures >= FAILURES_BEFORE_OFFER) return;
    try {
      await pingServer();
    } catch {
      return;
    }
    if (++failures !== FAILURES_BEFORE_OFFER) return;
    const isConfirmed = await dialog.confirm({
      title: "Reload Needed",
      message: "Some of the game could not be loaded. Reload the page to try again.",
      confirmLabel: "Reload",
      cancelLabel: "Later",
    });
    if (isConfirmed) reload();
  };
}
