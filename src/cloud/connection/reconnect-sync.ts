import { isRetryableFailure } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";
import type { EvolutionController } from "../evolution/evolution-controller";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, SessionState } from "../pet-page";
import type { PetLoader } from "../pets/load-game";
import type { PetSession } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";
import type { SetSyncStatus } from "../saving/sync-status";
import type { Scheduler } from "../scheduler";

/** The pet stands still for no longer than this. A later response does no harm: its pet says how far it has lived. */
const PATIENCE_MS = 8000;

export interface ReconnectSyncDeps {
  cloudClient: Pick<CloudClient, "getActivePet">;
  state: SessionState;
  session: Pick<PetSession, "hasUnsentTime">;
  page: Pick<PetPage, "refreshAccount">;
  loader: Pick<PetLoader, "loadServerPet">;
  evolution: Pick<EvolutionController, "hasCommittedTransition">;
  savePath: Pick<SavePath, "saveGame" | "getLastFailure">;
  offline: Pick<OfflinePlay, "lease" | "flush">;
  isOnline(): boolean;
  scheduler: Pick<Scheduler, "after">;
  setSyncStatus: SetSyncStatus;
  logger: Logger;
}

/**
 * Syncs the pet with the server. With `catchUp`, also simulates the time away and takes control of the pet.
 * Rejects if the server is unreachable.
 */
export type ReconnectSync = (after: { catchUp: boolean }) => Promise<void>;

export function createReconnectSync(deps: ReconnectSyncDeps): ReconnectSync {
  const { cloudClient, state, page, savePath, offline, setSyncStatus, logger } = deps;

  async function sync(catchUp: boolean): Promise<void> {
    await saveUnsent(catchUp);
    const response = await cloudClient.getActivePet({ catchUp });
    if (catchUp) state.isPlayedElsewhere = false;
    await page.refreshAccount(response, { reconcile: false });
    // The evolved pet is about to replace this one anyway.
    if (state.pet && !deps.evolution.hasCommittedTransition()) await deps.loader.loadServerPet(response);
  }

  /**
   * Saves first, so that a rebirth or care given while offline is not lost, and that the server lives only the time
   * that this page has not.
   */
  async function saveUnsent(catchUp: boolean): Promise<void> {
    if (!savePath.getLastFailure() && !(catchUp && deps.session.hasUnsentTime())) return;
    await savePath.saveGame(true);
    const failure = savePath.getLastFailure();
    if (failure && isRetryableFailure(failure)) throw failure;
  }

  async function syncLease(): Promise<void> {
    if (deps.isOnline()) await offline.flush();
  }

  /** Rejects once the player has waited long enough. */
  async function inTime(work: Promise<void>): Promise<void> {
    let cancel = () => {};
    const timeout = new Promise<never>((_, reject) => {
      cancel = deps.scheduler.after(PATIENCE_MS, () => reject(new Error("The server does not respond")));
    });
    await Promise.race([work, timeout]).finally(cancel);
  }

  return async ({ catchUp }) => {
    state.isReconnecting = true;
    setSyncStatus("saving", "Reconnecting");
    try {
      await inTime(offline.lease ? syncLease() : sync(catchUp));
      if (offline.lease) setSyncStatus("local", "Offline");
      else setSyncStatus("synced", "Synced");
    } catch (error) {
      logger.warn("Background simulation sync failed:", error);
      setSyncStatus("error", "Offline");
      throw error;
    } finally {
      state.isReconnecting = false;
    }
  };
}
