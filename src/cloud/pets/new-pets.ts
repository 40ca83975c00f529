import { normalizeLoadedState, type RosterLookup } from "../../core/saving/loaded-state";
import { cloudPetSummary } from "../../core/saving/pet-summary";
import type { StoredRecord } from "../../core/saving/save-record";
import type { PetSaveRecord } from "../../data/save-record";
import { isPermanentFailure } from "../../shared/errors";
import { numberOrZero } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { stableStringify } from "../../shared/stable-json";
import type { KeyValueStore } from "../../shared/storage";
import type { CloudClient } from "../client/cloud-client";
import { createRequestKey } from "../client/request-keys";
import type { PetResponse } from "../client/responses";
import type { PetSession } from "../saving/pet-session";
import type { HandOver } from "./hand-over";

const CREATION_KEY = "zelvo_pending_hatch";
/** After this long, hatching again means a new egg rather than a retry. */
const RETRY_WINDOW_MS = 10 * 60_000;

export interface NewPetsDeps {
  cloudClient: Pick<CloudClient, "createPet" | "userId">;
  session: Pick<PetSession, "adoptServerPet">;
  handOver: HandOver;
  catalogue: RosterLookup;
  storage: KeyValueStore;
}

/** A create request that has had no response yet. */
interface Creation {
  userId: string | null;
  key: string;
  state: PetSaveRecord;
}

/** Creates a pet on the server from a local record: a new egg or a guest's pet. */
export function createNewPets(deps: NewPetsDeps) {
  const { cloudClient, session, handOver, storage } = deps;

  /** A retry for the same pet reuses the stored request, even after a reload, so no second egg is created. */
  function begin(record: PetSaveRecord): Creation {
    const { userId } = cloudClient;
    const stored = storage.getJson(CREATION_KEY);
    if (isCreation(stored) && stored.userId === userId && isSamePet(stored.state, record)) return stored;
    const creation = { userId, key: createRequestKey("hatch"), state: record };
    storage.setJson(CREATION_KEY, creation);
    return creation;
  }

  async function create(record: PetSaveRecord, imported: boolean): Promise<PetResponse> {
    const { key, state: sent } = begin(normalizeLoadedState(record, deps.catalogue));
    try {
      const response = await cloudClient.createPet(
        {
          rosterId: sent.rosterId ?? "",
          state: sent,
          summary: cloudPetSummary(sent),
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

  return (record: PetSaveRecord, { imported = false } = {}): Promise<PetResponse> =>
    handOver.withPetOutOfPlay(null, async () => {
      const response = await create(record, imported);
      session.adoptServerPet(response);
      await handOver.welcome(response);
      return response;
    });
}

function isCreation(stored: unknown): stored is Creation {
  return isRecord(stored) && typeof stored.key === "string" && isRecord(stored.state);
}

/** The same egg picked again differs only in its timestamp. */
function isSamePet(one: StoredRecord, other: StoredRecord): boolean {
  const [a, b] = [one, other].map((record) => stableStringify({ ...record, lastPlayed: 0 }));
  return a === b && numberOrZero(other.lastPlayed) - numberOrZero(one.lastPlayed) < RETRY_WINDOW_MS;
}
