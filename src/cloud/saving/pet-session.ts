import type { ActiveState } from "../../core/active-state";
import { LOCAL_PET_ID } from "../../core/saving/initial-save";
import { canReplaceState } from "../../core/saving/reconciliation";
import { type StoredRecord, toSaveRecord } from "../../core/saving/save-record";
import type { Pet } from "../../data/pet";
import type { PetSaveRecord } from "../../data/save-record";
import { finiteOr } from "../../shared/numbers";
import type { CloudClient } from "../client/cloud-client";

export interface PetSessionDeps {
  client: Pick<CloudClient, "activePetId" | "setActivePetId">;
  activeState: ActiveState;
  /** The creature on the page. Loads, evolutions and rebirths put another object there: ask again after every `await`. */
  getPet(): Pet | null;
  isSaving(): boolean;
  /** Puts the energy that the creature has gained or spent into the purse. */
  persistPetEnergy(): void;
}

export interface SaveSnapshot {
  cloudPetId: number | null;
  state: PetSaveRecord;
}

export type PetSession = ReturnType<typeof createPetSession>;

/** Which creature is played here, and the record that stands for it. */
export function createPetSession({
  client,
  activeState,
  getPet,
  isSaving,
  persistPetEnergy,
}: PetSessionDeps) {
  let chosenId: number | null = null;

  /** The creature's number on the server; null for a guest's. */
  function getCurrentPetId(): number | null {
    const pet = getPet();
    const candidates = [chosenId, client.activePetId, pet?.cloudPetId, pet?.id];
    return candidates.map((id) => finiteOr(id, 0)).find((id) => id > 0) ?? null;
  }

  /** Whether the creature has done something that the server has not heard of. */
  function hasPendingLocalChanges(): boolean {
    const pet = getPet();
    if (!pet) return false;
    const queued = pet._pendingCareActions.length + pet._pendingProgressionEvents.length;
    return isSaving() || pet._needsSave || pet._forceSave || queued > 0;
  }

  return {
    getPet,
    getCurrentPetId,
    hasPendingLocalChanges,

    setCurrentPetId(id: number | null): void {
      chosenId = id;
      client.setActivePetId(id);
    },

    /** The creature as it is now, ready to be saved. */
    buildSaveSnapshot(): SaveSnapshot | null {
      const pet = getPet();
      if (!pet) return null;
      persistPetEnergy();
      const cloudPetId = getCurrentPetId();
      return { cloudPetId, state: { ...toSaveRecord(pet), id: cloudPetId ?? LOCAL_PET_ID, cloudPetId } };
    },

    /** Makes a record that this page has written the active one. One without a number on the server stays on the device. */
    keepState(state: StoredRecord): PetSaveRecord {
      return activeState.set(state, { persistLocal: !state.cloudPetId });
    },

    /** False when the browser refused to store a record that belongs on this device. */
    isKept: activeState.isStored,

    /** Makes the server's copy the active record, unless that is newer; null then. */
    takeServerState(state: StoredRecord): PetSaveRecord | null {
      const preserveLocal = hasPendingLocalChanges();
      if (!canReplaceState(state, activeState.memory(), { preserveLocal })) return null;
      return activeState.set(state);
    },
  };
}
