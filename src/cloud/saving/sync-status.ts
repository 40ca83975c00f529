export type SyncState = "idle" | "saving" | "synced" | "local" | "error";

/** Updates the sync indicator. */
export type SetSyncStatus = (state: SyncState, text: string) => void;

const INDICATOR = "cloud-sync";

export function createSyncStatus(page: Pick<Document, "getElementById">): SetSyncStatus {
  return (state, text) => {
    const indicator = page.getElementById(INDICATOR);
    if (!indicator) return;
    indicator.textContent = text;
    indicator.dataset.sync = state;
    // Announce only problems to screen readers, not every save.
    indicator.ariaLive = state === "local" || state === "error" ? "polite" : "off";
  };
}
