/*
 * Creates the tables for quest battles and for the encounters already rewarded. The three-part
 * primary key admits an encounter once per life of a pet, so a new life number starts with none
 * recorded.
 */
import type { Migration } from "../database";

/**
 * AUTOINCREMENT keeps the id of a deleted battle from being given to a later one.
 */
export const questBattles: readonly Migration[] = [
  {
    name: "quest-battles/create",
    sql: `
      CREATE TABLE quest_battles (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        pet_id INTEGER NOT NULL REFERENCES pets ON DELETE CASCADE,
        attempt TEXT NOT NULL
      ) STRICT;
      CREATE INDEX quest_battles_of_pet ON quest_battles (pet_id);

      -- The encounters that have paid their reward in one life of a pet.
      CREATE TABLE quest_rewards (
        pet_id INTEGER NOT NULL REFERENCES pets ON DELETE CASCADE,
        life INTEGER NOT NULL,
        encounter TEXT NOT NULL,
        PRIMARY KEY (pet_id, life, encounter)
      ) STRICT, WITHOUT ROWID;
    `,
  },
];
