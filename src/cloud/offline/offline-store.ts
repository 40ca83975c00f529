/*
 * Keeps records per account in three IndexedDB object stores, with a key-value area as the second
 * place for whatever the database could not take. Identities are turned into keys at the top; the
 * record layer below stamps each write with a rising number, gathers both places on a read and
 * keeps the latest row per key. Account batches and scoped entries share the outbox and are told
 * apart by `accountKey`. A failed delete leaves a marker row that outranks the record it hides.
 */
import { type IDBPDatabase, openDB } from "idb";
import { withCurrentNames } from "../../core/saving/current-names";
import { createUuid } from "../../shared/ids";
import { numberOrZero } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { createKeyValueStore, type ListableArea } from "../../shared/storage";
import type { OfflineLease, OfflineOutboxBatch, OfflineSnapshot } from "./lease";

const DATABASE_NAME = "zelvo-offline-v1";
const FALLBACK_PREFIX = "zelvo_offline_v1";
/**
 * The names serve as object stores and as part of the fallback keys. Object stores are created
 * only in the upgrade step, so a new name needs a higher database version on devices that already
 * have the database.
 */
const STORES = ["leases", "snapshots", "outbox"] as const;

type StoreName = (typeof STORES)[number];

export interface OfflineIdentity {
  userId: string | null;
  deviceId: string;
}

/**
 * `key` is unique within a store, while `accountKey` is what outbox listings filter by. Leases and
 * snapshots use one value for both, so an account has at most one of each.
 */
export type Keyed<Content> = Content & { key: string; accountKey: string };

type NewBatch = Omit<OfflineOutboxBatch, "batchId" | "createdAt">;

/** A record as it is stored. `isRemoved` hides a record that the database failed to delete. */
interface Row {
  key: string;
  writtenAt?: number;
  isRemoved?: true;
}

interface ScopedEntry {
  entryId: string;
  sequence?: number;
  createdAt?: string;
}

export interface OfflineStoreDeps {
  /** The fallback for when IndexedDB is missing or fails. Even accessing it can throw. */
  openArea(): ListableArea;
  now(): number;
}

export type OfflineStore = ReturnType<typeof createOfflineStore>;

