import type { Migration } from "../database";

/** The runs of game events that the server has authorized. */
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
  {
    // Runs used to outlive their pet, and the page named their generation. No event so far has changed an account,
    // so none of them is worth keeping.
    name: "events/bind-to-pets",
    sql: `
      DROP TABLE event_runs;
      CREATE TABLE event_runs (
        instance_id TEXT PRIMARY KEY,
        account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        event_id TEXT NOT NULL,
        -- Null if the event is limited per account, so that releasing the pet does not bring it back.
        pet_id INTEGER REFERENCES pets ON DELETE CASCADE,
        -- Null unless the event is limited per generation.
        life INTEGER,
        results TEXT NOT NULL DEFAULT '{}',
        ended_at INTEGER
      ) STRICT;
      CREATE INDEX event_runs_by_event ON event_runs (account_id, event_id);
      CREATE INDEX event_runs_by_pet ON event_runs (pet_id);
    `,
  },
];
