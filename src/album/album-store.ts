import type { CloudClient } from "../cloud/client/cloud-client";
import type { AlbumResponse } from "../cloud/client/responses";
import { isPermanentFailure } from "../shared/errors";
import { chainByKey, latestOnly } from "../shared/flight";
import type { Logger } from "../shared/logger";
import { bareRecord } from "../shared/records";
import type { KeyValueStore } from "../shared/storage";
import { mapOf, uniqueStrings } from "../shared/stored-values";
import { type AlbumBackup, guestAlbumBackup, NO_BACKUP, playerAlbumBackup } from "./album-backup";

/** Entries by roster id: species names, and markers such as "__encountered__:Brindle". */
export type UnlocksByRoster = Readonly<Record<string, readonly string[]>>;

export interface AlbumStoreDeps {
  cloudClient: Pick<
    CloudClient,
    "isAuthenticated" | "userId" | "getAlbum" | "getAlbums" | "unlockAlbumSpecies"
  >;
  storage: KeyValueStore;
  /** Called with the active roster's entries whenever they may have changed. */
  onChange(unlocks: readonly string[]): void;
  logger: Logger;
}

export interface UnlockResult {
  /** False if the entry was already unlocked. */
  changed: boolean;
  unlocks: string[];
}

/** One account's album state. */
interface Account {
  key: string;
  isOnServer: boolean;
  backup: AlbumBackup;
  /** Entries from the latest server responses. */
  confirmed: Record<string, string[]>;
  /** Those of them that the server has seen earned. */
  earned: Record<string, string[]>;
  /** Entries not yet accepted by the server. Also held in memory in case storage is full. */
  unsent: Record<string, string[]>;
}

export type AlbumStore = ReturnType<typeof createAlbumStore>;

/**
 * Tracks the player's album entries per roster. An unlock shows immediately and is stored locally until the
 * server accepts it. A guest's entries move to the first account that signs in.
 */
