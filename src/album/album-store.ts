import type { CloudClient } from "../cloud/client/cloud-client";
import { isFinalRefusal } from "../cloud/client/request-error";
import { chainByKey, latestOnly } from "../shared/flight";
import type { Logger } from "../shared/logger";
import { bareRecord } from "../shared/records";
import type { KeyValueStore } from "../shared/storage";
import { distinctTexts, mapOf } from "../shared/stored-values";
import { type AlbumBackup, guestAlbumBackup, NO_BACKUP, playerAlbumBackup } from "./album-backup";

/** Entries by roster id: species names, and marks such as "__encountered__:Brindle". */
export type UnlocksByRoster = Readonly<Record<string, readonly string[]>>;

export interface AlbumStoreDeps {
  client: Pick<CloudClient, "isAuthenticated" | "userId" | "getAlbum" | "getAlbums" | "unlockAlbumSpecies">;
  storage: KeyValueStore;
  /** Hears the entries of the roster that is shown, whenever they may have changed. */
  onChange(unlocks: readonly string[]): void;
  logger: Logger;
}

export interface UnlockResult {
  /** False when the account had the entry already. */
  changed: boolean;
  unlocks: string[];
}

/** What is known of one account's album. */
interface Account {
  key: string;
  isOnServer: boolean;
  backup: AlbumBackup;
  /** As the server has answered last. */
  confirmed: Record<string, string[]>;
  /** Entries that the server has yet to take; a full storage keeps them nowhere else. */
  unsent: Record<string, string[]>;
}

export type AlbumStore = ReturnType<typeof createAlbumStore>;

/**
 * Keeps what the player has discovered, roster by roster. An entry counts at once; until the server has taken it, it
 * waits on this device. Whoever signs in brings along what was discovered here before.
 */
