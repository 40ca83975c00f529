import type { BattleSnapshot, MemoryInventory, MemoryRecord } from "../data/battle";
import type { PetFields } from "../data/pet-fields";
import { finiteOr, toInteger } from "../shared/numbers";
import { isRecord } from "../shared/records";
import { trimmedText } from "../shared/stored-values";

/** Pets below this stage cannot be recorded. */
export const MIN_MEMORY_STAGE = 3;
/** The price of a blank card. */
export const MEMORY_CARD_BITS = 100_000;

export function normalizeMemoryInventory(stored: unknown): MemoryInventory {
  const { capacity, memories } = isRecord(stored) ? stored : {};
  return {
    version: 1,
    capacity: Math.max(1, toInteger(capacity)),
    memories: normalizeMemoryRecords(memories),
  };
}

/** Drops invalid records and keeps the first of each id. */
export function normalizeMemoryRecords(stored: unknown): MemoryRecord[] {
  const memories = new Map<string, MemoryRecord>();
  for (const entry of Array.isArray(stored) ? stored : []) {
    const memory = normalizeMemoryRecord(entry);
    if (memory && !memories.has(memory.id)) memories.set(memory.id, memory);
  }
  return [...memories.values()];
}

export function normalizeMemoryRecord(stored: unknown): MemoryRecord | null {
  if (!isRecord(stored) || !isRecord(stored.battleSnapshot)) return null;
  const snapshot: BattleSnapshot = stored.battleSnapshot;
  const id = trimmedText(stored.id);
  const name = trimmedText(stored.name) || trimmedText(snapshot.name);
  const rosterId = trimmedText(stored.rosterId) || trimmedText(snapshot.rosterId);
  const stage = toInteger(finiteOr(stored.stage, snapshot.stage));
  if (!id || !name || !rosterId || stage < MIN_MEMORY_STAGE) return null;
  return {
    id,
    version: 1,
    recordedAt: trimmedText(stored.recordedAt),
    generationChangedAt: trimmedText(stored.generationChangedAt),
    rosterId,
    name,
    stage,
    battleSnapshot: { ...snapshot, rosterId, name, stage },
    ...(stored.imported === true && { imported: true }),
  };
}

/** The memory of the pet that just died, if it is already on a card. */
export function memoryOfCurrentDeath(pet: PetFields): MemoryRecord | undefined {
  const changedAt = pet._serverCompetitiveIdentity?.changedAt?.trim();
  if (!changedAt) return undefined;
  return memoryInventory(pet).memories.find(({ generationChangedAt }) => generationChangedAt === changedAt);
}

/** If so, no grave is shown. */
export const memoryRecordsCurrentDeath = (pet: PetFields): boolean => memoryOfCurrentDeath(pet) !== undefined;

export function memoryInventory(pet: PetFields): MemoryInventory {
  return pet.ombriMemoryInventory ?? normalizeMemoryInventory(null);
}

export function canArchive(pet: PetFields): boolean {
  return pet.isDead && !pet.isRebirthing && pet.stage >= MIN_MEMORY_STAGE && !memoryRecordsCurrentDeath(pet);
}

/** The memory whose details are open. */
export function detailsMemory(pet: PetFields): MemoryRecord | null {
  return memoryInventory(pet).memories.find(({ id }) => id === pet.ombriMemoryStatusDetailsId) ?? null;
}

/** The memory that an archive would overwrite; null while a card is free. */
export function memoryToReplace(pet: PetFields): MemoryRecord | null {
  const { capacity, memories } = memoryInventory(pet);
  return memories.length < capacity ? null : (detailsMemory(pet) ?? memories[0] ?? null);
}
