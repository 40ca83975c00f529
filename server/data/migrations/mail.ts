import type { Migration } from "../database";

/** The single-use links that are mailed to players. */
export const mail: readonly Migration[] = [
  {
    name: "mail/create",
    sql: `
      ALTER TABLE accounts ADD COLUMN email_confirmed INTEGER NOT NULL DEFAULT 0;

      CREATE TABLE mail_links (
        token_hash TEXT PRIMARY KEY,
        account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        purpose TEXT NOT NULL,
        expires_at INTEGER NOT NULL,
        -- A used link stays until it expires, so that it still counts towards the hourly limit.
        is_used INTEGER NOT NULL DEFAULT 0
      ) STRICT, WITHOUT ROWID;
      CREATE INDEX mail_links_by_account ON mail_links (account_id, purpose);
    `,
  },
];