/** Keeps each account's lease, snapshot and outbox on the device. */
export function createOfflineStore(deps: OfflineStoreDeps) {
  const { hold, put, get, list, remove } = createRecordStores(deps);
  const timestamp = () => new Date(deps.now()).toISOString();

  function putOwn<Content extends object>(store: StoreName, identity: OfflineIdentity, content: Content) {
    const accountKey = accountKeyOf(identity);
    // The keys follow the content, so a field of the same name in the content cannot redirect the
    // record.
    return put(store, { ...content, key: accountKey, accountKey });
  }

  async function listEntries<Entry extends { createdAt?: string }>(
    accountKey: string,
    rankOf: (entry: Entry) => unknown,
  ): Promise<Keyed<Entry>[]> {
    const entries = (await list<Keyed<Entry>>("outbox")).filter((entry) => entry.accountKey === accountKey);
    // Equal ranks give a difference of 0, and the order then falls to creation time and key. A
    // missing `createdAt` becomes the text "undefined", which sorts after ISO dates because they
    // begin with a digit.
    const tieBreakOf = ({ createdAt, key }: Keyed<Entry>) => `${createdAt} ${key}`;
    return entries.sort(
      (a, b) => numberOrZero(rankOf(a)) - numberOrZero(rankOf(b)) || (tieBreakOf(a) < tieBreakOf(b) ? -1 : 1),
    );
  }

  function keyedBatch(identity: OfflineIdentity, batch: NewBatch): Keyed<OfflineOutboxBatch> {
    const accountKey = accountKeyOf(identity);
    // The generated id and time come first, so a batch that already carries them keeps its own. A
    // batch returned by `holdOutbox` can therefore go to `putOutbox` under the same key, which
    // replaces the held copy.
    const named = { batchId: `offline:${createUuid()}`, createdAt: timestamp(), ...batch };
    return { ...named, key: `${accountKey}:${named.batchId}`, accountKey };
  }

  const listOutbox = async (identity: OfflineIdentity) =>
    listEntries<OfflineOutboxBatch>(accountKeyOf(identity), ({ queueVersion }) => queueVersion);

  return {
    // Being async turns the exception for a missing user or device id into a rejection.
    // `holdOutbox` is synchronous and throws it directly.
    putLease: async (identity: OfflineIdentity, lease: OfflineLease) => putOwn("leases", identity, lease),
    getLease: async (identity: OfflineIdentity) => get<OfflineLease>("leases", accountKeyOf(identity)),
    removeLease: async (identity: OfflineIdentity) => remove("leases", accountKeyOf(identity)),

    putSnapshot: async (identity: OfflineIdentity, snapshot: OfflineSnapshot) =>
      putOwn("snapshots", identity, { updatedAt: timestamp(), ...snapshot }),
    getSnapshot: async (identity: OfflineIdentity) =>
      get<OfflineSnapshot>("snapshots", accountKeyOf(identity)),
    removeSnapshot: async (identity: OfflineIdentity) => remove("snapshots", accountKeyOf(identity)),

    /** Stores a new batch before it returns, but only until `putOutbox` has put it in the database. */
    holdOutbox(identity: OfflineIdentity, batch: NewBatch) {
      const keyed = keyedBatch(identity, batch);
      hold("outbox", keyed);
      return keyed;
    },
    putOutbox: async (identity: OfflineIdentity, batch: NewBatch) =>
      put("outbox", keyedBatch(identity, batch)),
    /** Oldest first. */
    listOutbox,
    removeOutboxEntry: (key: string) => remove("outbox", key),
    /** Leaves scoped entries in place. */
    async clearOutbox(identity: OfflineIdentity): Promise<void> {
      // Works from a list taken once, so a batch added while the loop runs stays.
      for (const { key } of await listOutbox(identity)) await remove("outbox", key);
    },

    async putScopedOutboxEntry(
      namespace: string,
      identity: OfflineIdentity,
      scopeId: string,
      entry: ScopedEntry,
    ) {
      const scopeKey = scopeKeyOf(namespace, identity, scopeId);
      if (!entry.entryId.trim()) throw new Error("Scoped offline outbox requires entryId");
      // Encoding keeps a colon in the id from looking like a separator: "a:b" becomes "a%3Ab".
      // Putting the same `entryId` again in a scope replaces the entry.
      const key = `${scopeKey}:${encodeURIComponent(entry.entryId)}`;
      // The scope key doubles as `accountKey`, which lets `listEntries` serve both kinds and keeps
      // these entries out of the account's own list.
      return put("outbox", { ...entry, key, accountKey: scopeKey, scopeKey, namespace });
    },
    listScopedOutboxEntries: async (namespace: string, identity: OfflineIdentity, scopeId: string) =>
      listEntries<ScopedEntry>(scopeKeyOf(namespace, identity, scopeId), ({ sequence }) => sequence),
  };
}

function partsOf({ userId, deviceId }: OfflineIdentity): string[] {
  const parts = [userId?.trim() ?? "", deviceId.trim()];
  // A null user and an id of only spaces both count as missing. Without this check, all signed-out
  // users of a device would share one key.
  if (parts.includes("")) throw new Error("Offline storage requires userId and deviceId");
  return parts;
}

const accountKeyOf = (identity: OfflineIdentity) => partsOf(identity).join(":");

function scopeKeyOf(namespace: string, identity: OfflineIdentity, scopeId: string): string {
  const parts = [namespace.trim(), ...partsOf(identity), scopeId.trim()];
  if (parts.includes("")) throw new Error("Scoped offline outbox requires namespace and scopeId");
  // JSON keeps the boundaries between parts: "a:b" with "c" and "a" with "b:c" give different
  // keys.
  return `scoped:${JSON.stringify(parts)}`;
}

