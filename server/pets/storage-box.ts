import { normalizeMemoryInventory } from "../../src/battle/memory-records";
import { summarizePet } from "../../src/core/saving/pet-summary";
import { readSaveRecord, type StoredRecord } from "../../src/core/saving/save-record";
import { catchUpSleepOffline } from "../../src/core/sleep/sleep-recovery";
import type { Purses } from "../economy/purse";
import { refusal } from "../refusals";
import type { Creatures } from "./creatures";
import type { DeviceControl } from "./devices";
import type { Identities } from "./identities";
import type { LoadedPet, PetAnswer, Pets } from "./pets";

/** A creature that was saved within this time is being played. */
const AWAY_AFTER_MS = 120_000;

export interface StorageBoxDeps {
  pets: Pets;
  purses: Purses;
  creatures: Creatures;
  identities: Identities;
  devices: DeviceControl;
  now(): number;
}

/** Who asks, and from which device. */
interface Keeper {
  accountId: number;
  deviceId: string;
}

export type StorageBox = ReturnType<typeof createStorageBox>;

/** An account's creatures: the one that is played and those that rest. */
export function createStorageBox({ pets, purses, creatures, identities, devices, now }: StorageBoxDeps) {
  /** The creature as an answer to whoever wants to play it now. */
  function handOver({ accountId, deviceId }: Keeper, pet: PetAnswer): object {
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
        const spriteProfile = creatures.speciesOf(state, name ?? "")?.spriteProfile ?? null;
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

    /** Takes in a new egg, or a creature that lived on a device without an account. */
    add(keeper: Keeper, sent: StoredRecord): object {
      const { accountId } = keeper;
      const economy = purses.read(accountId);
      if (economy.usedStorageSlots >= economy.storageSlots) {
        const message = "Your storage is full. Unlock a slot or let an Ombrix go.";
        throw refusal("STORAGE_FULL", message);
      }
      const state = readSaveRecord(sent);
      const species = creatures.speciesOf(state, state.name || state.ombrixName || "");
      if (!species) {
        throw refusal("UNKNOWN_SPECIES", "This species is not known here");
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
      return { ...handOver(keeper, pet), economy: purses.read(accountId) };
    },

    /** The creature that is played. Whoever asks for it up to date takes it over from other devices. */
    active(keeper: Keeper, { catchUp }: { catchUp: boolean }): object {
      const { accountId } = keeper;
      const { activePetId } = pets.selection(accountId);
      const pet = pets.load(accountId, activePetId ?? 0);
      const { livePresentation = null } = devices.liveState(accountId) ?? {};
      const answer = catchUp
        ? handOver(keeper, catchUpWith(pet))
        : { ...asStored(pet), ...pets.selection(accountId) };
      return { ...answer, livePresentation };
    },

    activate(keeper: Keeper, petId: number): object {
      const { accountId } = keeper;
      const pet = pets.load(accountId, petId);
      pets.select(accountId, petId);
      return { ...handOver(keeper, asStored(pet)), economy: purses.read(accountId) };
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

  function asStored({ id, revision, state }: LoadedPet): PetAnswer {
    return { id, state, stateRevision: revision };
  }

  /** Lets the creature sleep through the time in which nobody played it. */
  function catchUpWith(pet: LoadedPet): PetAnswer {
    const stored = asStored(pet);
    if (now() - pet.savedAt < AWAY_AFTER_MS) return stored;
    const creature = creatures.bringToLife(stored.state, pet.authority.identity.speciesName);
    if (!creature || !catchUpSleepOffline(creature, pet.savedAt, now())) return stored;
    const state = { ...creature.toState() };
    return pets.write(pet, state, purses.followCreature(pet.accountId, state));
  }
}
