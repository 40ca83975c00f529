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
import type { PetPage, PlayState } from "../pet-page";
import type { PetLoader } from "../pets/load-game";
import type { SavePath } from "../saving/save-path";
import type { SetSyncStatus } from "../saving/sync-status";

export interface ReconnectSyncDeps {
  client: Pick<CloudClient, "getActivePet">;
  play: PlayState;
  page: Pick<PetPage, "resetFrameClock" | "refreshAccount">;
  loader: Pick<PetLoader, "playPet">;
  evolution: Pick<EvolutionController, "hasCommittedTransition">;
  savePath: Pick<SavePath, "saveGame" | "getLastFailure">;
  offline: Pick<OfflinePlay, "lease" | "flush">;
  isOnline(): boolean;
  setSyncStatus: SetSyncStatus;
  logger: Logger;
}

/**
 * Brings the creature up to date with the server, after a time away also with that time, and plays it here again.
 * Fails when the server cannot be reached.
 */
export type ReconnectSync = (after: { catchUp: boolean }) => Promise<void>;

export function createReconnectSync(deps: ReconnectSyncDeps): ReconnectSync {
  const { client, play, page, savePath, offline, setSyncStatus, logger } = deps;

  async function sync(catchUp: boolean): Promise<void> {
    await sendWhatIsUnsaved();
    const answer = await client.getActivePet({ catchUp });
    if (catchUp) play.isPlayedElsewhere = false;
    await page.refreshAccount(answer);
    const { pet } = play;
    // The creature's next form is on its way to the page already.
    if (!pet || deps.evolution.hasCommittedTransition()) return;
    if (Number(pet.cloudPetId) === answer.id && hasBattleStart(pet)) {
      inheritServerStateRevision(pet, { ...answer.state });
      inheritServerSimulationRevision(pet, { ...answer.state });
    } else await deps.loader.playPet(answer);
  }

  /** What has failed to be saved is made up for first: a rebirth, or all that was done without connection. */
  async function sendWhatIsUnsaved(): Promise<void> {
    if (!savePath.getLastFailure()) return;
    await savePath.saveGame(true);
    const failure = savePath.getLastFailure();
    if (failure && isRetryableFailure(failure)) throw failure;
  }

  return async ({ catchUp }) => {
    play.isReconnecting = true;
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
      play.isReconnecting = false;
    }
  };
}
