import { MIN_MEMORY_STAGE, memoryInventory } from "../../battle/memory-records";
import type { MemoryRecord } from "../../data/battle";
import type { BattleForm, FormSpecies } from "../../data/battle-forms";
import type { Pet } from "../../data/pet";
import { numberOrZero } from "../../shared/numbers";

const KIND = "ombrimemory";
const KEY_PREFIX = `${KIND}:`;

export function isMemoryKey(key: string): boolean {
  return key.toLowerCase().startsWith(KEY_PREFIX);
}

/**
 * One form per memory, unless it is of a keepsake. It costs no extra energy and has the power that the remembered pet
 * had.
 */
export function memoryFormsOf(pet: Pet): BattleForm[] {
  const { name, stage, attribute, asset } = pet._wendalBaseForm ?? pet;
  if (stage < MIN_MEMORY_STAGE || pet.isDead || pet.screen === "BATTLE") return [];
  const base = { rosterId: pet.rosterId, name, stage, attribute, asset, petId: null, powerBonus: null };
  const memories = memoryInventory(pet).memories.filter(({ imported }) => !imported);
  return memories.map((memory) => {
    const { power, basePower } = memory.battleSnapshot;
    return {
      name: memory.name,
      kind: KIND,
      source: KIND,
      memoryId: memory.id,
      requestKey: KEY_PREFIX + memory.id,
      energyCost: 0,
      rosterId: memory.rosterId,
      species: speciesOf(memory),
      developmentBonus: Math.max(0, numberOrZero(power) - numberOrZero(basePower)),
      componentRefs: [{ ...base, source: "active" }],
    };
  });
}

export function rememberedSpecies(pet: Pet, memoryId: string | undefined): FormSpecies | undefined {
  const memory = memoryInventory(pet).memories.find(({ id }) => id === memoryId);
  return memory && speciesOf(memory);
}

/** The server built the snapshot from a pet, so its identity fields have a pet's types. */
function speciesOf({ battleSnapshot }: MemoryRecord): FormSpecies {
  return battleSnapshot as FormSpecies;
}
