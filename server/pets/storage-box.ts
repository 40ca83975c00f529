import { normalizeMemoryInventory } from "../../src/battle/memory-records";
import { summarizePet } from "../../src/core/saving/pet-summary";
import { readSaveRecord, type StoredRecord } from "../../src/core/saving/save-record";
import { catchUpSleepOffline } from "../../src/core/sleep/sleep-recovery";
import type { Economies } from "../economy/economies";
import { conflict } from "../errors";
import type { DeviceControl } from "./devices";
import type { Identities } from "./identities";
import type { PetFactory } from "./pet-factory";
import type { LoadedPet, PetResponse, Pets } from "./pets";

/** A pet saved more recently than this is still being played. */
const AWAY_AFTER_MS = 120_000;

export interface StorageBoxDeps {
  pets: Pets;
  economies: Economies;
  petFactory: PetFactory;
  identities: Identities;
  devices: DeviceControl;
  now(): number;
}

interface Requester {
  accountId: number;
  deviceId: string;
}

export type StorageBox = ReturnType<typeof createStorageBox>;

/** An account's pets, both active and stored. */
export function createStorageBox({ pets, economies, petFactory, identities, devices, now }: StorageBoxDeps) {
  /** Gives the requesting device control and builds the pet response. */
  function handOver({ accountId, deviceId }: Requester, pet: PetResponse): object {
    devices.take(accountId, deviceId);
    return { ...pet, ...pets.selection(accountId) };
  }

  return {
    list(accountId: number): object {
      const selection = pets.selection(accountId);
      const list = pets.list(accountId).map(({ id, state }) => {
        const record = readSaveRecord(state);
        const summary = summarizePet(record);
        const { name, stage, asset, rosterId, eggRosterId, wins } = summary;
        const isActive = id === selection.activePetId;
        const spriteProfile = petFactory.speciesOf(state, name ?? "")?.spriteProfile ?? null;
        const look = { name, stage, asset, rosterId, eggRosterId, spriteProfile };
        const { energy = 0, maxEnergy = 0 } = record;
        const energyRecharging = record.isSleeping === true && energy < maxEnergy;
        return {
          id,
          isActive,
          ...look,
          energy,
          maxEnergy,
          energyRecharging,
          wins,
          summary,
          state,
          mobileSession: null,
        };
      });
      return { pets: list, ...selection };
    },

    /** Adds a new egg or an uploaded guest pet. */
    add(requester: Requester, sent: StoredRecord): object {
      const { accountId } = requester;
      const economy = economies.read(accountId);
      if (economy.usedStorageSlots >= economy.storageSlots) {
        const message = "Your storage is full. Unlock a slot or release an Ombrix.";
        throw conflict("STORAGE_FULL", message);
      }
      const state = readSaveRecord(sent);
      const species = petFactory.speciesOf(state, state.name || state.ombrixName || "");
      if (!species) {
        throw conflict("UNKNOWN_SPECIES", "Unknown species");
      }
      const pet = pets.add(accountId, { ...state }, economy, {
        identity: identities.begin(species, state.evolvedTime),
        simulationRevision: 1,
        memories: normalizeMemoryInventory(null),
        careSequence: state._careActionSequence ?? 0,
        eventSequence: state._progressionEventSequence ?? 0,
        settledCare: [],
        nextEvolutionAt: 0,
        lastSave: null,
      });
      pets.select(accountId, pet.id);
      return { ...handOver(requester, pet), economy: economies.read(accountId) };
    },

    /** Returns the active pet. With `catchUp`, also simulates the time away and takes control. */
    active(requester: Requester, { catchUp }: { catchUp: boolean }): object {
      const { accountId } = requester;
      const { activePetId } = pets.selection(accountId);
      const pet = pets.load(accountId, activePetId ?? 0);
      const { livePresentation = null } = devices.liveState(accountId) ?? {};
      const response = catchUp
        ? handOver(requester, catchUpWith(pet))
        : { ...asStored(pet), ...pets.selection(accountId) };
      return { ...response, livePresentation };
    },

    activate(requester: Requester, petId: number): object {
      const { accountId } = requester;
      const pet = pets.load(accountId, petId);
      pets.select(accountId, petId);
      return { ...handOver(requester, asStored(pet)), economy: economies.read(accountId) };
    },

    store(accountId: number, petId: number): object {
      const { id } = pets.find(accountId, petId);
      if (pets.selection(accountId).activePetId === id) pets.select(accountId, null);
      return pets.selection(accountId);
    },

    release(accountId: number, petId: number): object {
      const pet = pets.find(accountId, petId);
      const isActive = pets.selection(accountId).activePetId === petId;
      if (isActive) pets.select(accountId, null);
      pets.remove(pet);
      return { deleted: { id: petId, isActive } };
    },
  };

  function asStored({ id, revision, state }: LoadedPet): PetResponse {
    return { id, state, stateRevision: revision };
  }

  /** Simulates the pet's sleep since its last save. */
  function catchUpWith(pet: LoadedPet): PetResponse {
    const stored = asStored(pet);
    if (now() - pet.savedAt < AWAY_AFTER_MS) return stored;
    const vpet = petFactory.loadPet(stored.state, pet.authority.identity.speciesName);
    if (!vpet || !catchUpSleepOffline(vpet, pet.savedAt, now())) return stored;
    const state = { ...vpet.toState() };
    return pets.write(pet, state, economies.applyPetEnergy(pet.accountId, state));
  }
}
