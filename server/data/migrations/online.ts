/*
 * Creates the tables for play between accounts: battle totals, published defenders, the ladder,
 * invitations and the events from one account to another. Rows go with their account through ON
 * DELETE CASCADE, and an invitation or pair event goes when either side is deleted.
 */
import type { Migration } from "../database";

/**
 * Totals, defenders and ladder places are keyed by account, so each account has at most one of
 * each. SQLite checks the unique position row by row, so swapping places 3 and 4 needs a free
 * value in between. The ladder's pet_id has no foreign key, so a place and its snapshot outlast
 * the pet. A pair event has a direction: 1 to 2 and 2 to 1 are separate rows, each with a single
 * time.
 */
export const online: readonly Migration[] = [
  {
    name: "online/create",
    sql: `
      -- All online battles of an account, with any pet.
      CREATE TABLE battle_scores (
        account_id INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
        wins INTEGER NOT NULL,
        losses INTEGER NOT NULL
      ) STRICT;
      CREATE INDEX battle_scores_by_wins ON battle_scores (wins DESC, losses);

      CREATE TABLE defenders (
        account_id INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
        published_at INTEGER NOT NULL,
        snapshot TEXT NOT NULL
      ) STRICT;
      CREATE INDEX defenders_by_time ON defenders (published_at);

      -- Positions only order the places. Ranks are counted from them, so they have no gaps.
      CREATE TABLE ladder (
        account_id INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
        position INTEGER NOT NULL UNIQUE,
        pet_id INTEGER NOT NULL,
        wins INTEGER NOT NULL DEFAULT 0,
        losses INTEGER NOT NULL DEFAULT 0,
        snapshot TEXT NOT NULL
      ) STRICT;

      CREATE TABLE invitations (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        requester_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        recipient_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        phase TEXT NOT NULL,
        updated_at INTEGER NOT NULL,
        terms TEXT NOT NULL,
        -- Large, so it is last and read only when needed.
        battle TEXT
      ) STRICT;
      CREATE INDEX invitations_sent ON invitations (requester_id, updated_at);
      CREATE INDEX invitations_received ON invitations (recipient_id, updated_at);
    `,
  },
  {
    name: "online/pair-events",
    sql: `
      CREATE TABLE pair_events (
        from_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        event TEXT NOT NULL,
        to_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        at INTEGER NOT NULL,
        PRIMARY KEY (from_id, event, to_id)
      ) STRICT, WITHOUT ROWID;
    `,
  },
];
