import type { Migration } from "../database";

/** The runs of game events that the server has authorized. They outlive their pet, for per-account limits. */
export const events: readonly Migration[] = [
  {
    name: "events/create",
    sql: `
      CREATE TABLE event_runs (
        instance_id TEXT PRIMARY KEY,
        account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        pet_id INTEGER NOT NULL,
        event_id TEXT NOT NULL,
        generation_id TEXT NOT NULL,
        results TEXT NOT NULL DEFAULT '{}',
        ended_at INTEGER
      ) STRICT;
      CREATE INDEX event_runs_by_event ON event_runs (account_id, event_id);
    `,
  },
];
