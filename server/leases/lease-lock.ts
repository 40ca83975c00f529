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
  /** When the phone made the newest batch, by its own clock. */
  playedAt: number;
}

export interface LeaseRequester {
  accountId: number;
  deviceId: string;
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
 *
 * A lease begins with the first request that has its secret. Until then it is an offer that binds nobody and ends no
 * other lease, because the response with the secret may have been lost.
 */
export function createLeaseLock(database: Database, now: () => number) {
  /** Commands are synchronous, so at most one is running. */
  let running: { accountId: number; deviceId: string; isLeased: boolean; isHolder: boolean } | null = null;

  const read = (accountId: number) =>
    database.get<Lease>(
      `SELECT id, pet_id AS petId, token_hash AS tokenHash, expires_at AS expiresAt, revision, played_at AS playedAt
       FROM offline_leases WHERE account_id = ?`,
      accountId,
    );

  const isLockedOut = (accountId: number) =>
    running?.accountId === accountId && running.isLeased && !running.isHolder;

  /** Turns the offer with this secret into the account's lease, unless the pet has been played elsewhere since. */
  function begin(accountId: number, tokenHash: string): void {
    const { changes } = database.run(
      `REPLACE INTO offline_leases (account_id, id, pet_id, token_hash, expires_at, revision)
       SELECT offer.account_id, offer.id, pet_id, token_hash, ?, offer.revision
       FROM offline_lease_offers AS offer
       JOIN accounts ON accounts.id = offer.account_id AND active_pet_id = pet_id
       JOIN pets ON pets.id = pet_id AND pets.revision = offer.revision
       WHERE offer.account_id = ? AND token_hash = ?`,
      now() + LEASE_MS,
      accountId,
      tokenHash,
    );
    if (changes > 0) database.run("DELETE FROM offline_lease_offers WHERE account_id = ?", accountId);
  }

  return {
    read,
    isLockedOut,

    during<Result>({ accountId, deviceId, leaseToken }: LeaseRequester, command: () => Result): Result {
      const tokenHash = hashToken(leaseToken);
      if (leaseToken) begin(accountId, tokenHash);
      const lease = read(accountId);
      // A revoked lease stays so if the clock is set back.
      const isLeased = lease !== undefined && lease.tokenHash !== "" && lease.expiresAt > now();
      running = { accountId, deviceId, isLeased, isHolder: isLeased && lease.tokenHash === tokenHash };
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

    /** Any write that a live lease lets through counts as its own, and so does the phone's before its lease begins. */
    onPetWritten({ id, accountId }: { id: number; accountId: number }, revision: number): void {
      database.run(
        "UPDATE offline_lease_offers SET revision = ? WHERE pet_id = ? AND device_id = ?",
        revision,
        id,
        running?.deviceId ?? "",
      );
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
      database.run("DELETE FROM offline_lease_offers WHERE pet_id = ?", petId);
      database.run(
        "UPDATE offline_leases SET token_hash = '', expires_at = min(expires_at, ?) WHERE pet_id = ?",
        now(),
        petId,
      );
    },
  };
}
