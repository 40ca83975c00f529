/*
 * Handles the four requests of Offline Play: taking out a lease, renewing it, syncing a batch of
 * progress and releasing it. Acquiring stores only an offer, which the lease lock turns into a
 * lease when the secret first comes back; the other three look that lease up and check the secret
 * against its hash. The lease's revision links the parts: the lock moves it with each write it
 * lets through, so a pet whose revision differs has been played elsewhere.
 */
import { randomBytes, randomUUID } from "node:crypto";
import type { StoredRecord } from "../../src/core/saving/save-record";
import { OFFLINE_CONTRACT, type OfflineContract } from "../../src/data/offline-contract";
import { CodedError } from "../../src/shared/errors";
import { trimmedKey } from "../../src/shared/names";
import { toInteger } from "../../src/shared/numbers";
import { nonNegative, trimmedText } from "../../src/shared/stored-values";
import { hashToken } from "../accounts/tokens";
import type { Database } from "../data/database";
import type { Economies } from "../economy/economies";
import { conflict } from "../errors";
import type { Device, PhoneLinks } from "../links/phone-links";
import type { DeviceControl } from "../pets/devices";
import { type LoadedPet, type Pets, toPetResponse } from "../pets/pets";
import { isOlder, type Save } from "../pets/saves";
import { LEASE_MS, type Lease, type LeaseLock, type LeaseRequester } from "./lease-lock";

export interface LeasesDeps {
  database: Database;
  leaseLock: LeaseLock;
  pets: Pets;
  economies: Pick<Economies, "startLease">;
  links: PhoneLinks;
  devices: DeviceControl;
  save: Save;
  now(): number;
}

type Phone = Device & { petId: number };
/**
 * The lease id and secret are what the request claims; findLease has to confirm them before
 * anything is changed.
 */
type Holder = Phone & LeaseRequester & { leaseId: string };

interface Batch extends OfflineContract {
  batchId: string;
  state: StoredRecord;
}

export type Leases = ReturnType<typeof createLeases>;

