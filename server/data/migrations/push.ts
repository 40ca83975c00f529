/*
 * Sets up storage for push notifications: one row per subscribed endpoint, and at most one
 * reminder row per account. The second migration adds columns that may be null, because SQLite
 * refuses to add a NOT NULL column that has no default.
 */
import type { Migration } from "../database";

export const push: readonly Migration[] = [
  {
    name: "push/create",
    sql: `
      CREATE TABLE push_subscriptions (
        id INTEGER PRIMARY KEY,
        account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        endpoint TEXT NOT NULL UNIQUE,
        p256dh TEXT NOT NULL,
        auth TEXT NOT NULL,
        wants_care_reminders INTEGER NOT NULL
      ) STRICT;
      CREATE INDEX push_subscriptions_by_account ON push_subscriptions (account_id);

      CREATE TABLE care_reminders (
        account_id INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
        sent_at INTEGER NOT NULL
      ) STRICT;
    `,
  },
  {
    name: "push/planned-calls",
    sql: `
      ALTER TABLE care_reminders ADD COLUMN planned_for TEXT;
      ALTER TABLE care_reminders ADD COLUMN call_at INTEGER;
      ALTER TABLE care_reminders ADD COLUMN message TEXT;
    `,
  },
];
