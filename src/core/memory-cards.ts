import type { PetFields } from "../data/pet-fields";

/** Whether a memory card holds the life that has just ended; then the grave is gone. */
export function memoryRecordsCurrentDeath(pet: PetFields): boolean {
  const changedAt = pet._serverCompetitiveIdentity?.changedAt?.trim();
  const memories = pet.ombriMemoryInventory?.memories ?? [];
  return !!changedAt && memories.some(({ generationChangedAt }) => generationChangedAt === changedAt);
}
