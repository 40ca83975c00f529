import type { PetSaveRecord } from "../data/save-record";
import { normalizeLoadedState, type RosterLookup } from "./saving/loaded-state";
import type { LocalSaveStore } from "./saving/local-save";
import type { StoredRecord } from "./saving/save-record";

export interface ActiveStateDeps {
  saveManager: LocalSaveStore;
  catalogue: RosterLookup;
  isAuthenticated(): boolean;
  /** The page's global object, where the Android shell reads the state. */
  globalTarget: { __quenorActiveState?: PetSaveRecord | null };
}

/** The record of the creature that is being played. */
export interface ActiveState {
  /** Brings the record up to date and keeps it; on this device only for a player without an account. */
  set(state: StoredRecord | null | undefined, options?: { persistLocal?: boolean }): PetSaveRecord;
  /** The record that was set last, else the local save. */
  get(): PetSaveRecord | null;
  memory(): PetSaveRecord | null;
  /** False when the browser refused to store the last record that belongs on this device. */
  isStored(): boolean;
  clear(): void;
}

export function createActiveStateController(deps: ActiveStateDeps): ActiveState {
  const { saveManager, catalogue, isAuthenticated, globalTarget } = deps;
  let active: PetSaveRecord | null = null;
  let isStored = true;
  function hold(state: PetSaveRecord | null): void {
    active = state;
    globalTarget.__quenorActiveState = state;
  }

  return {
    set(state, { persistLocal = false } = {}) {
      const record = normalizeLoadedState(state ?? {}, catalogue);
      hold(record);
      const belongsHere = persistLocal || !isAuthenticated();
      if (!belongsHere) saveManager.deleteSave();
      isStored = !belongsHere || saveManager.save(record);
      return record;
    },
    get: () => active ?? saveManager.getSave(),
    memory: () => active,
    isStored: () => isStored,
    clear() {
      hold(null);
      saveManager.deleteSave();
    },
  };
}
