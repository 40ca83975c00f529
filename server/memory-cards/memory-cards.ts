/*
 * Turns dead pets into records held in an account's memory inventory, removes such records, and
 * trades Bits for another card. Archiving and erasing each load the pet, work out a new list of
 * memories and pass it to one shared step, which checks the lease, saves the list and builds the
 * response. The lists are copied with each change, not edited in place. Buying a card involves
 * only the economy and the inventory, with no pet loaded.
 */
import { randomUUID } from "node:crypto";
import { MEMORY_CARD_BITS, MIN_MEMORY_STAGE } from "../../src/battle/memory-records";
import { buildAttackerSnapshot } from "../../src/battle/snapshots";
import type { VPet } from "../../src/core/vpet";
import type { MemoryRecord } from "../../src/data/battle";
import { CodedError } from "../../src/shared/errors";
import type { Economies } from "../economy/economies";
import { conflict } from "../errors";
import type { LeaseLock } from "../leases/lease-lock";
import type { DeviceControl } from "../pets/devices";
import type { PetUpdates } from "../pets/pet-updates";
import { type LoadedPet, type Pets, toPetResponse } from "../pets/pets";
import type { Command, PlayerRequest } from "../requests";
import type { MemoryInventories } from "./inventories";

export interface MemoryCardsDeps {
  memoryInventories: MemoryInventories;
  pets: Pets;
  petUpdates: PetUpdates;
  economies: Economies;
  devices: DeviceControl;
  leaseLock: LeaseLock;
  now(): number;
}

export type MemoryCards = ReturnType<typeof createMemoryCards>;

export function createMemoryCards(deps: MemoryCardsDeps) {
  const { memoryInventories, pets, petUpdates, economies, devices, leaseLock, now } = deps;

  /** The pet itself does not change, so its revision stays. */
  function store(pet: LoadedPet, memories: MemoryRecord[]) {
    // Stands before the write, so a refusal here leaves the inventory as it was.
    leaseLock.assertMayChange(pet.accountId);
    const ombriMemoryInventory = memoryInventories.update(pet.accountId, { memories });
    // The pet was loaded before the write, so the updated inventory is laid over its state for the
    // response.
    const state = { ...pet.state, ombriMemoryInventory };
    return { pet: toPetResponse({ ...pet, state }), ombriMemoryInventory };
  }

  return {
    /** A death is recorded once: repeating the request changes nothing. */
    archive({ accountId, deviceId, petId, body }: Command<{ replaceMemoryId?: string | null }>) {
      devices.check(accountId, deviceId);
      const pet = pets.load(accountId, petId);
      const vpet = petUpdates.open(pet);
      if (!vpet.isDead || vpet.stage < MIN_MEMORY_STAGE) {
        throw conflict("BAD_OMBRI_MEMORY", "Only a dead Ombrix of stage 3 or higher can be archived");
      }
      const { identity, imported } = pet.authority;
      const { changedAt } = identity;
      const { capacity, memories } = memoryInventories.read(accountId);
      // A record carries the changedAt of the life it came from, which is how a repeat is
      // recognised. This comes before the replacement and capacity checks, so a repeat succeeds
      // with full cards and overwrites no other memory.
      if (memories.some((memory) => memory.generationChangedAt === changedAt)) return store(pet, memories);

      const memory = { ...recordOf(vpet, changedAt, now()), ...(imported && { imported }) };
      // Replacing keeps the length of the list, so it works even when every card is in use. An
      // unknown id throws before anything is saved.
      if (body.replaceMemoryId)
        return store(pet, memories.with(slotOf(memories, body.replaceMemoryId), memory));
      // With a capacity of 3, a third memory still fits (2 < 3), but a fourth is refused (3 >= 3).
      if (memories.length >= capacity)
        throw conflict("OMBRI_MEMORY_CARD_REQUIRED", "Every memory card is in use");
      return store(pet, [...memories, memory]);
    },

    erase({ accountId, petId, path }: PlayerRequest) {
      const pet = pets.load(accountId, petId);
      const { memories } = memoryInventories.read(accountId);
      return store(pet, memories.toSpliced(slotOf(memories, path.param("memoryId")), 1));
    },

    buyWithBits({ accountId }: PlayerRequest) {
      const economy = economies.read(accountId);
      // A balance equal to the price is enough and leaves 0 Bits.
      if (economy.bits < MEMORY_CARD_BITS) throw conflict("NOT_ENOUGH_BITS", "Not enough Bits");
      return {
        economy: economies.write(accountId, { ...economy, bits: economy.bits - MEMORY_CARD_BITS }),
        ombriMemoryInventory: memoryInventories.addCard(accountId),
      };
    },
  };
}

/**
 * Throws instead of returning -1, because both callers would take a negative index as counting
 * from the end and replace or remove the last memory.
 */
function slotOf(memories: readonly MemoryRecord[], memoryId: string | undefined): number {
  const index = memories.findIndex(({ id }) => id === memoryId);
  if (index >= 0) return index;
  throw new CodedError("There is no such memory", { status: 404, code: "OMBRI_MEMORY_NOT_FOUND" });
}

/**
 * The fields listed after the spread win over those of the attacker snapshot, so the stored
 * snapshot has an empty item list whatever the pet carried.
 */
function recordOf(vpet: VPet, generationChangedAt: string, now: number): MemoryRecord {
  const { rosterId, name, stage, trainingCount, battles, wins, winRatio, spriteProfile, spriteMeta } = vpet;
  return {
    id: randomUUID(),
    version: 1,
    recordedAt: new Date(now).toISOString(),
    generationChangedAt,
    rosterId,
    name,
    stage,
    battleSnapshot: {
      ...buildAttackerSnapshot(vpet),
      trainingCount,
      battles,
      wins,
      winRatio,
      spriteProfile,
      spriteMeta,
      items: [],
    },
  };
}
