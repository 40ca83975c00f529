import type { PetSaveRecord } from "../../data/save-record";
import type { Logger } from "../../shared/logger";
import { isRecord } from "../../shared/records";
import { type KeyValueStore, parseJson } from "../../shared/storage";
import { withCurrentNames } from "./current-names";
import { readSaveRecord } from "./save-record";

const SAVE_KEY = "kebbro_save_single";

/** An unreadable save is moved here, so that the next save does not overwrite it. */
const UNREADABLE_KEY = "kebbro_save_single_unreadable";
const BACKUP_KEY = "kebbro_save_single_backup";

/** Stores a guest's pet, of which there is no other copy. */
export interface LocalSaveStore {
  getSave(): PetSaveRecord | null;
  /** Returns false if the write fails, as in a private window or on a full disk. */
  save(record: PetSaveRecord): boolean;
  /** Deletes the save but keeps a backup, since it may be the pet's only copy. */
  deleteSave(): void;
  /** Backs up a save that cannot be loaded, before a new pet overwrites it. */
  backUp(): void;
}

export function createLocalSaveStore({
  storage,
  logger,
}: {
  storage: KeyValueStore;
  logger: Logger;
}): LocalSaveStore {
  function backUp(): void {
    const text = storage.get(SAVE_KEY);
    if (text !== null) storage.set(BACKUP_KEY, text);
  }

  return {
    getSave() {
      const text = storage.get(SAVE_KEY);
      if (text === null) return null;
      const stored = parseJson(text);
      if (isRecord(stored)) return readSaveRecord(withCurrentNames(stored));
      const isKept = storage.set(UNREADABLE_KEY, text) && storage.remove(SAVE_KEY);
      logger.warn(
        `The local save is unreadable; its contents are kept under "${isKept ? UNREADABLE_KEY : SAVE_KEY}".`,
      );
      return null;
    },
    save: (record) => storage.setJson(SAVE_KEY, record),
    deleteSave() {
      backUp();
      storage.remove(SAVE_KEY);
    },
    backUp,
  };
}
