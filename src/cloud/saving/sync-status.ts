export type SyncState = "idle" | "saving" | "synced" | "local" | "error";

/** Tells the player where the creature is safe. */
export type SetSyncStatus = (state: SyncState, text: string) => void;

const INDICATOR = "cloud-sync";

export function createSyncStatus(page: Pick<Document, "getElementById">): SetSyncStatus {
  return (state, text) => {
    const indicator = page.getElementById(INDICATOR);
    if (!indicator) return;
    indicator.textContent = text;
    indicator.dataset.sync = state;
    // Screen readers need not hear of every save, only where something is amiss.
    indicator.ariaLive = state === "local" || state === "error" ? "polite" : "off";
  };
}
