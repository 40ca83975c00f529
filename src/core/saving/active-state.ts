import type { PetSaveRecord } from "../../data/save-record";
import { normalizeLoadedState, type RosterLookup } from "./loaded-state";
import type { LocalSaveStore } from "./local-save";
import type { StoredRecord } from "./save-record";

export interface ActiveStateDeps {
  saveManager: LocalSaveStore;
  catalogue: RosterLookup;
  isSignedIn(): boolean;
  /** The page's global object, where the Android shell reads the state. */
  globalTarget: { __quenorActiveState?: PetSaveRecord | null };
}

/** Holds the save record of the active pet. */
export interface ActiveState {
  /** Normalises and stores the record. It is written to local storage only for a guest's pet. */
  set(state: StoredRecord): PetSaveRecord;
  /** Returns the last record set, falling back to the local save. */
  get(): PetSaveRecord | null;
  /** False if the last write to local storage failed. */
  isStored(): boolean;
  clear(): void;
}

export function createActiveStateController({
  saveManager,
  catalogue,
  isSignedIn,
  globalTarget,
}: ActiveStateDeps): ActiveState {
  let active: PetSaveRecord | null = null;
  let isStored = true;
  function setActive(state: PetSaveRecord | null): void {
    active = state;
    globalTarget.__quenorActiveState = state;
  }

  return {
    set(state) {
      const record = normalizeLoadedState(state, catalogue);
      setActive(record);
      // Do not leave an account's pet in local storage: the next account to sign in would import it.
      // An old guest save may carry a server id too.
      const isGuestSave = () => !isSignedIn() && saveManager.getSave()?.cloudPetId === record.cloudPetId;
      const belongsToAccount = Boolean(record.cloudPetId) && !isGuestSave();
      if (belongsToAccount) saveManager.deleteSave();
      isStored = belongsToAccount || saveManager.save(record);
      return record;
    },
    get: () => active ?? saveManager.getSave(),
    isStored: () => isStored,
    clear() {
      setActive(null);
      saveManager.deleteSave();
    },
  };
}
