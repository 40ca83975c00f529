import { bareRecord } from "../../src/shared/records";
import type { Database } from "../data/database";
import { assertRowLimit } from "../data/row-limits";

/** An account's album entries per roster, in unlock order. */
export interface Albums {
  unlocks(accountId: number, rosterId: string): string[];
  all(accountId: number): Record<string, string[]>;
  /** Only the entries that the server has seen the player earn, which alone open eggs and suits. */
  allEarned(accountId: number): Record<string, string[]>;
  /** Returns false if it was already unlocked. */
  unlock(accountId: number, rosterId: string, species: string): boolean;
  /** The species that the server has seen the account's pets become. A page can claim any other entry. */
  earned(accountId: number, rosterId: string): string[];
  /** Records a species that the player's pets have become, or the marker of one that they have met. */
  earn(accountId: number, rosterId: string, species: string): void;
}

/** An egg's marker is only stored once the egg has been earned. */
const IS_EARNED = "(is_earned OR species GLOB '__egg_unlocked__:*')";

export function createAlbums(database: Database): Albums {
  function readAll(accountId: number, condition: string): Record<string, string[]> {
    const rows = database.all<{ rosterId: string; species: string }>(
      `SELECT roster_id AS rosterId, species FROM album_unlocks WHERE account_id = ? AND ${condition} ORDER BY id`,
      accountId,
    );
    const albums = bareRecord<string[]>();
    for (const { rosterId, species } of rows) {
      albums[rosterId] ??= [];
      albums[rosterId].push(species);
    }
    return albums;
  }

  return {
    unlocks: (accountId, rosterId) =>
      database
        .all<{ species: string }>(
          "SELECT species FROM album_unlocks WHERE account_id = ? AND roster_id = ? ORDER BY id",
          accountId,
          rosterId,
        )
        .map(({ species }) => species),

    all: (accountId) => readAll(accountId, "TRUE"),
    allEarned: (accountId) => readAll(accountId, IS_EARNED),

    unlock(accountId, rosterId, species) {
      const { changes } = database.run(
        `INSERT INTO album_unlocks (account_id, roster_id, species, is_earned) VALUES (?, ?, ?, 0)
         ON CONFLICT DO NOTHING`,
        accountId,
        rosterId,
        species,
      );
      if (changes > 0) assertRowLimit(database, "album_unlocks", accountId);
      return changes > 0;
    },

    earned: (accountId, rosterId) =>
      database
        .all<{ species: string }>(
          `SELECT species FROM album_unlocks
           WHERE account_id = ? AND roster_id = ? AND is_earned AND species NOT GLOB '__*' ORDER BY id`,
          accountId,
          rosterId,
        )
        .map(({ species }) => species),

    earn(accountId, rosterId, species) {
      database.run(
        `INSERT INTO album_unlocks (account_id, roster_id, species, is_earned) VALUES (?, ?, ?, 1)
         ON CONFLICT DO UPDATE SET is_earned = 1`,
        accountId,
        rosterId,
        species,
      );
    },
  };
}
