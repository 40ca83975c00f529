/*
 * Manages which of an account's pets is in play and hands that pet to a device. Storing a pet here
 * means clearing the account's selection, so at most one pet is active and there may be none.
 * Adding and activating share one path: select the pet, link it if the request came from a phone,
 * then let `handOver` take device control and read the selection afresh. That order matters,
 * because a selection read earlier would still name the previous pet. Responses with an economy
 * read it last, after the changes that may affect it.
 */
import { cloudPetSummary } from "../../src/core/saving/pet-summary";
import type { StoredRecord } from "../../src/core/saving/save-record";
import type { PetSaveRecord } from "../../src/data/save-record";
import type { Tutorials } from "../accounts/tutorial";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import type { Economies } from "../economy/economies";
import { conflict } from "../errors";
import type { PhoneLinks } from "../links/phone-links";
import type { DeviceControl } from "./devices";
import type { NewPets } from "./new-pets";
import type { PetFactory } from "./pet-factory";
import { type PetResponse, type Pets, toPetResponse } from "./pets";
import type { CatchUp } from "./time-away";

export interface StorageBoxDeps {
  database: Database;
  pets: Pets;
  economies: Economies;
  petFactory: PetFactory;
  newPets: NewPets;
  tutorials: Pick<Tutorials, "change">;
  catchUp: CatchUp;
  devices: DeviceControl;
  links: PhoneLinks;
}

interface Requester {
  accountId: number;
  deviceId: string;
  /**
   * Adding or activating a pet from a phone also links the phone to that pet.
   */
  isPhone: boolean;
}

export type StorageBox = ReturnType<typeof createStorageBox>;

/** An account's pets, both active and stored. */
export function createStorageBox({
  database,
  pets,
  economies,
  petFactory,
  newPets,
  tutorials,
  catchUp: catchUpWith,
  devices,
  links,
}: StorageBoxDeps) {
  /** The accounts that have uploaded an old local save. */
  const uploads = accountRecords<object>(database, "old-save-upload");

  /** Once in an account's life, since the values of such a save cannot be verified. */
  function recordUpload(accountId: number, usedStorageSlots: number): void {
    // Checked against the count from before the new pet is added, so the upload has to be the
    // account's first pet at that moment.
    if (usedStorageSlots > 0) {
      throw conflict("IMPORT_NOT_POSSIBLE", "A local save can only be uploaded to an empty account");
    }
    // An empty account is not enough: after an upload and a release the slots are free again, but
    // this record remains.
    if (uploads.read(accountId)) {
      throw conflict("IMPORT_NOT_POSSIBLE", "This account has already uploaded a local save");
    }
    // The record's existence is the whole information, so its content stays empty.
    uploads.write(accountId, {});
  }

  /** Gives the requesting device control and builds the pet response. */
  function handOver({ accountId, deviceId }: Requester, pet: PetResponse): object {
    // Control is taken without a prior `check`, since asking for the pet is how a device becomes
    // the one that plays it.
    devices.take(accountId, deviceId);
    return { ...pet, ...pets.selection(accountId) };
  }

  return {
    list(requester: Requester): object {
      const { accountId } = requester;
      const selection = pets.selection(accountId);
      // Looked up once for the whole list and then matched by pet id; a pet without a session gets
      // null.
      const sessions = links.sessions(requester, selection.activePetId);
      const list = pets.list(accountId).map(({ id, state }) => {
        const record: PetSaveRecord = state;
        const summary = cloudPetSummary(record);
        const { name, stage, asset, rosterId, eggRosterId, wins } = summary;
        // With nothing selected `activePetId` is null, so no pet in the list is marked active.
        const isActive = id === selection.activePetId;
        const spriteProfile = petFactory.speciesOf(state, name ?? "")?.spriteProfile ?? null;
        const look = { name, stage, asset, rosterId, eggRosterId, spriteProfile };
        const { energy = 0, maxEnergy = 0 } = record;
        // Energy refills in sleep, and only below the maximum: 5 of 20 asleep gives true, 20 of 20
        // gives false. A record without either value compares 0 with 0 and gives false.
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
          mobileSession: sessions.get(id) ?? null,
        };
      });
      return { pets: list, ...selection };
    },

    /** Adds a new egg or an uploaded guest pet. */
    add(requester: Requester, { state: sent, imported }: { state: StoredRecord; imported: boolean }): object {
      const { accountId } = requester;
      const economy = economies.read(accountId);
      // The new pet needs a free slot of its own: with 3 slots, 2 used ones pass and 3 are
      // refused.
      if (economy.usedStorageSlots >= economy.storageSlots) {
        const message = "Your storage is full. Unlock a slot or release an Ombrix.";
        throw conflict("STORAGE_FULL", message);
      }
      // Comes after the storage check, so a refusal for full storage does not use up the account's
      // single upload.
      if (imported) recordUpload(accountId, economy.usedStorageSlots);
      const { state, authority } = imported ? newPets.imported(sent) : newPets.egg(accountId, sent);
      const pet = pets.add(accountId, state, economy, authority);
      // Changes nothing for a player who has been through the tutorial before.
      if (!imported && economy.usedStorageSlots === 0) tutorials.change(accountId, { status: "pending" });
      // The new pet becomes the active one at once, in place of any pet selected before.
      pets.select(accountId, pet.id);
      if (requester.isPhone) links.link(requester, pet.id);
      // `economy` was read before the pet was added, so the response needs a fresh one.
      return { ...handOver(requester, pet), economy: economies.read(accountId) };
    },

    /** Returns the active pet. With `catchUp`, also simulates the time away and takes control. */
    active(requester: Requester, { catchUp }: { catchUp: boolean }): object {
      const { accountId } = requester;
      const { activePetId } = pets.selection(accountId);
      // Without a selection the id passed on is 0, which leaves the answer for that case to
      // `load`.
      const pet = pets.load(accountId, activePetId ?? 0);
      const { livePresentation = null } = devices.liveState(accountId) ?? {};
      // The catch-up is an argument of `handOver`, so it finishes before the device takes control.
      // Without `catchUp` this is a plain look at the pet: no time is simulated, nothing is
      // written and the controlling device stays the same.
      const response = catchUp
        ? handOver(requester, catchUpWith(pet))
        : { ...toPetResponse(pet), ...pets.selection(accountId) };
      // Read after the catch-up, which may settle the sleep and so change the economy.
      return { ...response, economy: economies.read(accountId), livePresentation };
    },

    activate(requester: Requester, petId: number): object {
      const { accountId } = requester;
      pets.select(accountId, petId);
      if (requester.isPhone) links.link(requester, petId);
      const pet = toPetResponse(pets.load(accountId, petId));
      return { ...handOver(requester, pet), economy: economies.read(accountId) };
    },

    store(accountId: number, petId: number): object {
      const { id } = pets.find(accountId, petId);
      // Storing a pet that is not active leaves the selection alone, so repeating the request does
      // no harm.
      if (pets.selection(accountId).activePetId === id) pets.select(accountId, null);
      return pets.selection(accountId);
    },

    release(accountId: number, petId: number): object {
      const pet = pets.find(accountId, petId);
      // Must be read before the selection is cleared, since the response reports whether the
      // released pet was the active one.
      const isActive = pets.selection(accountId).activePetId === petId;
      if (isActive) pets.select(accountId, null);
      // Removed last, so that the selection does not point to a pet that is gone.
      pets.remove(pet);
      return { deleted: { id: petId, isActive } };
    },
  };
}
