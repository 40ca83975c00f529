/*
 * Keeps one save per user id in key-value storage. A write replaces the previous entry, and a read
 * passes it through withCurrentNames before checking its shape, so callers get a save or null.
 */
import { withCurrentNames } from "../../core/saving/current-names";
import type { PetSaveRecord } from "../../data/save-record";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";
import type { CloudClient } from "../client/cloud-client";
import type { SaveOptions } from "../client/save-request";

const KEY = "zelvo_unsent_save";

/** A save that has not reached the server. */
export interface UnsentSave {
  petId: number;
  state: PetSaveRecord;
  change: SaveOptions;
}

export interface UnsentSaveStore {
  read(): UnsentSave | null;
  write(save: UnsentSave): void;
  clear(): void;
}

/** Stores each account's newest unsent save locally, so that it survives closing the page. */
export function createUnsentSaveStore({
  cloudClient,
  storage,
}: {
  cloudClient: Pick<CloudClient, "userId">;
  storage: KeyValueStore;
}): UnsentSaveStore {
  // Built on every call, so a change of user id takes effect at once and accounts never share an
  // entry.
  const key = () => `${KEY}:${cloudClient.userId}`;
  return {
    read() {
      const stored = withCurrentNames(storage.getJson(key()));
      return isUnsentSave(stored) ? stored : null;
    },
    write: (save) => void storage.setJson(key(), save),
    clear: () => void storage.remove(key()),
  };
}

function isUnsentSave(stored: unknown): stored is UnsentSave {
  // Only the outer shape is checked; the fields inside state and change are not.
  return (
    isRecord(stored) && typeof stored.petId === "number" && isRecord(stored.state) && isRecord(stored.change)
  );
}
