import type { Migration } from "../database";

/** Accounts, their per-topic JSON records and the token secret. */
export const accounts: readonly Migration[] = [
  {
    name: "accounts/create",
    sql: `
      CREATE TABLE IF NOT EXISTS secrets (name TEXT PRIMARY KEY, value BLOB NOT NULL) STRICT, WITHOUT ROWID;

      CREATE TABLE IF NOT EXISTS accounts (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        username TEXT NOT NULL,
        username_key TEXT NOT NULL UNIQUE,
        email_key TEXT NOT NULL UNIQUE,
        password TEXT NOT NULL,
        -- Raising this revokes all earlier tokens.
        token_generation INTEGER NOT NULL DEFAULT 1,
        active_pet_id INTEGER REFERENCES pets ON DELETE SET NULL,
        active_pet_revision INTEGER NOT NULL DEFAULT 0,
        active_pet_changed_at INTEGER
      ) STRICT;

      CREATE TABLE IF NOT EXISTS account_records (
        account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        topic TEXT NOT NULL,
        record TEXT NOT NULL,
        PRIMARY KEY (account_id, topic)
      ) STRICT, WITHOUT ROWID;
    `,
  },
  {
    name: "accounts/old-save-uploads",
    // A released pet leaves no trace of where it came from, so every account that has had one counts.
    sql: `
      INSERT INTO account_records (account_id, topic, record)
      SELECT id, 'old-save-upload', '{}' FROM accounts WHERE active_pet_revision > 0;
    `,
  },
];
