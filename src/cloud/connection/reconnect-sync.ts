import { hasBattleStart } from "../../battle/pending-starts";
import {
  inheritServerSimulationRevision,
  inheritServerStateRevision,
} from "../../core/saving/reconciliation";
import { isRetryableFailure } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";
import type { EvolutionController } from "../evolution/evolution-controller";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, SessionState } from "../pet-page";
import type { PetLoader } from "../pets/load-game";
import type { SavePath } from "../saving/save-path";
import type { SetSyncStatus } from "../saving/sync-status";

export interface ReconnectSyncDeps {
  client: Pick<CloudClient, "getActivePet">;
  state: SessionState;
  page: Pick<PetPage, "resetFrameClock" | "refreshAccount">;
  loader: Pick<PetLoader, "loadServerPet">;
  evolution: Pick<EvolutionController, "hasCommittedTransition">;
  savePath: Pick<SavePath, "saveGame" | "getLastFailure">;
  offline: Pick<OfflinePlay, "lease" | "flush">;
  isOnline(): boolean;
  setSyncStatus: SetSyncStatus;
  logger: Logger;
}

/**
 * Syncs the pet with the server. With `catchUp`, also simulates the time away and takes control of the pet.
 * Rejects if the server is unreachable.
 */
export type ReconnectSync = (after: { catchUp: boolean }) => Promise<void>;

export function createReconnectSync(deps: ReconnectSyncDeps): ReconnectSync {
  const { client, state, page, savePath, offline, setSyncStatus, logger } = deps;

  async function sync(catchUp: boolean): Promise<void> {
    await retryFailedSave();
    const response = await client.getActivePet({ catchUp });
    if (catchUp) state.isPlayedElsewhere = false;
    await page.refreshAccount(response, { reconcile: false });
    const { pet } = state;
    // The evolved pet is about to replace this one anyway.
    if (!pet || deps.evolution.hasCommittedTransition()) return;
    if (Number(pet.cloudPetId) === response.id && hasBattleStart(pet)) {
      inheritServerStateRevision(pet, { ...response.state });
      inheritServerSimulationRevision(pet, { ...response.state });
    } else await deps.loader.loadServerPet(response);
  }

  /** Retries a failed save first, so that a rebirth or care given while offline is not lost. */
  async function retryFailedSave(): Promise<void> {
    if (!savePath.getLastFailure()) return;
    await savePath.saveGame(true);
    const failure = savePath.getLastFailure();
    if (failure && isRetryableFailure(failure)) throw failure;
  }

  return async ({ catchUp }) => {
    state.isReconnecting = true;
    setSyncStatus("saving", "Reconnecting");
    try {
      if (offline.lease) {
        if (deps.isOnline()) await offline.flush();
        setSyncStatus("local", "Offline");
      } else {
        await sync(catchUp);
        setSyncStatus("synced", "Synced");
      }
      page.resetFrameClock();
    } catch (error) {
      logger.warn("Background simulation sync failed:", error);
      setSyncStatus("error", "Offline");
      throw error;
    } finally {
      state.isReconnecting = false;
    }
  };
}
