import type { PetSaveRecord } from "../../data/save-record";

/** What loading and saving need of the lease client. */
export interface OfflinePlay {
  readonly lease: { petId: number } | null;
  queueSnapshot(state: PetSaveRecord): Promise<{ batchId: string }>;
  /** Uploads the queued snapshots. */
  flush(): Promise<unknown>;
  /** The last locally stored state of a leased pet. */
  loadSnapshot(): Promise<{ petId: number; state: PetSaveRecord; lease: object | null } | null>;
  prepare(petId: number): Promise<unknown>;
  /** Ends the lease, uploading the pet's final state. */
  release(state: PetSaveRecord | null): Promise<unknown>;
}
