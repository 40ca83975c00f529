import type { Migration } from "../database";

/** Cached responses by idempotency key. */
export const requests: readonly Migration[] = [
  {
    name: "requests/create",
    sql: `
      CREATE TABLE IF NOT EXISTS kept_answers (
        account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        key TEXT NOT NULL,
        request TEXT NOT NULL,
        answer TEXT NOT NULL,
        answered_at INTEGER NOT NULL,
        PRIMARY KEY (account_id, key)
      ) STRICT;
    `,
  },
];