/** Writes to IndexedDB, or to the key-value store when that fails. Reads see both, and the newer record wins. */
function createRecordStores({ openArea, now }: OfflineStoreDeps) {
  const fallback = createKeyValueStore(openArea);
  const fallbackKey = (store: StoreName, key: string) => `${FALLBACK_PREFIX}:${store}:${key}`;
  let opening: Promise<IDBPDatabase | null> | undefined;
  let lastWrittenAt = 0;

  function stamped(row: Row): Row {
    // Stamps rise strictly within one instance, even if the clock stands still or goes back:
    // readings of 100, 100 and 90 give 100, 101 and 102.
    lastWrittenAt = Math.max(now(), lastWrittenAt + 1);
    return { ...row, writtenAt: lastWrittenAt };
  }

  /** Resolves to null if the database is missing or the request fails. */
  async function request<Result>(send: (database: IDBPDatabase) => Promise<Result>) {
    // The database is opened once, on the first request. A null outcome is kept too, so later
    // requests then go straight to the fallback.
    opening ??= openOfflineDatabase();
    const database = await opening;
    try {
      // The result is wrapped because a successful delete resolves to undefined, which callers
      // could not tell from failure.
      return database && { result: await send(database) };
    } catch {
      return null;
    }
  }

  function readFallback(name: string): Row[] {
    const row = fallback.getJson(name);
    return isRecord(row) && typeof row.key === "string" ? [{ ...row, key: row.key }] : [];
  }

  function scanFallback(store: StoreName): Row[] {
    try {
      const area = openArea();
      // Names are collected before any row is read. An index without a name becomes an empty
      // string, which the prefix filter drops.
      const names = Array.from({ length: area.length }, (_, index) => area.key(index) ?? "");
      return names.filter((name) => name.startsWith(fallbackKey(store, ""))).flatMap(readFallback);
    } catch {
      return [];
    }
  }

  function writeFallback(store: StoreName, row: Row): void {
    const [name, text] = [fallbackKey(store, row.key), JSON.stringify(row)];
    if (!fallback.set(name, text)) throw new Error("Offline persistent storage is unavailable");
    // The database has already failed to take this version, so a write that did not stick must
    // reach the caller as an error.
    if (fallback.get(name) !== text) throw new Error("Offline persistent storage failed verification");
  }

  return {
    /** Does nothing if the key-value store is full or missing. */
    hold(store: StoreName, row: Row): void {
      fallback.setJson(fallbackKey(store, row.key), stamped(row));
    },
    async put<Content extends Row>(store: StoreName, content: Content): Promise<Content> {
      // Copied before the first await, so changes the caller makes while the database opens do not
      // reach the stored row. The copy is returned without its stamp.
      const copy = structuredClone(content);
      const row = stamped(copy);
      // The fallback row, perhaps a held batch or a removal marker, goes only once the database
      // has the new version.
      if (await request((database) => database.put(store, row))) fallback.remove(fallbackKey(store, row.key));
      else writeFallback(store, row);
      return copy;
    },
    async get<Content>(store: StoreName, key: string): Promise<Content | null> {
      const stored = await request((database) => database.getAll(store, key));
      return (
        newest<Content>([...(stored?.result ?? []), ...readFallback(fallbackKey(store, key))])[0] ?? null
      );
    },
    async list<Content>(store: StoreName): Promise<Content[]> {
      const stored = await request((database) => database.getAll(store));
      return newest([...(stored?.result ?? []), ...scanFallback(store)]);
    },
    async remove(store: StoreName, key: string): Promise<void> {
      // Without a database there is no stored row to hide, so dropping the fallback row is enough.
      // The request must run first, since it sets `opening`.
      const isDeleted = (await request((database) => database.delete(store, key))) || !(await opening);
      if (isDeleted) fallback.remove(fallbackKey(store, key));
      else fallback.setJson(fallbackKey(store, key), stamped({ key, isRemoved: true }));
    },
  };
}

/** The latest version of each record. It may have been written before a species was renamed. */
function newest<Content>(rows: readonly Row[]): Content[] {
  const oldestFirst = rows.toSorted((a, b) => numberOrZero(a.writtenAt) - numberOrZero(b.writtenAt));
  // Later rows overwrite earlier ones in the map: with stamps 5 and 7 for one key, 7 remains.
  // Markers are filtered out afterwards, because dropping them sooner would bring the old record
  // back.
  return [...new Map(oldestFirst.map((row) => [row.key, row])).values()]
    .filter(({ isRemoved }) => !isRemoved)
    .map(({ writtenAt: _writtenAt, ...content }) => withCurrentNames(content as Content));
}

function openOfflineDatabase(): Promise<IDBPDatabase | null> {
  // A promise settles once, so after `blocked` has resolved it to null a later success changes
  // nothing. An exception thrown by `openDB` itself also ends as null.
  return new Promise<IDBPDatabase | null>((resolve, reject) => {
    openDB(DATABASE_NAME, 1, {
      upgrade(database) {
        for (const store of STORES) database.createObjectStore(store, { keyPath: "key" });
      },
      blocked: () => resolve(null),
    }).then(resolve, reject);
  }).catch(() => null);
}
