import { OFFLINE_CONTRACT } from "../../data/offline-contract";
import type { PetSaveRecord } from "../../data/save-record";
import { CodedError, errorCode, errorStatus, isRetryableFailure } from "../../shared/errors";
import { chainByKey, singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { MINUTE_MS } from "../../shared/time";
import type { CloudClient } from "../client/cloud-client";
import type { OfflineLeaseResponse } from "../client/responses";
import {
  contractOf,
  expiredError,
  isCompatible,
  isLeaseInvalidatedError,
  isVersionMismatch,
  LEASE_EXPIRED,
  MIGRATION_REQUIRED,
  mergeLease,
  migrationError,
  noLeaseError,
  type OfflineLease,
  type OfflineOutboxBatch,
  remainingMs,
} from "./lease";
import { createOfflineProgress } from "./offline-progress";
import type { OfflineStore } from "./offline-store";

const RENEWAL_WINDOW_MS = 360 * MINUTE_MS;

export type LeaseStatus = "online" | "offline-leased" | "offline-unavailable" | "reconciling" | "conflict";

export interface LeaseListener {
  /** Also called when the status stays the same. */
  onStatusChange(status: LeaseStatus, reason?: unknown): void;
  /** The server has stored the record `sent`. */
  onBatchSynced(sent: PetSaveRecord, response: OfflineLeaseResponse): unknown;
  /** Called after every sync, also when there was nothing to send. A rejection fails the sync. */
  onSynced(petId: number): unknown;
  /** The server has refused the lease. */
  onLeaseInvalidated(petId: number): unknown;
  /** Unsent progress can no longer be synced. It stays on the device. */
  onProgressSetAside(reason: unknown): unknown;
}

export interface LeaseClientDeps {
  cloudClient: CloudClient;
  offlineStore: OfflineStore;
  isOnline(): boolean;
  now(): number;
  logger: Logger;
}

export type OfflineLeaseClient = ReturnType<typeof createOfflineLeaseClient>;

/** Owns the Offline Play lease: acquires, renews and releases it, and syncs the saves made under it. */
export function createOfflineLeaseClient({
  cloudClient,
  offlineStore,
  isOnline,
  now,
  logger,
}: LeaseClientDeps) {
  const identity = () => ({ userId: cloudClient.userId, deviceId: cloudClient.deviceId });
  const progress = createOfflineProgress({ offlineStore, identity, logger });
  /** A sync renews a lease that has been released, so neither may begin before the other has ended. */
  const inTurn = chainByKey();
  const isEligible = () => cloudClient.deviceType === "mobile" && cloudClient.userId !== null;
  const timestamp = () => new Date(now()).toISOString();
  let current: OfflineLease | null = null;
  let listener: LeaseListener | undefined;

  const setStatus = (status: LeaseStatus, reason?: unknown) => listener?.onStatusChange(status, reason);

  function hold(lease: OfflineLease | null): void {
    current = lease;
    cloudClient.setOfflineLeaseCredentials(lease);
  }

  async function keep(lease: OfflineLease): Promise<OfflineLease> {
    hold(lease);
    await offlineStore.putLease(identity(), lease);
    return lease;
  }

  /** An expired lease stays held: it is renewed at the next sync. */
  function reportHeld(reason?: unknown): void {
    if (!current) return;
    if (remainingMs(current, now()) > 0) setStatus("offline-leased", reason);
    else setStatus("offline-unavailable", expiredError(current));
  }

  function requireOnline(message: string): void {
    if (!isOnline()) throw new CodedError(message, { code: "ONLINE_REQUIRED" });
  }

  async function releaseOnServer({ petId, id, token }: OfflineLease): Promise<void> {
    try {
      await cloudClient.releaseOfflineLease(petId, id, token);
    } catch (error) {
      if (errorStatus(error) !== 404) throw error;
    }
  }

  async function tryRelease(lease: OfflineLease, warning: string): Promise<boolean> {
    try {
      await releaseOnServer(lease);
      return true;
    } catch (error) {
      logger.warn(warning, error);
      return false;
    }
  }

  /** Stores a quarantined lease, and ends it on the server if that can be done now. */
  async function storeQuarantined(lease: OfflineLease, warning: string): Promise<void> {
    const isReleased = isOnline() && (await tryRelease(lease, warning));
    const outcome = isReleased ? { token: "", releasedAt: timestamp() } : { releasedAt: null };
    await offlineStore.putLease(identity(), { ...lease, ...outcome, releasePending: !isReleased });
  }

  /** Gives up a lease, but keeps its unsent progress. Progress from other versions blocks new leases. */
  async function abandon(lease: OfflineLease, error: unknown): Promise<void> {
    const isOutdated = isVersionMismatch(error) || !isCompatible(lease);
    const quarantineReason = isOutdated ? MIGRATION_REQUIRED : errorCode(error);
    const mark = { quarantined: true, quarantineReason, quarantinedAt: timestamp() };
    const hadProgress = await progress.setAside(lease, mark);
    if (isOutdated)
      await storeQuarantined({ ...lease, ...mark }, "Incompatible offline lease release deferred:");
    else {
      await tryRelease(lease, "Invalid offline lease release failed:");
      await progress.clear(lease);
    }
    hold(null);
    if (isOutdated) setStatus("offline-unavailable", migrationError(lease));
    else setStatus("online", error);
    if (hadProgress) listener?.onProgressSetAside(error);
  }

  /** Reads the stored lease. One that belongs to other versions is quarantined. */
  async function restore(): Promise<OfflineLease | null> {
    const stored = isEligible() ? await offlineStore.getLease(identity()) : null;
    if (!stored || (!stored.quarantined && isCompatible(stored))) return stored;
    if (!stored.quarantined) await abandon(stored, new Error("The game has been updated"));
    else if (stored.releasePending)
      await storeQuarantined(stored, "Quarantined offline lease release retry failed:");
    return offlineStore.getLease(identity());
  }

  /** Also lets a new lease begin, as the server then knows that its secret has arrived. */
  async function renew(lease: OfflineLease): Promise<OfflineLease> {
    const response = await cloudClient.renewOfflineLease(
      lease.petId,
      lease.id,
      lease.token,
      OFFLINE_CONTRACT,
    );
    return keep(mergeLease(lease, response));
  }

  /** Returns whether a newer batch was queued during the request. */
  async function send(lease: OfflineLease, batch: OfflineOutboxBatch): Promise<boolean> {
    const { batchId, state } = batch;
    const request = () =>
      cloudClient.syncOfflineLease(lease.petId, lease.id, lease.token, {
        batchId,
        state,
        ...contractOf(lease),
      });
    setStatus("reconciling");
    const response = await request().catch(async (error) => {
      // This device's clock may be behind the server's.
      if (errorCode(error) !== LEASE_EXPIRED) throw error;
      await renew(lease);
      return request();
    });
    await keep(mergeLease(lease, response));
    const hasNewer = await progress.settle(lease, batch);
    await listener?.onBatchSynced(state, response);
    return hasNewer;
  }

  async function sync(held: OfflineLease): Promise<void> {
    const lease = remainingMs(held, now()) > RENEWAL_WINDOW_MS ? held : await renew(held);
    let batch = await progress.newestBatch(lease);
    while (batch && (await send(lease, batch))) batch = await progress.newestBatch(lease);
    reportHeld();
    await listener?.onSynced(lease.petId);
  }

  /** Sends the unsent progress. Does nothing without a connection. */
  const flush = singleFlight(() => inTurn("lease", syncHeld));

  async function syncHeld(): Promise<void> {
    const lease = current;
    if (!lease || !isOnline()) return;
    try {
      await sync(lease);
    } catch (error) {
      if (isLeaseInvalidatedError(error)) {
        await abandon(lease, error);
        await listener?.onLeaseInvalidated(lease.petId);
      } else if (isRetryableFailure(error)) reportHeld(error);
      else setStatus("conflict", error);
      throw error;
    }
  }

  async function queueSnapshot(state: PetSaveRecord): Promise<{ batchId: string }> {
    if (!current || Number(state.cloudPetId) !== current.petId) throw noLeaseError();
    const lease = current;
    const batch = await progress.queue(lease, state);
    // With a connection, the next sync renews an expired lease.
    if (!isOnline() || remainingMs(lease, now()) > 0) reportHeld();
    return batch;
  }

  return {
    get lease(): OfflineLease | null {
      return current;
    },
    listen(next: LeaseListener): void {
      listener = next;
    },
    flush,
    queueSnapshot,

    /** Takes up a stored lease, even an expired one, and returns the record to start from. */
    async loadSnapshot() {
      const lease = await restore();
      const snapshot = lease && !lease.quarantined && (await progress.load(lease));
      if (!snapshot) return null;
      hold(lease);
      return { ...snapshot, lease };
    },

    /** Reports the Offline Play status of the pet that has just become active. */
    async prepare(petId: number): Promise<void> {
      if (current?.petId === petId) return reportHeld();
      hold(null);
      const stored = await restore();
      if (stored?.quarantined) setStatus("offline-unavailable", migrationError(stored));
    },

    async enable({ id: petId, state }: { id: number; state: PetSaveRecord }): Promise<void> {
      if (!isEligible()) {
        const code = "OFFLINE_UNAVAILABLE";
        throw new CodedError("Offline Play is available in the authenticated mobile app", { code });
      }
      requireOnline("Connect once before enabling Offline Play");
      const stored = await restore();
      if (stored?.quarantined) throw migrationError(stored);
      const response = await cloudClient.acquireOfflineLease(petId, OFFLINE_CONTRACT);
      const lease = mergeLease({ petId }, response);
      try {
        await progress.persistSnapshot(lease, { queueVersion: 0, batchId: null, state });
        await offlineStore.putLease(identity(), lease);
      } catch (cause) {
        await tryRelease(lease, "Offline lease cleanup after storage failure failed:");
        await progress.clear(lease);
        setStatus("offline-unavailable", cause);
        const code = "OFFLINE_STORAGE_UNAVAILABLE";
        throw new CodedError("Offline Play requires durable local storage", { code, cause });
      }
      hold(lease);
      try {
        await renew(lease);
      } catch (cause) {
        if (isLeaseInvalidatedError(cause)) {
          hold(null);
          await progress.clear(lease);
          throw cause;
        }
        // It may have begun, so this phone keeps it. Until a request gets through, other devices may play the pet.
        reportHeld();
        const message = "Offline Play is not confirmed yet. Stay online until this Ombrix has synced.";
        throw new CodedError(message, { code: "ONLINE_REQUIRED", cause });
      }
      reportHeld();
    },

    /** Syncs the final state and ends the lease. On failure, lease and progress stay. */
    async release(state: PetSaveRecord | null): Promise<void> {
      const lease = current;
      if (!lease) return;
      requireOnline("Reconnect before turning off Offline Play");
      if (state) await queueSnapshot(state);
      // A sync that was already running may have missed the final state.
      do await flush();
      while (isOnline() && current && (await progress.newestBatch(lease)));
      requireOnline("Reconnect before turning off Offline Play");
      await inTurn("lease", async () => {
        await releaseOnServer(lease);
        hold(null);
      });
      await progress.clear(lease);
      setStatus("online");
    },

    /** Deletes progress made under other versions, which frees Offline Play. Returns false if there is none. */
    async discardQuarantinedProgress(): Promise<boolean> {
      const stored = await restore();
      if (!stored?.quarantined) return false;
      if (stored.releasePending) {
        requireOnline("Connect before discarding incompatible Offline Play progress");
        await releaseOnServer(stored);
      }
      await progress.clear(stored);
      await offlineStore.clearOutbox(identity());
      setStatus("online");
      return true;
    },
  };
}
