import { normalizeLoadedState, type RosterLookup } from "../../core/saving/loaded-state";
import { summarizePet } from "../../core/saving/pet-summary";
import type { StoredRecord } from "../../core/saving/save-record";
import type { PetSaveRecord } from "../../data/save-record";
import { isPermanentFailure } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import { numberOrZero } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { stableStringify } from "../../shared/stable-json";
import type { KeyValueStore } from "../../shared/storage";
import type { CloudClient } from "../client/cloud-client";
import { createRequestKey } from "../client/request-keys";
import type { PetResponse } from "../client/responses";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, SessionState } from "../pet-page";
import type { PetSession } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";

const CREATION_KEY = "zelvo_pending_hatch";
/** After this long, hatching again means a new egg rather than a retry. */
const RETRY_WINDOW_MS = 10 * 60_000;

export interface NewPetsDeps {
  client: Pick<CloudClient, "createPet" | "userId">;
  state: SessionState;
  session: Pick<PetSession, "adoptServerPet" | "buildSaveSnapshot">;
  savePath: Pick<SavePath, "ensureSaved">;
  catalogue: RosterLookup;
  offline: Pick<OfflinePlay, "lease" | "prepare" | "release">;
  storage: KeyValueStore;
  page: Pick<PetPage, "refreshAccount">;
  logger: Logger;
}

/** A create request that has had no response yet. */
interface Creation {
  userId: string | null;
  key: string;
  state: PetSaveRecord;
}

/** Creates a pet on the server from a local record: a new egg or a guest's pet. */
export function createNewPets(deps: NewPetsDeps) {
  const { client, state, session, offline, storage, logger } = deps;

  /** A retry for the same pet reuses the stored request, even after a reload, so no second egg is created. */
  function begin(record: PetSaveRecord): Creation {
    const { userId } = client;
    const stored = storage.getJson(CREATION_KEY);
    if (isCreation(stored) && stored.userId === userId && isSamePet(stored.state, record)) return stored;
    const creation = { userId, key: createRequestKey("hatch"), state: record };
    storage.setJson(CREATION_KEY, creation);
    return creation;
  }

  async function create(record: PetSaveRecord, imported: boolean): Promise<PetResponse> {
    const { key, state: sent } = begin(normalizeLoadedState(record, deps.catalogue));
    try {
      const response = await client.createPet(
        {
          rosterId: sent.rosterId ?? "",
          state: sent,
          summary: summarizePet(sent),
          ...(imported && { imported }),
        },
        key,
      );
      storage.remove(CREATION_KEY);
      return response;
    } catch (error) {
      if (isPermanentFailure(error)) storage.remove(CREATION_KEY);
      throw error;
    }
  }

  return async (record: PetSaveRecord, { imported = false } = {}): Promise<PetResponse> => {
    await deps.savePath.ensureSaved();
    if (offline.lease) await offline.release(session.buildSaveSnapshot()?.state ?? null);
    const response = await create(record, imported);
    session.adoptServerPet(response);
    state.isPlayedElsewhere = false;
    // The pet has been created, so a failure below must not be reported as a failed hatch.
    try {
      await offline.prepare(response.id);
      await deps.page.refreshAccount(response);
    } catch (error) {
      logger.warn("Account refresh after hatching failed:", error);
    }
    return response;
  };
}

function isCreation(stored: unknown): stored is Creation {
  return isRecord(stored) && typeof stored.key === "string" && isRecord(stored.state);
}

/** The same egg picked again differs only in its timestamp. */
function isSamePet(one: StoredRecord, other: StoredRecord): boolean {
  const [a, b] = [one, other].map((record) => stableStringify({ ...record, lastPlayed: 0 }));
  return a === b && numberOrZero(other.lastPlayed) - numberOrZero(one.lastPlayed) < RETRY_WINDOW_MS;
}
