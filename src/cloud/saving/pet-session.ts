import type { ActiveState } from "../../core/saving/active-state";
import { LOCAL_PET_ID } from "../../core/saving/initial-save";
import { canReplaceState, reconcileStaleState } from "../../core/saving/reconciliation";
import { toSaveRecord } from "../../core/saving/save-record";
import type { VPet } from "../../core/vpet";
import type { PetSaveRecord } from "../../data/save-record";
import { finiteOr } from "../../shared/numbers";
import type { PetAnswer } from "../client/answers";
import type { CloudClient } from "../client/cloud-client";
import type { PetPage, PlayState } from "../pet-page";

export interface PetSessionDeps {
  client: Pick<CloudClient, "activePetId" | "setActivePetId">;
  activeState: ActiveState;
  play: PlayState;
  page: Pick<PetPage, "persistPetEnergy">;
}

export interface SaveSnapshot {
  cloudPetId: number | null;
  state: PetSaveRecord;
}

/** A creature as the server has it, with what was done here. */
export interface ServerPet {
  record: PetSaveRecord;
  /** Whether the server has yet to hear of something in it. */
  hasUnsent: boolean;
}

/** The creature of an answer as a record of this page. */
export function recordOf({ id, state }: Pick<PetAnswer, "id" | "state">): PetSaveRecord {
  return { ...state, id, cloudPetId: id };
}

/** The server's copy, with what was done here and has not been sent. What was done in another form does not concern it. */
export function joinServerCopy(done: PetSaveRecord | null, copy: PetSaveRecord): ServerPet {
  if (!done || done.name !== copy.name) return { record: copy, hasUnsent: false };
  const { state: record, shouldRetry: hasUnsent } = reconcileStaleState(done, copy);
  return { record, hasUnsent };
}

export type PetSession = ReturnType<typeof createPetSession>;

/** Which creature is played here, and the record that stands for it. */
export function createPetSession({ client, activeState, play, page }: PetSessionDeps) {
  let chosenId: number | null = null;

  /** The creature's number on the server; null for a guest's. */
  function getCurrentPetId(): number | null {
    const candidates = [chosenId, client.activePetId, play.pet?.cloudPetId, play.pet?.id];
    return candidates.map((id) => finiteOr(id, 0)).find((id) => id > 0) ?? null;
  }

  function setCurrentPetId(id: number | null): void {
    chosenId = id;
    client.setActivePetId(id);
  }

  return {
    getPet: (): VPet | null => play.pet,
    getCurrentPetId,
    setCurrentPetId,

    /** Makes a record the active one, whatever was. One without a number on the server stays on the device. */
    keepState: activeState.set,

    /** The record that a creature is loaded from: the active one, else a guest's save. */
    activeRecord: activeState.get,

    /** False when the browser refused to store a record that belongs on this device. */
    isKept: activeState.isStored,

    /** The creature as it is now, ready to be saved; null for one in whose place another is about to come. */
    buildSaveSnapshot(): SaveSnapshot | null {
      const { pet } = play;
      const cloudPetId = getCurrentPetId();
      if (!pet || (pet.cloudPetId && Number(pet.cloudPetId) !== cloudPetId)) return null;
      page.persistPetEnergy();
      return { cloudPetId, state: { ...toSaveRecord(pet), id: cloudPetId ?? LOCAL_PET_ID, cloudPetId } };
    },

    /**
     * Makes the creature of an answer the one that is played, with what was done here and has not been sent. Null when
     * the creature on the page is ahead of the answer, unless that is to count whatever its age.
     */
    takeServerPet(answer: PetAnswer, { force = false } = {}): ServerPet | null {
      const live = play.pet && getCurrentPetId() === answer.id ? toSaveRecord(play.pet) : null;
      setCurrentPetId(answer.id);
      const copy = recordOf(answer);
      if (live && !force && !canReplaceState(copy, live, { preserveLocal: true })) return null;
      const { record, hasUnsent } = joinServerCopy(live, copy);
      return { record: activeState.set(record), hasUnsent };
    },

    /** No creature is played any more. Those of the account stay on the server. */
    end(): void {
      play.pet = null;
      setCurrentPetId(null);
      activeState.clear();
    },
  };
}