export function createAlbumStore({ cloudClient, storage, onChange, logger }: AlbumStoreDeps) {
  const runInOrder = chainByKey();
  const beginRefresh = latestOnly();
  let activeRosterId = "";
  let current = openAccount();

  function openAccount(): Account {
    const { userId } = cloudClient;
    const isGuest = !cloudClient.isAuthenticated();
    const ownBackup = userId === null ? NO_BACKUP : playerAlbumBackup(storage, userId, logger);
    return {
      key: accountKey(),
      isOnServer: !isGuest && userId !== null,
      backup: isGuest ? guestAlbumBackup(storage, logger) : ownBackup,
      confirmed: bareRecord(),
      earned: bareRecord(),
      unsent: bareRecord(),
    };
  }

  function accountKey(): string {
    if (!cloudClient.isAuthenticated()) return "anonymous";
    return cloudClient.userId === null ? "authenticated:unknown" : `user:${cloudClient.userId}`;
  }

  /** Returns the signed-in account, resetting the store if it has changed. */
  function account(): Account {
    if (current.key === accountKey()) return current;
    current = openAccount();
    activeRosterId = "";
    onChange([]);
    return current;
  }

  /** Entries that exist only on this device. */
  function unsentOf({ unsent, backup }: Account, rosterId: string): string[] {
    return uniqueStrings([...backup.read(rosterId), ...(unsent[rosterId] ?? [])]);
  }

  function unlocksOf(owner: Account, rosterId: string): string[] {
    return uniqueStrings([...(owner.confirmed[rosterId] ?? []), ...unsentOf(owner, rosterId)]);
  }

  function publish(owner: Account): void {
    if (owner === account()) onChange(unlocksOf(owner, activeRosterId));
  }

  function queueUnsent({ backup, unsent }: Account, rosterId: string, entries: readonly string[]): void {
    unsent[rosterId] = uniqueStrings([...(unsent[rosterId] ?? []), ...entries]);
    backup.write(rosterId, uniqueStrings([...backup.read(rosterId), ...entries]));
  }

  function takeEarned(owner: Account, { earned }: AlbumResponse): void {
    if (earned) owner.earned = mapOf(earned, uniqueStrings);
  }

  /** Uploads an entry. Returns false if the server already had it. */
  async function send(owner: Account, rosterId: string, entry: string): Promise<boolean> {
    const { backup, unsent, confirmed } = owner;
    const known = confirmed[rosterId] ?? [];
    const isNew = !known.includes(entry);
    const response = isNew ? await cloudClient.unlockAlbumSpecies(rosterId, entry) : {};
    const { unlocks, changed = isNew } = response;
    takeEarned(owner, response);
    if (isNew) confirmed[rosterId] = uniqueStrings(unlocks ?? [...known, entry]);
    unsent[rosterId] = (unsent[rosterId] ?? []).filter((other) => other !== entry);
    backup.write(
      rosterId,
      backup.read(rosterId).filter((other) => other !== entry),
    );
    return changed;
  }

  /** Uploads a roster's unsent entries. A permanently rejected entry does not block the others. */
  async function sendUnsent(owner: Account, rosterId: string): Promise<void> {
    for (const entry of unsentOf(owner, rosterId)) {
      if (owner !== account()) return;
      try {
        await send(owner, rosterId, entry);
      } catch (error) {
        if (!isPermanentFailure(error)) throw error;
        logger.warn(`The server rejected album entry "${entry}" of ${rosterId}:`, error);
      }
    }
  }

  /** Uploads every roster's unsent entries. A failure in one roster does not block the others. */
  async function sendAllUnsent(owner: Account): Promise<void> {
    for (const rosterId of owner.backup.unsentRosters()) {
      try {
        await sendUnsent(owner, rosterId);
      } catch (error) {
        logger.warn(`Cloud album outbox sync failed for ${rosterId}:`, error);
      }
    }
  }

  /** Fetches every roster's album, falling back to the given roster's alone. */
  async function fetchAlbums(owner: Account, rosterId: string): Promise<void> {
    const response = await cloudClient.getAlbums(rosterId).catch(() => cloudClient.getAlbum(rosterId));
    takeEarned(owner, response);
    if (response.albums) owner.confirmed = mapOf(response.albums, uniqueStrings);
    else if (response.unlocks)
      owner.confirmed[response.rosterId ?? rosterId] = uniqueStrings(response.unlocks);
  }

  /**
   * Runs an account's requests in sequence, so that responses cannot arrive out of order. Logs `warning` and
   * returns false if the work fails.
   */
  async function onServer(owner: Account, warning: string, work: () => Promise<void>): Promise<boolean> {
    try {
      await runInOrder(owner.key, async () => {
        if (owner === account()) await work();
      });
      return owner === account();
    } catch (error) {
      logger.warn(warning, error);
      return false;
    } finally {
      publish(owner);
    }
  }

  /** Moves a roster's guest entries to the account. */
  function adoptGuestEntries(owner: Account, rosterId: string): void {
    const guest = guestAlbumBackup(storage, logger);
    const entries = guest.read(rosterId);
    if (entries.length === 0) return;
    queueUnsent(owner, rosterId, entries);
    guest.write(rosterId, []);
  }

  async function unlockForRoster(rosterId: string, entry: string): Promise<UnlockResult> {
    const owner = account();
    const known = unlocksOf(owner, rosterId);
    if (!rosterId || !entry || known.includes(entry)) return { changed: false, unlocks: known };
    queueUnsent(owner, rosterId, [entry]);
    publish(owner);
    let changed = true;
    if (owner.isOnServer) {
      await onServer(owner, "Cloud album unlock failed, keeping account backup:", async () => {
        changed = await send(owner, rosterId, entry);
      });
    }
    return { changed, unlocks: unlocksOf(owner, rosterId) };
  }

  function projectedUnlocks(owner: Account, rosterIds: readonly string[]): Record<string, string[]> {
    const ids = uniqueStrings([...Object.keys(owner.confirmed), ...Object.keys(owner.unsent), ...rosterIds]);
    const filled = ids.map((id) => [id, unlocksOf(owner, id)] as const);
    return bareRecord(filled.filter(([, unlocks]) => unlocks.length > 0));
  }

  return {
    /** Detects an account change, including one made in another tab. */
    ensureAccountContext: (): string => account().key,
    get activeRosterId(): string | null {
      return activeRosterId || null;
    },
    getProjectedUnlocksByRoster: (rosterIds: readonly string[]) => projectedUnlocks(account(), rosterIds),
    /** The entries that unlock eggs. The album also shows what a guest or an uploaded pet has discovered. */
    getEggUnlocksByRoster(rosterIds: readonly string[]): UnlocksByRoster {
      const owner = account();
      return owner.isOnServer ? owner.earned : projectedUnlocks(owner, rosterIds);
    },
    /** The entries that the server is known to have. */
    getAuthoritativeUnlocksByRoster: (): UnlocksByRoster => account().confirmed,
    /** Takes an earlier copy of the server's entries for the rosters that have not been fetched. */
    restoreAuthoritativeUnlocks(stored: unknown): void {
      const owner = account();
      Object.assign(owner.confirmed, { ...mapOf(stored, uniqueStrings), ...owner.confirmed });
      publish(owner);
    },

    /** Makes a roster active and syncs its entries with the server. */
    async load(rosterId: string): Promise<string[]> {
      const owner = account();
      if (!rosterId) return unlocksOf(owner, activeRosterId);
      if (owner.isOnServer) adoptGuestEntries(owner, rosterId);
      activeRosterId = rosterId;
      publish(owner);
      if (owner.isOnServer) {
        await onServer(owner, "Cloud album sync failed, keeping account backup:", async () => {
          // Another roster became active meanwhile.
          if (activeRosterId !== rosterId) return;
          const response = await cloudClient.getAlbum(rosterId);
          takeEarned(owner, response);
          if (response.unlocks) owner.confirmed[rosterId] = uniqueStrings(response.unlocks);
          await sendUnsent(owner, rosterId);
        });
      }
      return unlocksOf(owner, rosterId);
    },

    /**
     * Uploads all unsent entries, then fetches every roster's album. Returns false if nothing was applied.
     */
    async refreshAccountSnapshot({ rosterId = "bazok-v1" } = {}): Promise<boolean> {
      const owner = account();
      if (!owner.isOnServer) return false;
      const isNewest = beginRefresh();
      const isDone = await onServer(owner, `Field guide album sync failed for ${rosterId}:`, async () => {
        if (!isNewest()) return;
        await sendAllUnsent(owner);
        await fetchAlbums(owner, rosterId);
      });
      return isDone && isNewest();
    },

    unlockForRoster,
    /** Unlocks a species in the active roster. Returns false if it was already unlocked. */
    async unlock(species: string): Promise<boolean> {
      return activeRosterId !== "" && (await unlockForRoster(activeRosterId, species)).changed;
    },
  };
}
