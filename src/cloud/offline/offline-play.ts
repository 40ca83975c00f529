import type { PetSaveRecord } from "../../data/save-record";

/** A creature that the server has lent to this device, as it was stored here last. */
export interface OfflineSnapshot {
  petId: number;
  state: PetSaveRecord;
  lease: object | null;
}

/** Playing without a connection, while the server has lent the creature to this device. */
export interface OfflinePlay {
  readonly lease: { petId: number } | null;
  queueSnapshot(state: PetSaveRecord): Promise<{ batchId: string }>;
  /** Sends what was played without connection. */
  flush(): Promise<unknown>;
  loadSnapshot(): Promise<OfflineSnapshot | null>;
  /** Gets ready to lend this creature. */
  prepare(petId: number): Promise<unknown>;
  /** Gives the creature back, with its last state. */
  release(state: PetSaveRecord | null): Promise<unknown>;
}

/** In a browser the server lends no creature. */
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
