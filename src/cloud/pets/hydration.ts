import type { LocalSaveStore } from "../../core/saving/local-save";
import type { PetSaveRecord } from "../../data/save-record";
import { errorStatus, isRetryableFailure } from "../../shared/errors";
import type { PetAnswer, PetListAnswer } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import { isDeviceConflict, isFinalRefusal, isStaleCopy } from "../client/request-error";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage } from "../pet-page";
import { joinServerCopy, type PetSession, recordOf } from "../saving/pet-session";
import type { UnsentSave, UnsentSaveStore } from "../saving/unsent-save";

/** Where the creature of a start comes from, and what the player sees first. */
export type Hydration =
  | { source: "offline-snapshot"; pet: { id: number; state: PetSaveRecord }; lease: object | null }
  | { source: "active-cloud-pet" | "legacy-local-save"; pet: PetAnswer }
  /** The player chooses; one that another device plays is named. */
  | { source: "stored-cloud-pets"; pet: null; linkConflictPetId?: number }
  | { source: "none"; pet: null }
  /** Nothing is known about the account's creatures; the player may try again. */
  | { source: "unreachable"; pet: null; error: unknown };

export interface HydrationDeps {
  client: Pick<
    CloudClient,
    "deviceType" | "savePetState" | "listPets" | "getActivePet" | "getMobilePet" | "claimMobilePet"
  >;
  unsent: UnsentSaveStore;
  session: Pick<PetSession, "takeServerPet" | "setCurrentPetId" | "keepState">;
  localSave: Pick<LocalSaveStore, "getSave" | "deleteSave">;
  page: Pick<PetPage, "reportUnloadable">;
  offline: Pick<OfflinePlay, "loadSnapshot">;
  createCloudPet(state: PetSaveRecord): Promise<PetAnswer>;
}

/** Finds the creature that a signed-in player's game starts with, and makes its record the active one. */
export function createHydration(deps: HydrationDeps): () => Promise<Hydration> {
  const { client, session, localSave, unsent } = deps;

  /** The last page ended before the server had heard of all that was done there. */
  async function makeUpForSave(): Promise<void> {
    const save = unsent.read();
    if (!save) return;
    try {
      await sendAgain(save);
    } catch (error) {
      // Another device plays the creature, or has put it away.
      if (!isFinalRefusal(error)) throw error;
    }
    unsent.forget();
  }

  async function sendAgain({ petId, state, change }: UnsentSave): Promise<void> {
    try {
      await client.savePetState(petId, state, change);
    } catch (error) {
      if (!isStaleCopy(error)) throw error;
      // Another page has gone on with the creature: what was done here is added to that.
      const { record, hasUnsent } = joinServerCopy(state, recordOf(await client.getActivePet()));
      if (hasUnsent) await client.savePetState(petId, record);
    }
  }

  async function hydrateFromServer(): Promise<Hydration> {
    await makeUpForSave();
    const { pets = [] } = await listPets();
    const active = pets.find(({ isActive }) => isActive);
    if (active) return playActivePet();
    session.setCurrentPetId(null);
    if (pets.length > 0) return { source: "stored-cloud-pets", pet: null };
    // Only an account that is known to be empty takes in what lived on this device without one.
    const save = localSave.getSave();
    const pet = save && (await upload(save));
    return pet ? { source: "legacy-local-save", pet } : { source: "none", pet: null };
  }

  async function upload(save: PetSaveRecord): Promise<PetAnswer | null> {
    try {
      return await deps.createCloudPet(save);
    } catch (error) {
      if (!isFinalRefusal(error)) throw error;
      // It would be refused at every start. A copy of it stays on the device.
      localSave.deleteSave();
      deps.page.reportUnloadable(save);
      return null;
    }
  }

  async function listPets(): Promise<PetListAnswer> {
    try {
      return await client.listPets();
    } catch (error) {
      if (errorStatus(error) === 404) return {};
      throw error;
    }
  }

  async function playActivePet(): Promise<Hydration> {
    const pet = await client.getActivePet({ catchUp: true });
    try {
      if (client.deviceType === "mobile") await linkPhone(pet.id);
    } catch (error) {
      if (!isDeviceConflict(error)) throw error;
      session.setCurrentPetId(null);
      return { source: "stored-cloud-pets", pet: null, linkConflictPetId: pet.id };
    }
    session.takeServerPet(pet, { force: true });
    return { source: "active-cloud-pet", pet };
  }

  /** A phone plays only the creature that it holds. */
  async function linkPhone(petId: number): Promise<void> {
    try {
      const linked = await client.getMobilePet();
      if (linked.id !== petId) await client.claimMobilePet(petId);
    } catch (error) {
      if (errorStatus(error) !== 404) throw error;
      await client.claimMobilePet(petId);
    }
  }

  return async () => {
    const snapshot = await deps.offline.loadSnapshot();
    if (snapshot) {
      const { petId: id, lease } = snapshot;
      session.setCurrentPetId(id);
      const state = session.keepState(recordOf({ id, state: snapshot.state }));
      return { source: "offline-snapshot", pet: { id, state }, lease };
    }
    try {
      return await hydrateFromServer();
    } catch (error) {
      if (!isRetryableFailure(error)) throw error;
      return { source: "unreachable", pet: null, error };
    }
  };
}
