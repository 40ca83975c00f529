import { DAY_SECONDS } from "../../src/shared/time";
import { hashToken } from "../accounts/tokens";
import type { Database } from "../data/database";
import { conflict } from "../errors";

export const LEASE_MS = 3 * DAY_SECONDS * 1000;

export interface Lease {
  id: string;
  petId: number;
  /** Empty once the lease has been revoked. */
  tokenHash: string;
  expiresAt: number;
  /** The pet's revision after the last write under this lease. */
  revision: number;
}

export interface LeaseRequester {
  accountId: number;
  /** The lease's secret; empty if the request has none. */
  leaseToken: string;
}

/** What the stores of pets and economies ask before and after a change. */
export interface ChangeGuard {
  /** Throws if the running request may not change this account's pets or economy. */
  assertMayChange(accountId: number): void;
  onPetWritten(pet: { id: number; accountId: number }, revision: number): void;
}

export const NO_GUARD: ChangeGuard = { assertMayChange() {}, onPetWritten() {} };

export type LeaseLock = ReturnType<typeof createLeaseLock>;

/**
 * Keeps an account's other devices from changing its pets and economy during Offline Play. Every command runs inside
 * `during`, so no route has to check. Changes from outside the account, such as a settled payment, still go through.
 */
export function createLeaseLock(database: Database, now: () => number) {
  /** Commands are synchronous, so at most one is running. */
  let running: { accountId: number; isLeased: boolean; isHolder: boolean } | null = null;

  const read = (accountId: number) =>
    database.get<Lease>(
      `SELECT id, pet_id AS petId, token_hash AS tokenHash, expires_at AS expiresAt, revision
       FROM offline_leases WHERE account_id = ?`,
      accountId,
    );

  const isLockedOut = (accountId: number) =>
    running?.accountId === accountId && running.isLeased && !running.isHolder;

  return {
    read,
    isLockedOut,

    during<Result>({ accountId, leaseToken }: LeaseRequester, command: () => Result): Result {
      const lease = read(accountId);
      const isLeased = lease !== undefined && lease.expiresAt > now();
      running = { accountId, isLeased, isHolder: isLeased && lease.tokenHash === hashToken(leaseToken) };
      try {
        return command();
      } finally {
        running = null;
      }
    },

    assertMayChange(accountId: number): void {
      if (!isLockedOut(accountId)) return;
      throw conflict("PET_OFFLINE_LEASED", "This Ombrix is in Offline Play on another device");
    },

    /** Any write that a live lease lets through counts as its own. */
    onPetWritten({ id, accountId }: { id: number; accountId: number }, revision: number): void {
      if (running?.accountId === accountId && !running.isLeased) return;
      database.run(
        "UPDATE offline_leases SET revision = ? WHERE pet_id = ? AND expires_at > ?",
        revision,
        id,
        now(),
      );
    },

    /** When the pet's latest lease ends or ended; 0 if it has none. */
    leasedUntil({ id, accountId }: { id: number; accountId: number }): number {
      const lease = read(accountId);
      return lease?.petId === id ? lease.expiresAt : 0;
    },

    /** Ends the pet's lease for good. */
    revoke(petId: number): void {
      database.run(
        "UPDATE offline_leases SET token_hash = '', expires_at = min(expires_at, ?) WHERE pet_id = ?",
        now(),
        petId,
      );
    },
  };
}
