import type { PetSaveRecord } from "../../data/save-record";

/** The last locally stored state of a leased pet. */
export interface OfflineSnapshot {
  petId: number;
  state: PetSaveRecord;
  lease: object | null;
}

/** Offline play, available while this device holds a lease on the pet. */
export interface OfflinePlay {
  readonly lease: { petId: number } | null;
  queueSnapshot(state: PetSaveRecord): Promise<{ batchId: string }>;
  /** Uploads the queued snapshots. */
  flush(): Promise<unknown>;
  loadSnapshot(): Promise<OfflineSnapshot | null>;
  /** Prepares for leasing this pet. */
  prepare(petId: number): Promise<unknown>;
  /** Ends the lease, uploading the pet's final state. */
  release(state: PetSaveRecord | null): Promise<unknown>;
}

/** Browsers never hold a lease. */
export const noOfflinePlay: OfflinePlay = {
  lease: null,
  queueSnapshot: async () => {
    throw new Error("Offline Play is not available.");
  },
  flush: async () => {},
  loadSnapshot: async () => null,
  prepare: async () => {},
  release: async () => {},
};
