import type { LocalSaveStore } from "../../core/saving/local-save";
import type { PetSaveRecord } from "../../data/save-record";
import { errorStatus, isPermanentFailure, isRetryableFailure } from "../../shared/errors";
import type { CloudClient } from "../client/cloud-client";
import { isDeviceControlConflict, isStaleStateError } from "../client/request-error";
import type { PetListResponse, PetResponse } from "../client/responses";
import type { OfflinePlay } from "../offline/offline-play";
import type { PetPage } from "../pet-page";
import { type PetSession, rebaseOntoServerCopy, recordOf } from "../saving/pet-session";
import type { UnsentSave, UnsentSaveStore } from "../saving/unsent-save";

/** Where the pet came from at startup, which decides the first screen. */
export type CloudSaveHydration =
  | { source: "offline-snapshot"; pet: { id: number; state: PetSaveRecord }; lease: object | null }
  | { source: "active-cloud-pet" | "legacy-local-save"; pet: PetResponse }
  /** The player picks a pet. `linkConflictPetId` is the one that another device controls. */
  | { source: "stored-cloud-pets"; pet: null; linkConflictPetId?: number }
  | { source: "none"; pet: null }
  /** The pet list failed to load; the player can retry. */
  | { source: "unreachable"; pet: null; error: unknown };

export interface HydrationDeps {
  cloudClient: Pick<
    CloudClient,
    "deviceType" | "savePetState" | "listPets" | "getActivePet" | "getMobilePet" | "claimMobilePet"
  >;
  unsent: UnsentSaveStore;
  session: Pick<PetSession, "adoptServerPet" | "setCurrentPetId" | "setActiveState">;
  localSave: Pick<LocalSaveStore, "getSave" | "deleteSave">;
  page: Pick<PetPage, "reportUnloadable">;
  offline: Pick<OfflinePlay, "loadSnapshot">;
  createCloudPetFromState(state: PetSaveRecord, options: { imported: boolean }): Promise<PetResponse>;
}

/** Finds the pet that a signed-in player starts with and makes its record the active state. */
export function createHydration(deps: HydrationDeps): () => Promise<CloudSaveHydration> {
  const { cloudClient, session, localSave, unsent } = deps;

  /** Sends a save that the previous page failed to deliver. */
  async function flushUnsentSave(): Promise<void> {
    const save = unsent.read();
    if (!save) return;
    try {
      await resend(save);
    } catch (error) {
      // Permanent failures are dropped, as when the pet has been released.
      if (!isPermanentFailure(error)) throw error;
    }
    unsent.clear();
  }

  async function resend(save: UnsentSave): Promise<void> {
    try {
      await saveOrMerge(save);
    } catch (error) {
      if (!isDeviceControlConflict(error)) throw error;
      // Opening the game takes control anyway.
      await cloudClient.getActivePet({ catchUp: true });
      await saveOrMerge(save);
    }
  }

  async function saveOrMerge({ petId, state, change }: UnsentSave): Promise<void> {
    try {
      await cloudClient.savePetState(petId, state, change);
    } catch (error) {
      if (!isStaleStateError(error)) throw error;
      // Another page has saved since: rebase the local changes onto its copy.
      const stored = (await listPets()).pets?.find(({ id }) => id === petId);
      if (!stored?.state) return;
      const { record, hasUnsent } = rebaseOntoServerCopy(state, recordOf({ id: petId, state: stored.state }));
      if (hasUnsent) await cloudClient.savePetState(petId, record, { pageId: change.pageId });
    }
  }

  async function hydrateFromServer(): Promise<CloudSaveHydration> {
    await flushUnsentSave();
    const { pets = [] } = await listPets();
    const active = pets.find(({ isActive }) => isActive);
    if (active) return loadActivePet();
    session.setCurrentPetId(null);
    if (pets.length > 0) return { source: "stored-cloud-pets", pet: null };
    // Upload a guest save only into an account that is known to be empty.
    const save = localSave.getSave();
    const pet = save && (await upload(save));
    return pet ? { source: "legacy-local-save", pet } : { source: "none", pet: null };
  }

  async function upload(save: PetSaveRecord): Promise<PetResponse | null> {
    try {
      return await deps.createCloudPetFromState(save, { imported: true });
    } catch (error) {
      if (!isPermanentFailure(error)) throw error;
      // It would be rejected at every start. Deleting keeps a local backup.
      localSave.deleteSave();
      deps.page.reportUnloadable(save);
      return null;
    }
  }

  async function listPets(): Promise<PetListResponse> {
    try {
      return await cloudClient.listPets();
    } catch (error) {
      if (errorStatus(error) === 404) return {};
      throw error;
    }
  }

  async function loadActivePet(): Promise<CloudSaveHydration> {
    const pet = await cloudClient.getActivePet({ catchUp: true });
    try {
      if (cloudClient.deviceType === "mobile") await linkPhone(pet.id);
    } catch (error) {
      if (!isDeviceControlConflict(error)) throw error;
      session.setCurrentPetId(null);
      return { source: "stored-cloud-pets", pet: null, linkConflictPetId: pet.id };
    }
    session.adoptServerPet(pet, { force: true });
    return { source: "active-cloud-pet", pet };
  }

  /** A phone can only play the pet it is linked to. */
  async function linkPhone(petId: number): Promise<void> {
    try {
      const linked = await cloudClient.getMobilePet();
      if (linked.id !== petId) await cloudClient.claimMobilePet(petId);
    } catch (error) {
      if (errorStatus(error) !== 404) throw error;
      await cloudClient.claimMobilePet(petId);
    }
  }

  return async () => {
    const snapshot = await deps.offline.loadSnapshot();
    if (snapshot) {
      const { petId: id, lease } = snapshot;
      session.setCurrentPetId(id);
      const state = session.setActiveState(recordOf({ id, state: snapshot.state }));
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
