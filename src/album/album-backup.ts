import { isRecord } from "../shared/records";
import type { KeyValueStore } from "../shared/storage";
import { distinctTexts } from "../shared/stored-values";

const KEY = "kebbro_album_";
const FORM_VERSION = 2;

/** The entries of one account that lie on this device: all of a guest's, and those that the server has yet to take. */
export interface AlbumBackup {
  read(rosterId: string): string[];
  write(rosterId: string, entries: readonly string[]): void;
  /** The rosters with entries that the server has yet to take. */
  unsentRosters(): string[];
}

/** For a sign-in that names no account. */
export const NO_BACKUP: AlbumBackup = { read: () => [], write: () => {}, unsentRosters: () => [] };

export function guestAlbumBackup(storage: KeyValueStore): AlbumBackup {
  return {
    read: (rosterId) => distinctTexts(storage.getJson(KEY + rosterId)),
    write: (rosterId, entries) => writeList(storage, KEY + rosterId, entries),
    unsentRosters: () => [],
  };
}

export function playerAlbumBackup(storage: KeyValueStore, userId: string): AlbumBackup {
  const keyOf = (name: string) => `${KEY}user_${encodeURIComponent(userId)}_${name}`;
  const rostersKey = keyOf("pending_rosters");
  const unsentRosters = () => distinctTexts(storage.getJson(rostersKey));
  return {
    read(rosterId) {
      const stored = storage.getJson(keyOf(rosterId));
      return distinctTexts(isRecord(stored) ? stored.pendingUnlocks : stored);
    },
    write(rosterId, entries) {
      const key = keyOf(rosterId);
      if (entries.length === 0) storage.remove(key);
      else storage.setJson(key, { version: FORM_VERSION, pendingUnlocks: entries });
      const others = unsentRosters().filter((id) => id !== rosterId);
      writeList(storage, rostersKey, entries.length > 0 ? [...others, rosterId] : others);
    },
    unsentRosters,
  };
}

function writeList(storage: KeyValueStore, key: string, texts: readonly string[]): void {
  if (texts.length === 0) storage.remove(key);
  else storage.setJson(key, [...texts]);
}