/** Leases a pet to a phone for Offline Play, and syncs the progress made there. */
export function createLeases(deps: LeasesDeps) {
  const { database, leaseLock, pets, economies, links, devices, save, now } = deps;

  function findLease({ accountId, petId, leaseId, leaseToken }: Holder): Lease {
    const lease = leaseLock.read(accountId);
    // A revoked lease keeps its row but has an empty hash, so it counts as not found. Expiry is
    // left to the callers, since renew and release must also accept a lease that has run out.
    if (lease?.id !== leaseId || lease.petId !== petId || !lease.tokenHash) {
      throw new CodedError("Offline Play has ended", { status: 404, code: "OFFLINE_LEASE_NOT_FOUND" });
    }
    if (lease.tokenHash !== hashToken(leaseToken)) {
      throw new CodedError("This is another device's lease", {
        status: 403,
        code: "OFFLINE_LEASE_FORBIDDEN",
      });
    }
    return lease;
  }

  // True only if the pet is the account's active one and its link belongs to this device.
  function isPlayedBy(phone: Phone): boolean {
    const { activePetId } = pets.selection(phone.accountId);
    const link = links.sessions(phone, activePetId).get(phone.petId);
    return activePetId === phone.petId && link?.ownedByDevice === true;
  }

  /** Throws if the pet has been played elsewhere, which is possible once the lease has run out. */
  function loadUnchanged(holder: Holder, lease: Lease): LoadedPet {
    const pet = pets.load(holder.accountId, holder.petId);
    // If the lease stands at revision 12 and another device saves after its end, the pet moves to
    // 13 while the lease stays at 12, and the phone's progress is refused instead of overwriting
    // that save.
    if (pet.revision === lease.revision && isPlayedBy(holder)) return pet;
    throw conflict("OFFLINE_BASE_REVISION_CHANGED", "This Ombrix was played elsewhere in the meantime");
  }

  function expireAt(lease: Lease, expiresAt: number): void {
    database.run("UPDATE offline_leases SET expires_at = ? WHERE pet_id = ?", expiresAt, lease.petId);
  }

  return {
    /** Offers a lease, which begins with the first request that has its secret. */
    acquire(phone: Phone, contract: OfflineContract): object {
      const { accountId, deviceId, petId } = phone;
      assertCompatible(contract);
      const pet = pets.load(accountId, petId);
      if (!isPlayedBy(phone)) {
        throw conflict("OFFLINE_LINK_REQUIRED", "Only this phone's active Ombrix can go offline");
      }
      // Placed after the checks, so a refused request leaves the economy and any earlier offer as
      // they were.
      economies.startLease(accountId);
      // The plain secret exists only in this response; the database gets its hash. If the response
      // is lost, the phone has to ask for a new offer.
      const token = randomBytes(32).toString("base64url");
      // This end is provisional. The lock counts the 72 hours anew when the lease begins, so an
      // offer first used an hour later also ends an hour later.
      const lease = { id: randomUUID(), petId, expiresAt: now() + LEASE_MS };
      database.run(
        `REPLACE INTO offline_lease_offers (account_id, id, pet_id, device_id, token_hash, revision)
         VALUES (?, ?, ?, ?, ?, ?)`,
        accountId,
        lease.id,
        petId,
        deviceId,
        hashToken(token),
        pet.revision,
      );
      devices.take(accountId, deviceId);
      return { lease: { ...describe(lease), token }, pet: toPetResponse(pet) };
    },

    /** Also revives an expired lease, as long as nobody else has played the pet. */
    renew(holder: Holder, contract: OfflineContract): object {
      const lease = findLease(holder);
      assertCompatible(contract);
      loadUnchanged(holder, lease);
      const expiresAt = now() + LEASE_MS;
      // Updates the row but not the lease object, so the response below has to add the new end
      // itself.
      expireAt(lease, expiresAt);
      devices.take(holder.accountId, holder.deviceId);
      return { lease: describe({ ...lease, expiresAt }) };
    },

    /** An ordinary save, applied once per batch, and not at all after a newer batch, which includes it. */
    sync(holder: Holder, { batchId, state, ...contract }: Batch): object {
      const { accountId, deviceId, petId } = holder;
      const lease = findLease(holder);
      assertCompatible(contract);
      // At the exact end the lease is already over, which matches the lock's own test. This comes
      // before the lookup of repeated batches, so even a resent batch needs a renewal first.
      if (lease.expiresAt <= now()) throw conflict("OFFLINE_LEASE_EXPIRED", "Offline Play has expired");
      const stored = loadUnchanged(holder, lease);
      // Only the latest batch id is kept. Resent batches from before it are caught by the age
      // check below.
      const repeated = database.get<{ receipts: string }>(
        "SELECT receipts FROM offline_leases WHERE account_id = ? AND batch_id = ?",
        accountId,
        batchId,
      );
      if (repeated) {
        // Returns the first answer's receipts but the pet as it is now, which may have changed
        // since.
        return { lease: describe(lease), pet: toPetResponse(stored), ...JSON.parse(repeated.receipts) };
      }
      const playedAt = toInteger(state.lastPlayed);
      if (isOlder({ basedOn: nonNegative(state._serverStateRevision), playedAt }, lease)) {
        // Sends no receipts, because nothing from this batch was applied.
        return { lease: describe(lease), pet: toPetResponse(stored) };
      }
      if (trimmedKey(trimmedText(state.name)) !== trimmedKey(stored.authority.identity.speciesName)) {
        throw conflict("OFFLINE_IDENTITY_CHANGE", "An Ombrix cannot change its species during Offline Play");
      }

      devices.take(accountId, deviceId);
      // The phone may have missed a response, so the lease vouches for the revision instead.
      const sent = { ...state, _serverStateRevision: lease.revision };
      const saved = save({ accountId, deviceId, petId, state: sent, leased: true });
      // Separates the receipts and drops the economy, so that what remains is the pet alone.
      const { economy: _economy, careReceipt, progressionReceipt, ...pet } = saved;
      const receipts = { careReceipt, progressionReceipt };
      // The server's time would be out of date in a repeated response.
      const timeless = { careReceipt, progressionReceipt: { ...progressionReceipt, serverNow: undefined } };
      // Runs after the save. If the save throws, the batch id is not recorded and the phone can
      // send the batch again.
      database.run(
        "UPDATE offline_leases SET batch_id = ?, receipts = ?, played_at = ? WHERE account_id = ?",
        batchId,
        JSON.stringify(timeless),
        playedAt,
        accountId,
      );
      return { lease: describe(lease), pet, ...receipts };
    },

    /** The lease expires now. A phone that misses this response can still renew it and sync. */
    release(holder: Holder): object {
      const lease = findLease(holder);
      // The minimum keeps a release from extending a lease that ended earlier. The hash stays,
      // which is what makes a later renewal possible.
      expireAt(lease, Math.min(lease.expiresAt, now()));
      return { released: true };
    },
  };
}

/**
 * Builds the public part of a lease from named fields, so the hash cannot slip into a response.
 */
function describe({ id, petId, expiresAt }: Pick<Lease, "id" | "petId" | "expiresAt">) {
  return { id, petId, expiresAt: new Date(expiresAt).toISOString(), ...OFFLINE_CONTRACT };
}

function assertCompatible({ rulesVersion, contentVersion }: OfflineContract): void {
  const message = "Offline Play needs the current version of the game";
  // Checked first, so a phone that is behind on both versions is told about the rules.
  if (rulesVersion !== OFFLINE_CONTRACT.rulesVersion)
    throw conflict("OFFLINE_RULES_VERSION_MISMATCH", message);
  if (contentVersion !== OFFLINE_CONTRACT.contentVersion) {
    throw conflict("OFFLINE_CONTENT_VERSION_MISMATCH", message);
  }
}