export function createAlbumStore({ client, storage, onChange, logger }: AlbumStoreDeps) {
  const inTurn = chainByKey();
  const beginRefresh = latestOnly();
  let activeRosterId = "";
  let current = openAccount();

  function openAccount(): Account {
    const { userId } = client;
    const isGuest = !client.isAuthenticated();
    const ownBackup = userId === null ? NO_BACKUP : playerAlbumBackup(storage, userId);
    return {
      key: accountKey(),
      isOnServer: !isGuest && userId !== null,
      backup: isGuest ? guestAlbumBackup(storage) : ownBackup,
      confirmed: bareRecord(),
      unsent: bareRecord(),
    };
  }

  function accountKey(): string {
    if (!client.isAuthenticated()) return "anonymous";
    return client.userId === null ? "authenticated:unknown" : `user:${client.userId}`;
  }

  /** The account that is signed in now; a new one starts with an empty album. */
  function account(): Account {
    if (current.key === accountKey()) return current;
    current = openAccount();
    activeRosterId = "";
    onChange([]);
    return current;
  }

  /** What lies on this device only. */
  function waitingOf({ unsent, backup }: Account, rosterId: string): string[] {
    return distinctTexts([...backup.read(rosterId), ...(unsent[rosterId] ?? [])]);
  }

  function unlocksOf(owner: Account, rosterId: string): string[] {
    return distinctTexts([...(owner.confirmed[rosterId] ?? []), ...waitingOf(owner, rosterId)]);
  }

  function publish(owner: Account): void {
    if (owner === account()) onChange(unlocksOf(owner, activeRosterId));
  }

  function keepUnsent({ backup, unsent }: Account, rosterId: string, entries: readonly string[]): void {
    unsent[rosterId] = distinctTexts([...(unsent[rosterId] ?? []), ...entries]);
    backup.write(rosterId, distinctTexts([...backup.read(rosterId), ...entries]));
  }

  /** Lets the server have the entry; false when it had it before. */
  async function send(owner: Account, rosterId: string, entry: string): Promise<boolean> {
    const { backup, unsent, confirmed } = owner;
    const known = confirmed[rosterId] ?? [];
    const isNew = !known.includes(entry);
    const { unlocks, changed = isNew } = isNew ? await client.unlockAlbumSpecies(rosterId, entry) : {};
    if (isNew) confirmed[rosterId] = distinctTexts(unlocks ?? [...known, entry]);
    unsent[rosterId] = (unsent[rosterId] ?? []).filter((other) => other !== entry);
    backup.write(
      rosterId,
      backup.read(rosterId).filter((other) => other !== entry),
    );
    return changed;
  }

  /** Sends what waits for the server. One entry that it refuses does not hold up the others. */
  async function sendUnsent(owner: Account, rosterId: string): Promise<void> {
    for (const entry of waitingOf(owner, rosterId)) {
      if (owner !== account()) return;
      try {
        await send(owner, rosterId, entry);
      } catch (error) {
        if (!isFinalRefusal(error)) throw error;
        logger.warn(`The album has not taken "${entry}" of ${rosterId}:`, error);
      }
    }
  }

  /** All requests of an account run one after another, so that no answer is older than the one before. */
  async function onServer(owner: Account, work: () => Promise<void>): Promise<boolean> {
    try {
      await inTurn(owner.key, async () => {
        if (owner === account()) await work();
      });
      return owner === account();
    } catch (error) {
      logger.warn("The album could not be synchronized; it waits on this device:", error);
      return false;
    } finally {
      publish(owner);
    }
  }

  /** What a guest has discovered on this device belongs to whoever signs in first. */
  function adoptGuestEntries(owner: Account, rosterId: string): void {
    const guest = guestAlbumBackup(storage);
    const entries = guest.read(rosterId);
    if (entries.length === 0) return;
    keepUnsent(owner, rosterId, entries);
    guest.write(rosterId, []);
  }

  async function unlockForRoster(rosterId: string, entry: string): Promise<UnlockResult> {
    const owner = account();
    const known = unlocksOf(owner, rosterId);
    if (!rosterId || !entry || known.includes(entry)) return { changed: false, unlocks: known };
    keepUnsent(owner, rosterId, [entry]);
    publish(owner);
    let changed = true;
    if (owner.isOnServer) {
      await onServer(owner, async () => {
        changed = await send(owner, rosterId, entry);
      });
    }
    return { changed, unlocks: unlocksOf(owner, rosterId) };
  }

  return {
    /** Notices a change of the sign-in, also by another page. */
    ensureAccountContext: (): string => account().key,
    get activeRosterId(): string | null {
      return activeRosterId || null;
    },
    /** The entries of the roster that is shown. */
    getUnlocks: (): string[] => unlocksOf(account(), activeRosterId),
    getProjectedUnlocksByRoster(rosterIds: readonly string[]): Record<string, string[]> {
      const owner = account();
      const ids = distinctTexts([
        ...Object.keys(owner.confirmed),
        ...Object.keys(owner.unsent),
        ...rosterIds,
      ]);
      const filled = ids.map((id) => [id, unlocksOf(owner, id)] as const);
      return bareRecord(filled.filter(([, unlocks]) => unlocks.length > 0));
    },
    /** What lies on this device for a roster. */
    readLegacy: (rosterId: string): string[] => account().backup.read(rosterId),

    /** Shows a roster, and brings its entries in line with the server. */
    async load(rosterId: string): Promise<string[]> {
      const owner = account();
      if (!rosterId) return unlocksOf(owner, activeRosterId);
      if (owner.isOnServer) adoptGuestEntries(owner, rosterId);
      activeRosterId = rosterId;
      publish(owner);
      if (owner.isOnServer) {
        await onServer(owner, async () => {
          // Another roster has been chosen meanwhile.
          if (activeRosterId !== rosterId) return;
          const { unlocks } = await client.getAlbum(rosterId);
          if (unlocks) owner.confirmed[rosterId] = distinctTexts(unlocks);
          await sendUnsent(owner, rosterId);
        });
      }
      return unlocksOf(owner, rosterId);
    },

    /** Sends everything that waits and reads every roster's entries; false when that has not worked. */
    async refreshAccountSnapshot({ rosterId = "bazok-v1" } = {}): Promise<boolean> {
      const owner = account();
      if (!owner.isOnServer) return false;
      const isNewest = beginRefresh();
      const isDone = await onServer(owner, async () => {
        if (!isNewest()) return;
        for (const id of owner.backup.unsentRosters()) await sendUnsent(owner, id);
        const { albums, unlocks, rosterId: answered = rosterId } = await client.getAlbums(rosterId);
        if (albums) owner.confirmed = mapOf(albums, distinctTexts);
        else if (unlocks) owner.confirmed[answered] = distinctTexts(unlocks);
      });
      return isDone && isNewest();
    },

    unlockForRoster,
    /** Notes a species in the roster that is shown; false when it was there. */
    async unlock(species: string): Promise<boolean> {
      return activeRosterId !== "" && (await unlockForRoster(activeRosterId, species)).changed;
    },
  };
}

/** Whether two albums hold the same, in whatever order. */
export function sameUnlocksByRoster(one: UnlocksByRoster, other: UnlocksByRoster): boolean {
  const [a, b] = [one, other].map((album) =>
    Object.entries(album)
      .filter(([, unlocks]) => unlocks.length > 0)
      .map(([rosterId, unlocks]) => JSON.stringify([rosterId, distinctTexts(unlocks).sort()]))
      .sort()
      .join(),
  );
  return a === b;
}
