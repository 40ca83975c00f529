import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import { conflict } from "../errors";

export interface Avatar {
  /** Opaque to the server. */
  appearance: Record<string, unknown>;
  revision: number;
  /** ISO date-time. */
  updatedAt: string | null;
}

export interface Avatars {
  read(accountId: number): Avatar;
  /** Throws if the stored avatar is newer than `expectedRevision`. */
  change(accountId: number, appearance: Avatar["appearance"], expectedRevision: number | null): Avatar;
}

const DEFAULT_AVATAR: Avatar = { appearance: { v: 1 }, revision: 0, updatedAt: null };

export function createAvatars(database: Database, now: () => number): Avatars {
  const records = accountRecords<Avatar>(database, "avatar");
  const read = (accountId: number) => records.read(accountId) ?? DEFAULT_AVATAR;
  return {
    read,
    change(accountId, appearance, expectedRevision) {
      const { appearance: currentAppearance, revision: currentRevision } = read(accountId);
      if (expectedRevision !== null && expectedRevision < currentRevision) {
        const details = { currentAppearance, currentRevision };
        throw conflict(
          "STALE_TAMER_AVATAR",
          "Your avatar was changed in another tab or on another device",
          details,
        );
      }
      const updatedAt = new Date(now()).toISOString();
      const avatar = { appearance, revision: currentRevision + 1, updatedAt };
      records.write(accountId, avatar);
      return avatar;
    },
  };
}
