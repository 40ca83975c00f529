import type { Migration } from "../database";

export const pets: readonly Migration[] = [
  {
    name: "pets/create",
    sql: `
      CREATE TABLE IF NOT EXISTS pets (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        revision INTEGER NOT NULL,
        saved_at INTEGER NOT NULL,
        -- Server-owned fields; state holds a copy for the client.
        authority TEXT NOT NULL,
        state TEXT NOT NULL
      ) STRICT;
      CREATE INDEX IF NOT EXISTS pets_of_account ON pets (account_id);

      CREATE TABLE IF NOT EXISTS trainings (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        pet_id INTEGER NOT NULL REFERENCES pets ON DELETE CASCADE,
        challenge TEXT NOT NULL
      ) STRICT;
      CREATE INDEX IF NOT EXISTS trainings_of_pet ON trainings (pet_id);
    `,
  },
  {
    name: "pets/stored-at",
    // Stored pets used to go on maturing. They keep what they have gained, and stand still from now on.
    sql: `
      UPDATE pets SET authority = json_set(authority, '$.storedAt', unixepoch() * 1000)
      WHERE id NOT IN (SELECT active_pet_id FROM accounts WHERE active_pet_id IS NOT NULL);
    `,
  },
  {
    name: "pets/active-but-stored",
    // An older server has woken these without clearing the mark. Their saves did not move the time up to which they
    // have lived, so they would live all of it again.
    sql: `
      UPDATE pets SET authority = json_remove(authority, '$.storedAt'), saved_at = unixepoch() * 1000
      WHERE authority ->> '$.storedAt' IS NOT NULL AND id IN (SELECT active_pet_id FROM accounts);
    `,
  },
];
