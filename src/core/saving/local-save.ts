import type { PetSaveRecord } from "../../data/save-record";
import type { Logger } from "../../shared/logger";
import { isRecord } from "../../shared/records";
import { type KeyValueStore, parseJson } from "../../shared/storage";
import { readSaveRecord } from "./save-record";

const SAVE_KEY = "kebbro_save_single";

/** Where a text moves that is no record: the next save would overwrite it. */
const UNREADABLE_KEY = "kebbro_save_single_unreadable";
const BACKUP_KEY = "kebbro_save_single_backup";

/** The only copy of the creature of a player without an account. */
export interface LocalSaveStore {
  getSave(): PetSaveRecord | null;
  /** Whether the record was kept; a private window or a full disk refuses it. */
  save(record: PetSaveRecord): boolean;
  /** Takes the save away; it may be the only one of a creature, so one copy stays under another key. */
  deleteSave(): void;
  /** Keeps a copy of a save that cannot be played here, for the next creature's takes its place. */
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
      if (isRecord(stored)) return readSaveRecord(stored);
      const isKept = storage.set(UNREADABLE_KEY, text) && storage.remove(SAVE_KEY);
      logger.warn(
        `The local save is no record; its text lies under "${isKept ? UNREADABLE_KEY : SAVE_KEY}".`,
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
