import type { Migration } from "../database";

export const album: readonly Migration[] = [
  {
    name: "album/create",
    sql: `
      CREATE TABLE IF NOT EXISTS album_unlocks (
        id INTEGER PRIMARY KEY,
        account_id INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        roster_id TEXT NOT NULL,
        species TEXT NOT NULL,
        UNIQUE (account_id, roster_id, species)
      ) STRICT;
    `,
  },
  {
    name: "album/earned",
    // Older entries cannot be told apart, so they count as earned.
    sql: "ALTER TABLE album_unlocks ADD COLUMN is_earned INTEGER NOT NULL DEFAULT 1",
  },
  {
    name: "album/earned-encounters",
    // Until now, only the page recorded whom a pet has met.
    sql: "UPDATE album_unlocks SET is_earned = 1 WHERE species GLOB '__encountered__:*'",
  },
  {
    name: "album/uploaded-crossover-eggs",
    // Forged uploads used to open the crossover's eggs. Whoever earned them has raised a Nilvask before.
    sql: `
      DELETE FROM album_unlocks
      WHERE roster_id = 'alien-crossover' AND species GLOB '__egg_unlocked__:*' AND account_id NOT IN (
        SELECT account_id FROM album_unlocks
        WHERE roster_id = 'alien-crossover' AND species = 'Nilvask' AND is_earned
      );
    `,
  },
];
