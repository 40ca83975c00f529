import { syncGameClock } from "../../core/game-clock";
import { applyPetPosition, isSamePetIdentity, petIdentity } from "../../core/saving/live-presentation";
import {
  inheritServerSimulationRevision,
  inheritServerStateRevision,
} from "../../core/saving/reconciliation";
import { applySaveRecord } from "../../core/saving/save-record";
import type { Pet } from "../../data/pet";
import type { PetSaveRecord } from "../../data/save-record";
import { singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import type { PetAnswer } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import { isRetryableFailure } from "../client/request-error";
import type { PetSession } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";
import type { SetSyncStatus } from "../saving/sync-status";

export interface ReconnectSyncDeps {
  client: Pick<CloudClient, "getActivePet">;
  session: PetSession;
  savePath: Pick<SavePath, "saveGame" | "getLastFailure">;
  /** The creature's stay on this device, while the server has lent it; `flush` sends what was played there. */
  offline: { readonly lease: object | null; flush(): Promise<unknown> };
  isOnline(): boolean;
  /** Builds the creature anew from the active record. */
  loadGame(): Promise<unknown>;
  /** Brings purse, frame and surroundings in line with the server's copy. */
  refreshPage(answer: PetAnswer): Promise<unknown>;
  /** The time away has been lived through already: the next frame must not add it. */
  resetFrameClock(): void;
  setSyncStatus: SetSyncStatus;
  logger: Logger;
}

/** Brings the creature up to date with the server after the page was away; fails when the server cannot be reached. */
export function createReconnectSync(deps: ReconnectSyncDeps) {
  const { client, session, savePath, offline, setSyncStatus, logger } = deps;

  async function sync(): Promise<void> {
    await sendWhatIsUnsaved();
    const answer = await client.getActivePet({ catchUp: true });
    session.setCurrentPetId(answer.id);
    await deps.refreshPage(answer);
    const pet = session.getPet();
    if (pet) await takeOver(pet, answer);
  }

  /** The server's copy would take the place of what it has never heard of. */
  async function sendWhatIsUnsaved(): Promise<void> {
    if (!savePath.getLastFailure()) return;
    await savePath.saveGame(true);
    const failure = savePath.getLastFailure();
    if (failure && isRetryableFailure(failure)) throw failure;
  }

  async function takeOver(pet: Pet, { id, state }: PetAnswer): Promise<void> {
    const copy = { ...state, id, cloudPetId: id };
    if (hasBattleStart(pet)) {
      inheritServerStateRevision(pet, copy);
      inheritServerSimulationRevision(pet, copy);
      return;
    }
    const record = isNewer(copy, pet) && session.takeServerState(copy);
    if (!record) return;
    // What a scene or a game shows is not in the record; such a creature is built anew.
    if (pet.screen !== "GAME" || !isSamePetIdentity(pet, record)) return void (await deps.loadGame());
    const place = petIdentity(pet);
    applySaveRecord(pet, record);
    applyPetPosition(pet, place);
    syncGameClock(pet);
  }

  return singleFlight(async () => {
    setSyncStatus("saving", "Reconnecting");
    try {
      if (offline.lease) {
        if (deps.isOnline()) await offline.flush();
        setSyncStatus("local", "Offline");
      } else {
        await sync();
        setSyncStatus("synced", "Synced");
      }
      deps.resetFrameClock();
    } catch (error) {
      logger.warn("Background simulation sync failed:", error);
      setSyncStatus("error", "Offline");
      throw error;
    }
  });
}
