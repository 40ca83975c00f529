import type { PetSaveRecord } from "../../data/save-record";
import { normalizeLoadedState, type RosterLookup } from "./loaded-state";
import type { LocalSaveStore } from "./local-save";
import type { StoredRecord } from "./save-record";

export interface ActiveStateDeps {
  saveManager: LocalSaveStore;
  catalogue: RosterLookup;
  /** The page's global object, where the Android shell reads the state. */
  globalTarget: { __quenorActiveState?: PetSaveRecord | null };
}

/** The record of the creature that is being played. */
export interface ActiveState {
  /** Brings the record up to date and keeps it; on this device only when no account has the creature. */
  set(state: StoredRecord): PetSaveRecord;
  /** The record that was set last, else the local save. */
  get(): PetSaveRecord | null;
  /** False when the browser refused to store the last record that belongs on this device. */
  isStored(): boolean;
  clear(): void;
}

export function createActiveStateController({
  saveManager,
  catalogue,
  globalTarget,
}: ActiveStateDeps): ActiveState {
  let active: PetSaveRecord | null = null;
  let isStored = true;
  function hold(state: PetSaveRecord | null): void {
    active = state;
    globalTarget.__quenorActiveState = state;
  }

  return {
    set(state) {
      const record = normalizeLoadedState(state, catalogue);
      hold(record);
      // Whoever signs in next would take in what lies here.
      const isAccounts = Boolean(record.cloudPetId);
      if (isAccounts) saveManager.deleteSave();
      isStored = isAccounts || saveManager.save(record);
      return record;
    },
    get: () => active ?? saveManager.getSave(),
    isStored: () => isStored,
    clear() {
      hold(null);
      saveManager.deleteSave();
    },
  };
}
