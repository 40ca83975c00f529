import { OFFLINE_CONTRACT, type OfflineContract } from "../../data/offline-contract";
import type { PetSaveRecord } from "../../data/save-record";
import { CodedError, errorCode } from "../../shared/errors";
import type { OfflineLeaseResponse } from "../client/responses";

export const MIGRATION_REQUIRED = "OFFLINE_CONTRACT_MIGRATION_REQUIRED";
export const LEASE_EXPIRED = "OFFLINE_LEASE_EXPIRED";
export const LEASE_NOT_FOUND = "OFFLINE_LEASE_NOT_FOUND";

/** Marks progress that cannot be synced. It stays on the device, but is never loaded or sent. */
export interface QuarantineMark {
  quarantined?: boolean;
  /** An error code. */
  quarantineReason?: string | null;
  quarantinedAt?: string;
}

/** The server's permission to play one pet on this device without a connection. */
export interface OfflineLease extends OfflineContract, QuarantineMark {
  id: string;
  petId: number;
  token: string;
  expiresAt: string | null;
  /** The server has yet to be told that a quarantined lease has ended. */
  releasePending?: boolean;
  releasedAt?: string | null;
}

/** A save that waits to be synced. It holds the whole record, so it includes all earlier ones. */
export interface OfflineOutboxBatch extends QuarantineMark {
  batchId: string;
  leaseId: string;
  petId: number;
  queueVersion: number;
  state: PetSaveRecord;
  createdAt: string;
}

/** What the game starts from under a lease. */
export interface OfflineSnapshot extends OfflineContract, QuarantineMark {
  userId: string | null;
  deviceId: string;
  petId: number;
  leaseId: string;
  leaseExpiresAt: string | null;
  /** Taken from the last batch that it includes; 0 and null before the first batch. */
  queueVersion: number;
  batchId: string | null;
  state: PetSaveRecord;
}

/** Applies the lease in a response to what is already known of it. */
export function mergeLease(
  known: Partial<OfflineLease> & { petId: number },
  { lease: sent = {} }: OfflineLeaseResponse,
): OfflineLease {
  const merged = { ...OFFLINE_CONTRACT, expiresAt: null, ...known, ...sent };
  const { id = sent.leaseId, token } = merged;
  if (!id || !token) throw new Error("Server returned an incomplete offline lease");
  return { ...merged, id, token, petId: known.petId };
}

export function contractOf({ rulesVersion, contentVersion }: OfflineContract): OfflineContract {
  return { rulesVersion, contentVersion };
}

export function isCompatible({ rulesVersion, contentVersion }: OfflineContract): boolean {
  return rulesVersion === OFFLINE_CONTRACT.rulesVersion && contentVersion === OFFLINE_CONTRACT.contentVersion;
}

/** Zero or less once the lease has expired. */
export function remainingMs({ expiresAt }: OfflineLease, now: number): number {
  return Date.parse(expiresAt ?? "") - now || 0;
}

const VERSION_MISMATCH_CODES: ReadonlySet<string | null> = new Set([
  "OFFLINE_RULES_VERSION_MISMATCH",
  "OFFLINE_CONTENT_VERSION_MISMATCH",
]);

/** Expiry is not among these, since an expired lease can be renewed. */
const INVALIDATED_CODES: ReadonlySet<string | null> = new Set([
  ...VERSION_MISMATCH_CODES,
  LEASE_NOT_FOUND,
  "OFFLINE_LEASE_FORBIDDEN",
  "OFFLINE_PET_NOT_FOUND",
  "OFFLINE_BASE_REVISION_CHANGED",
  "OFFLINE_IDENTITY_CHANGE",
]);

export const isVersionMismatch = (error: unknown) => VERSION_MISMATCH_CODES.has(errorCode(error));

/** Only the code counts: a bare 403 may come from a proxy or a captive portal. */
export const isLeaseInvalidatedError = (error: unknown) => INVALIDATED_CODES.has(errorCode(error));

export function expiredError({ expiresAt }: OfflineLease): CodedError {
  const fields = { code: LEASE_EXPIRED, status: 409, details: { expiresAt } };
  return new CodedError("Offline Play expired. Reconnect before continuing.", fields);
}

export function noLeaseError(): CodedError {
  const fields = { code: LEASE_NOT_FOUND, status: 409 };
  return new CodedError("Offline Play is not available. Reconnect before continuing.", fields);
}

export function migrationError({ id, petId, rulesVersion, contentVersion }: OfflineLease): CodedError {
  const details = {
    leaseId: id,
    petId,
    storedRulesVersion: rulesVersion,
    storedContentVersion: contentVersion,
    requiredRulesVersion: OFFLINE_CONTRACT.rulesVersion,
    requiredContentVersion: OFFLINE_CONTRACT.contentVersion,
  };
  return new CodedError(
    "Offline progress was preserved, but requires migration or explicit discard before Offline Play can continue.",
    { code: MIGRATION_REQUIRED, status: 409, details },
  );
}
