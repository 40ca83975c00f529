import type { PetSaveRecord } from "../../data/save-record";
import { CodedError, errorMessage } from "../../shared/errors";
import { chainByKey } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import {
  contractOf,
  type OfflineLease,
  type OfflineOutboxBatch,
  type OfflineSnapshot,
  type QuarantineMark,
} from "./lease";
import type { Keyed, OfflineIdentity, OfflineStore } from "./offline-store";

type Version = Pick<OfflineSnapshot, "queueVersion" | "batchId" | "state">;

export interface OfflineProgressDeps {
  offlineStore: OfflineStore;
  identity(): OfflineIdentity;
  logger: Logger;
}

function durabilityError(message: string): CodedError {
  return new CodedError(message, { code: "OFFLINE_DURABILITY_FAILED" });
}

/** A lease's batches and snapshot. All operations run one after another, so none sees another half done. */
export function createOfflineProgress({ offlineStore: store, identity, logger }: OfflineProgressDeps) {
  const chain = chainByKey();
  /** The highest `queueVersion` so far. */
  let lastVersion = 0;
  const inTurn =
    <Args extends unknown[], Result>(operation: (...args: Args) => Promise<Result>) =>
    (...args: Args) =>
      chain("progress", () => operation(...args));

  async function batchesOf(lease: OfflineLease): Promise<Keyed<OfflineOutboxBatch>[]> {
    const batches = await store.listOutbox(identity());
    return batches.filter(({ leaseId, petId }) => leaseId === lease.id && petId === lease.petId);
  }

  async function newestBatch(lease: OfflineLease): Promise<OfflineOutboxBatch | undefined> {
    return (await batchesOf(lease)).findLast(({ quarantined, state }) => !quarantined && state);
  }

  async function snapshotOf(lease: OfflineLease): Promise<OfflineSnapshot | null> {
    const snapshot = await store.getSnapshot(identity());
    return snapshot?.leaseId === lease.id && snapshot.petId === lease.petId ? snapshot : null;
  }

  function buildSnapshot(lease: OfflineLease, { queueVersion, batchId, state }: Version): OfflineSnapshot {
    const { id: leaseId, petId, expiresAt: leaseExpiresAt } = lease;
    return {
      ...identity(),
      ...contractOf(lease),
      petId,
      leaseId,
      leaseExpiresAt,
      queueVersion,
      batchId,
      state,
    };
  }

  async function persistSnapshot(lease: OfflineLease, version: Version): Promise<void> {
    await store.putSnapshot(identity(), buildSnapshot(lease, version));
    if ((await snapshotOf(lease))?.batchId !== version.batchId) {
      throw durabilityError("Offline snapshot could not be committed durably");
    }
  }

  async function removeBatches(batches: readonly { key: string }[]): Promise<void> {
    for (const { key } of batches) await store.removeOutboxEntry(key);
  }

  /** Older batches go only once the new one has been read back. */
  const commit = inTurn(async (lease: OfflineLease, batch: Keyed<OfflineOutboxBatch>) => {
    await store.putOutbox(identity(), batch);
    const stored = await batchesOf(lease);
    if (!stored.some(({ batchId }) => batchId === batch.batchId)) {
      throw durabilityError("Offline progress could not be written to the durable outbox");
    }
    await persistSnapshot(lease, batch);
    await removeBatches(stored.filter(({ queueVersion }) => queueVersion < batch.queueVersion));
    return batch;
  });

  return {
    newestBatch: inTurn(newestBatch),
    persistSnapshot: inTurn(persistSnapshot),

    /** A closing page cannot wait for the database, so the batch is kept elsewhere until that has it. */
    queue(lease: OfflineLease, state: PetSaveRecord): Promise<OfflineOutboxBatch> {
      lastVersion += 1;
      const batch = store.holdOutbox(identity(), {
        leaseId: lease.id,
        petId: lease.petId,
        queueVersion: lastVersion,
        state,
      });
      return commit(lease, batch);
    },

    /**
     * Removes a synced batch and those before it, and returns whether a newer one is waiting. The snapshot stays as it
     * is: unlike the server's copy, it includes the stories that have yet to be replayed.
     */
    settle: inTurn(async (lease: OfflineLease, sent: OfflineOutboxBatch) => {
      const batches = await batchesOf(lease);
      const synced = batches.filter(({ queueVersion }) => queueVersion <= sent.queueVersion);
      await removeBatches(synced);
      return synced.length < batches.length;
    }),

    /** The page may have closed between writing a batch and its snapshot, so the batch wins. */
    load: inTurn(async (lease: OfflineLease): Promise<OfflineSnapshot | null> => {
      const [snapshot, batch] = [await snapshotOf(lease), await newestBatch(lease)];
      lastVersion = Math.max(lastVersion, snapshot?.queueVersion ?? 0, batch?.queueVersion ?? 0);
      if (!batch || snapshot?.batchId === batch.batchId) return snapshot;
      await persistSnapshot(lease, batch).catch((error) =>
        logger.warn("Offline snapshot recovered from durable outbox:", errorMessage(error)),
      );
      return buildSnapshot(lease, batch);
    }),

    /** Returns whether there was unsent progress. */
    setAside: inTurn(async (lease: OfflineLease, mark: QuarantineMark): Promise<boolean> => {
      const [snapshot, batches] = [await snapshotOf(lease), await batchesOf(lease)];
      if (snapshot) await store.putSnapshot(identity(), { ...snapshot, ...mark });
      for (const batch of batches) await store.putOutbox(identity(), { ...batch, ...mark });
      return batches.length > 0;
    }),

    /** Removes the lease and its progress, except for what has been set aside. */
    clear: inTurn(async (lease: OfflineLease): Promise<void> => {
      await store.removeLease(identity());
      await store.removeSnapshot(identity());
      await removeBatches((await batchesOf(lease)).filter(({ quarantined }) => !quarantined));
    }),
  };
}
