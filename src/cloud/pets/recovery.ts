import { hasBattleStart } from "../../battle/pending-starts";
import type { Logger } from "../../shared/logger";
import type { PetAnswer } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import type { PetPage, PlayState } from "../pet-page";
import type { SavePath } from "../saving/save-path";
import type { SetSyncStatus } from "../saving/sync-status";
import type { PetLoader } from "./load-game";

export interface RecoveryDeps {
  client: Pick<CloudClient, "getActivePet">;
  play: PlayState;
  page: Pick<PetPage, "resetFrameClock">;
  loader: Pick<PetLoader, "playPet">;
  savePath: Pick<SavePath, "ensureSaved">;
  setSyncStatus: SetSyncStatus;
  logger: Logger;
}

/**
 * Takes the server's copy over when that has moved on, with what was done here carried over to it. Answers null when
 * the server could not be reached.
 */
export function createRecovery(deps: RecoveryDeps): () => Promise<PetAnswer | null> {
  const { play, savePath, setSyncStatus, logger } = deps;

  return async () => {
    logger.warn("The server's copy of the creature has moved on; taking it over.");
    try {
      const answer = await deps.client.getActivePet();
      await deps.loader.playPet(answer, { force: true });
      const { pet } = play;
      if (pet?._needsSave && !hasBattleStart(pet)) {
        pet._needsSave = false;
        await savePath.ensureSaved();
      }
      deps.page.resetFrameClock();
      setSyncStatus("synced", "Synced");
      return answer;
    } catch (error) {
      setSyncStatus("error", "Offline");
      logger.warn("Cloud state recovery failed:", error);
      return null;
    }
  };
}
