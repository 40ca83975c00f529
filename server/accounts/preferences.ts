/*
 * Keeps each account's evolution mode in one record, with a default that is returned but not
 * stored for accounts that have not chosen.
 */
import type { EvolutionMode } from "../../src/data/pet-fields";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";

interface GameplaySettings {
  /** False until the player has picked a mode. */
  configured: boolean;
  evolutionMode: EvolutionMode;
}

/** Account-wide gameplay settings. */
export interface Preferences {
  read(accountId: number): GameplaySettings;
  setEvolutionMode(accountId: number, evolutionMode: EvolutionMode): GameplaySettings;
}

export function createPreferences(database: Database): Preferences {
  const records = accountRecords<GameplaySettings>(database, "gameplay");
  return {
    read: (accountId) => records.read(accountId) ?? { configured: false, evolutionMode: "automatic" },
    setEvolutionMode(accountId, evolutionMode) {
      // Replaces the whole record. Picking "automatic" still sets `configured`, which is what
      // tells a deliberate choice from the default of the same mode.
      const settings = { configured: true, evolutionMode };
      records.write(accountId, settings);
      return settings;
    },
  };
}
