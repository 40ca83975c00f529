/*
 * Keeps one memory card inventory per account, with a default for accounts that have no record
 * yet.
 */
import { normalizeMemoryInventory } from "../../src/battle/memory-records";
import type { MemoryInventory } from "../../src/data/battle";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";

export type MemoryInventories = ReturnType<typeof createMemoryInventories>;

/** Memory cards belong to the account, so they outlast every pet. The first one is free. */
export function createMemoryInventories(database: Database) {
  const records = accountRecords<MemoryInventory>(database, "memory-cards");
  const read = (accountId: number) => records.read(accountId) ?? normalizeMemoryInventory(null);

  function update(accountId: number, changes: Partial<MemoryInventory>): MemoryInventory {
    // The merge is shallow: a `memories` list in `changes` replaces the whole stored list, so
    // callers must pass the complete new one.
    const inventory = { ...read(accountId), ...changes };
    records.write(accountId, inventory);
    return inventory;
  }

  return {
    read,
    update,
    // Stored at once, so capacity 1 becomes 2.
    addCard: (accountId: number) => update(accountId, { capacity: read(accountId).capacity + 1 }),
  };
}
