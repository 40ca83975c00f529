/*
 * Fetches the active pet, has it loaded, and sends again what the loaded pet still holds unsent.
 * The steps share one try block, so an error thrown in any of them ends in the Offline status and
 * null.
 */
import { hasBattleStart } from "../../battle/pending-starts";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";
import type { PetResponse } from "../client/responses";
import type { SessionState } from "../pet-page";
import type { SavePath } from "../saving/save-path";
import type { SetSyncStatus } from "../saving/sync-status";
import type { PetLoader } from "./load-game";

export interface RecoveryDeps {
  cloudClient: Pick<CloudClient, "getActivePet">;
  state: SessionState;
  loader: Pick<PetLoader, "loadServerPet">;
  savePath: Pick<SavePath, "ensureSaved">;
  setSyncStatus: SetSyncStatus;
  logger: Logger;
}

/**
 * Recovers from a stale save: loads the server's copy and rebases local changes onto it. Returns null if that
 * fails.
 */
export function createRecovery(deps: RecoveryDeps): () => Promise<PetResponse | null> {
  const { state, savePath, setSyncStatus, logger } = deps;

  return async () => {
    logger.warn(
      "Cloud state advanced in the background; loading authoritative state and rebasing pending commands.",
    );
    try {
      const response = await deps.cloudClient.getActivePet();
      // With force, a copy with a lower revision than the page's is taken too.
      await deps.loader.loadServerPet(response, { force: true });
      // Read after the load, which may have put another pet in the state.
      const { pet } = state;
      if (pet?._needsSave && !hasBattleStart(pet)) {
        pet._needsSave = false;
        await savePath.ensureSaved();
      }
      setSyncStatus("synced", "Synced");
      // This is the fetched copy, not the answer to the save above.
      return response;
    } catch (error) {
      setSyncStatus("error", "Offline");
      logger.warn("Cloud state recovery failed:", error);
      return null;
    }
  };
}
