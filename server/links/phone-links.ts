import { CodedError } from "../../src/shared/errors";
import type { Database } from "../data/database";
import { conflict } from "../errors";
import type { LeaseLock } from "../leases/lease-lock";
import type { DeviceControl } from "../pets/devices";

const ONLINE_MS = 25_000;
/** How many unlinked phones a pet remembers. An older one could take the pet again without asking. */
const MAX_REVOKED = 10;

export interface Device {
  accountId: number;
  deviceId: string;
}

interface Link {
  petId: number;
  deviceId: string;
  heardAt: number;
}

export interface MobileSession {
  /** The phone is online and has control. */
  live: boolean;
  mobileOnline: boolean;
  ownedByDevice: boolean;
}

export type PhoneLinks = ReturnType<typeof createPhoneLinks>;

function noLinkError(): CodedError {
  return new CodedError("This phone holds no such Ombrix", { status: 404, code: "MOBILE_LINK_NOT_FOUND" });
}

/** Which phone holds which pet: at most one link per phone and one per pet. */
export function createPhoneLinks(
  database: Database,
  devices: DeviceControl,
  now: () => number,
  leaseLock: Pick<LeaseLock, "assertMayChange" | "revoke">,
) {
  const linksOf = (accountId: number) =>
    database.all<Link>(
      `SELECT pet_id AS petId, device_id AS deviceId, heard_at AS heardAt
       FROM phone_links WHERE account_id = ? AND revoked = 0`,
      accountId,
    );
  const linkOfPet = (accountId: number, petId: number) =>
    linksOf(accountId).find((link) => link.petId === petId);

  /** Why the phone needs the player's confirmation to take the pet; null if it may. */
  function claimRefusal({ accountId, deviceId }: Device, petId: number): CodedError | null {
    const holder = linkOfPet(accountId, petId)?.deviceId ?? deviceId;
    if (holder !== deviceId)
      return conflict("DEVICE_CONTROL_CONFLICT", "This Ombrix is linked to another device");
    const revoked = database.get(
      "SELECT 1 FROM phone_links WHERE account_id = ? AND pet_id = ? AND device_id = ? AND revoked = 1",
      accountId,
      petId,
      deviceId,
    );
    return revoked ? conflict("MOBILE_LINK_REVOKED", "This phone has been unlinked from this Ombrix") : null;
  }

  /** Replaces the phone's link and the pet's. */
  function link({ accountId, deviceId }: Device, petId: number): void {
    if (linkOfPet(accountId, petId)?.deviceId !== deviceId) leaseLock.assertMayChange(accountId);
    database.run(
      "DELETE FROM phone_links WHERE account_id = ? AND revoked = 0 AND (device_id = ? OR pet_id = ?)",
      accountId,
      deviceId,
      petId,
    );
    database.run(
      "INSERT OR REPLACE INTO phone_links (pet_id, account_id, device_id, heard_at) VALUES (?, ?, ?, ?)",
      petId,
      accountId,
      deviceId,
      now(),
    );
  }

  /** Throws a 404 if the phone has no link. */
  function linkedPetId({ accountId, deviceId }: Device): number {
    const own = linksOf(accountId).find((held) => held.deviceId === deviceId);
    if (!own) throw noLinkError();
    return own.petId;
  }

  return {
    link,
    linkedPetId,
    claimRefusal,

    /** Records a heartbeat. A linked phone that has followed the account to another pet takes its link along. */
    hear(phone: Device, petId: number, activePetId: number | null): void {
      const mayMove = petId === activePetId && !claimRefusal(phone, petId);
      if (linkedPetId(phone) !== petId && !mayMove) throw noLinkError();
      link(phone, petId);
    },

    unlink(accountId: number, petId: number): void {
      const held = linkOfPet(accountId, petId);
      if (!held) throw noLinkError();
      database.run("UPDATE phone_links SET revoked = 1 WHERE pet_id = ?", petId);
      database.run(
        `DELETE FROM phone_links WHERE pet_id = ? AND device_id IN
         (SELECT device_id FROM phone_links WHERE pet_id = ? ORDER BY heard_at DESC LIMIT -1 OFFSET ?)`,
        petId,
        petId,
        MAX_REVOKED,
      );
      leaseLock.revoke(petId);
      devices.release(accountId, held.deviceId);
    },

    /** The account's links by pet id, as the given device sees them. */
    sessions({ accountId, deviceId }: Device, activePetId: number | null): Map<number, MobileSession> {
      return new Map(
        linksOf(accountId).map(({ petId, deviceId: phoneId, heardAt }) => {
          const mobileOnline = now() - heardAt < ONLINE_MS;
          const live = mobileOnline && petId === activePetId && devices.hasControl(accountId, phoneId);
          return [petId, { live, mobileOnline, ownedByDevice: phoneId === deviceId }];
        }),
      );
    },
  };
}
