import { normalizeLoadedState, type RosterLookup } from "../../core/saving/loaded-state";
import { summarizePet } from "../../core/saving/pet-summary";
import type { StoredRecord } from "../../core/saving/save-record";
import type { PetSaveRecord } from "../../data/save-record";
import type { Logger } from "../../shared/logger";
import { numberOrZero } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { stableStringify } from "../../shared/stable-json";
import type { KeyValueStore } from "../../shared/storage";
import type { PetAnswer } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import { isFinalRefusal } from "../client/request-error";
import { newRequestKey } from "../client/request-keys";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage, PlayState } from "../pet-page";
import type { PetSession } from "../saving/pet-session";
import type { SavePath } from "../saving/save-path";

const CREATION_KEY = "zelvo_pending_hatch";
/** Later the player wants another egg, not the one whose answer was lost. */
const LONGEST_TRY_MS = 10 * 60_000;

export interface NewPetsDeps {
  client: Pick<CloudClient, "createPet" | "userId">;
  play: PlayState;
  session: Pick<PetSession, "takeServerPet" | "buildSaveSnapshot">;
  savePath: Pick<SavePath, "ensureSaved">;
  catalogue: RosterLookup;
  offline: Pick<OfflinePlay, "lease" | "prepare" | "release">;
  storage: KeyValueStore;
  page: Pick<PetPage, "refreshAccount">;
  logger: Logger;
}

/** A creature that the server was asked to take in. */
interface Creation {
  userId: string | null;
  key: string;
  state: PetSaveRecord;
}

/** Hands a creature that exists only here to the server: a new egg, or one that lived without an account. */
export function createNewPets(deps: NewPetsDeps) {
  const { client, play, session, offline, storage, logger } = deps;

  /** The same creature asked for again is the same request, also after a reload: it makes no second egg. */
  function begin(state: PetSaveRecord): Creation {
    const { userId } = client;
    const stored = storage.getJson(CREATION_KEY);
    if (isCreation(stored) && stored.userId === userId && isSameCreature(stored.state, state)) return stored;
    const creation = { userId, key: newRequestKey("hatch"), state };
    storage.setJson(CREATION_KEY, creation);
    return creation;
  }

  async function create(record: PetSaveRecord): Promise<PetAnswer> {
    const { key, state } = begin(normalizeLoadedState(record, deps.catalogue));
    try {
      const answer = await client.createPet(
        { rosterId: state.rosterId ?? "", state, summary: summarizePet(state) },
        key,
      );
      storage.remove(CREATION_KEY);
      return answer;
    } catch (error) {
      if (isFinalRefusal(error)) storage.remove(CREATION_KEY);
      throw error;
    }
  }

  return async (record: PetSaveRecord): Promise<PetAnswer> => {
    await deps.savePath.ensureSaved();
    if (offline.lease) await offline.release(session.buildSaveSnapshot()?.state ?? null);
    const answer = await create(record);
    session.takeServerPet(answer);
    play.isPlayedElsewhere = false;
    // The creature exists: what follows cannot undo that, and will be made up for.
    try {
      await offline.prepare(answer.id);
      await deps.page.refreshAccount(answer);
    } catch (error) {
      logger.warn("The account could not be read after a hatch:", error);
    }
    return answer;
  };
}

function isCreation(stored: unknown): stored is Creation {
  return isRecord(stored) && typeof stored.key === "string" && isRecord(stored.state);
}

/** An egg that is chosen again differs only in the moment of the choice. */
function isSameCreature(one: StoredRecord, other: StoredRecord): boolean {
  const [a, b] = [one, other].map((record) => stableStringify({ ...record, lastPlayed: 0 }));
  return a === b && numberOrZero(other.lastPlayed) - numberOrZero(one.lastPlayed) < LONGEST_TRY_MS;
}
