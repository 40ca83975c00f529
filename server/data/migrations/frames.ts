import type { Migration } from "../database";

/** Records which unlocks have been presented to the player. */
export const frames: readonly Migration[] = [
  {
    name: "frames/create",
    sql: `
      CREATE TABLE IF NOT EXISTS presentations (
        account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        key TEXT NOT NULL,
        PRIMARY KEY (account_id, key)
      ) STRICT, WITHOUT ROWID;
    `,
  },
];
