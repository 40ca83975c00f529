import { AWAY_AFTER_MS } from "../../core/care/time-away";
import type { ActiveState } from "../../core/saving/active-state";
import { LOCAL_PET_ID } from "../../core/saving/initial-save";
import {
  canReplaceState,
  reconcileStaleState,
  withoutUnchangedSettings,
} from "../../core/saving/reconciliation";
import { toSaveRecord } from "../../core/saving/save-record";
import type { VPet } from "../../core/vpet";
import type { PetSaveRecord } from "../../data/save-record";
import { finiteOr } from "../../shared/numbers";
import type { CloudClient } from "../client/cloud-client";
import type { PetResponse } from "../client/responses";
import type { PetPage, SessionState } from "../pet-page";

export interface PetSessionDeps {
  cloudClient: Pick<CloudClient, "activePetId" | "setActivePetId" | "serverAheadMs">;
  activeState: ActiveState;
  state: SessionState;
  page: Pick<PetPage, "syncPetEnergyToEconomy">;
}

export interface SaveSnapshot {
  cloudPetId: number | null;
  state: PetSaveRecord;
}

/** The server's copy of a pet with local changes rebased onto it. */
export interface ServerPet {
  record: PetSaveRecord;
  /** Whether the record has changes that still need saving. */
  hasUnsent: boolean;
}

/** Converts a pet response to a save record. */
export function recordOf({ id, state }: Pick<PetResponse, "id" | "state">): PetSaveRecord {
  return { ...state, id, cloudPetId: id };
}

/** Whether two records are of the same life and form. A reborn pet may have become the same species again. */
function isSameForm(one: PetSaveRecord, other: PetSaveRecord): boolean {
  const [since, otherSince] = [one, other].map((record) => record._serverCompetitiveIdentity?.changedAt);
  return one.name === other.name && (!since || !otherSince || since === otherSince);
}

/** Rebases unsent local changes onto the server's copy. Changes made in another life or form are dropped. */
export function rebaseOntoServerCopy(local: PetSaveRecord | null, copy: PetSaveRecord): ServerPet {
  if (!local || !isSameForm(local, copy)) return { record: copy, hasUnsent: false };
  const { state: record, shouldRetry: hasUnsent } = reconcileStaleState(local, copy);
  return { record, hasUnsent };
}

export type PetSession = ReturnType<typeof createPetSession>;

/** Tracks the active pet's id and save record. */
export function createPetSession({ cloudClient, activeState, state, page }: PetSessionDeps) {
  let chosenId: number | null = null;
  /** The last record on which this page and the server agreed. */
  let synced: PetSaveRecord = {};

  /** The pet's server id; null for a guest. */
  function getCurrentPetId(): number | null {
    // Called in every frame, and `cloudClient.activePetId` reads the storage.
    if (chosenId !== null && chosenId > 0) return chosenId;
    const candidates = [cloudClient.activePetId, state.pet?.cloudPetId, state.pet?.id];
    return candidates.map((id) => finiteOr(id, 0)).find((id) => id > 0) ?? null;
  }

  function setCurrentPetId(id: number | null): void {
    chosenId = id;
    cloudClient.setActivePetId(id);
  }

  return {
    getPet: (): VPet | null => state.pet,
    getCurrentPetId,
    setCurrentPetId,

    markSynced(record: PetSaveRecord): void {
      synced = record;
    },
    /** Whether the pet has been ticked since the last record on which this page and the server agreed. */
    hasUnsentTime: () => state.pet !== null && state.pet.lastPlayed !== synced.lastPlayed,
    withoutUnchangedSettings: (record: PetSaveRecord) => withoutUnchangedSettings(record, synced),

    /** Replaces the active record. A record without a server id is also stored locally. */
    setActiveState: activeState.set,

    /** The record to load from: the active one, else the guest save. */
    getStoredActiveState: activeState.get,

    /** False if writing a local save to storage failed. */
    isActiveStateStored: activeState.isStored,

    /** Snapshots the pet for saving. Returns null while it is being replaced by another pet. */
    buildSaveSnapshot(): SaveSnapshot | null {
      const { pet } = state;
      const cloudPetId = getCurrentPetId();
      // A guest's pet has no server id.
      if (!pet || finiteOr(pet.cloudPetId, cloudPetId) !== cloudPetId) return null;
      page.syncPetEnergyToEconomy();
      // The server needs it to tell how far the pet has lived.
      pet._progressionClockOffsetMs = cloudClient.serverAheadMs() ?? pet._progressionClockOffsetMs;
      return { cloudPetId, state: { ...toSaveRecord(pet), id: cloudPetId ?? LOCAL_PET_ID, cloudPetId } };
    },

    /**
     * Makes the pet in a response the active one, rebasing unsent local changes onto it. Returns null if the
     * local pet is newer, unless `force` is set.
     */
    adoptServerPet(response: PetResponse, { force = false } = {}): ServerPet | null {
      const live = state.pet && getCurrentPetId() === response.id ? toSaveRecord(state.pet) : null;
      setCurrentPetId(response.id);
      const copy = recordOf(response);
      if (live && !force && !canReplaceState(copy, live, { preserveLocal: true })) {
        // The server skips the time away of a pet that stands still, without a new revision.
        const { lastPlayed = 0 } = copy;
        if (state.pet && lastPlayed - state.pet.lastPlayed > AWAY_AFTER_MS) {
          Object.assign(state.pet, { lastPlayed, _gameClockDay: null });
        }
        return null;
      }
      const { record, hasUnsent } = rebaseOntoServerCopy(
        live && withoutUnchangedSettings(live, synced),
        copy,
      );
      synced = copy;
      return { record: activeState.set(record), hasUnsent };
    },

    /** Clears the active pet locally. The account's pets stay on the server. */
    end(): void {
      state.pet = null;
      setCurrentPetId(null);
      activeState.clear();
    },
  };
}
