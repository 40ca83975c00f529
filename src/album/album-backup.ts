/*
 * Keeps album entries as JSON under one key per roster. A guest's key holds a plain list; a
 * player's holds a versioned record, and write() also maintains an index of the rosters that still
 * have entries. Empty lists are removed instead of stored, and damaged or absent entries are read
 * as empty.
 */
import { withCurrentNames } from "../core/saving/current-names";
import type { Logger } from "../shared/logger";
import { isRecord } from "../shared/records";
import type { KeyValueStore } from "../shared/storage";
import { uniqueStrings } from "../shared/stored-values";

const KEY = "kebbro_album_";
const FORMAT_VERSION = 2;

/** An account's locally stored album entries: all of them for a guest, the unsent ones for a player. */
export interface AlbumBackup {
  read(rosterId: string): string[];
  write(rosterId: string, entries: readonly string[]): void;
  /** The rosters that have unsent entries. */
  unsentRosters(): string[];
}

/** For a token without a user id. */
export const NO_BACKUP: AlbumBackup = { read: () => [], write: () => {}, unsentRosters: () => [] };

export function guestAlbumBackup(storage: KeyValueStore, logger: Logger): AlbumBackup {
  return {
    read: (rosterId) => uniqueStrings(readBackup(storage, KEY + rosterId, logger)),
    write: (rosterId, entries) => writeList(storage, KEY + rosterId, entries),
    unsentRosters: () => [],
  };
}

export function playerAlbumBackup(storage: KeyValueStore, userId: string, logger: Logger): AlbumBackup {
  // User 9 and the roster meadow give kebbro_album_user_9_meadow.
  const keyOf = (name: string) => `${KEY}user_${encodeURIComponent(userId)}_${name}`;
  const rostersKey = keyOf("pending_rosters");
  const unsentRosters = () => uniqueStrings(storage.getJson(rostersKey));
  return {
    read(rosterId) {
      const stored = readBackup(storage, keyOf(rosterId), logger);
      // Accepts a bare list as well as the record that write() stores.
      return uniqueStrings(isRecord(stored) ? stored.pendingUnlocks : stored);
    },
    write(rosterId, entries) {
      const key = keyOf(rosterId);
      if (entries.length === 0) storage.remove(key);
      else storage.setJson(key, { version: FORMAT_VERSION, pendingUnlocks: entries });
      // Taking the roster out first keeps it from being listed twice. With meadow and shore in the
      // index, writing entries for meadow gives shore, meadow; writing none leaves shore.
      const others = unsentRosters().filter((id) => id !== rosterId);
      writeList(storage, rostersKey, entries.length > 0 ? [...others, rosterId] : others);
    },
    unsentRosters,
  };
}

function readBackup(storage: KeyValueStore, key: string, logger: Logger): unknown {
  try {
    // An absent key is parsed as null, so it causes no warning.
    return withCurrentNames(JSON.parse(storage.get(key) ?? "null"));
  } catch (error) {
    logger.warn("Failed to load album backup:", error);
    return null;
  }
}

function writeList(storage: KeyValueStore, key: string, texts: readonly string[]): void {
  if (texts.length === 0) storage.remove(key);
  else storage.setJson(key, [...texts]);
}
