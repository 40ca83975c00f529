import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import { refusal } from "../refusals";

export interface Avatar {
  /** As the page describes it; the server only keeps it. */
  appearance: Record<string, unknown>;
  revision: number;
  /** ISO date-time. */
  updatedAt: string | null;
}

export interface Avatars {
  read(accountId: number): Avatar;
  /** Throws when the avatar is newer than the one that the page knew. */
  change(accountId: number, appearance: Avatar["appearance"], expectedRevision: number | null): Avatar;
}

/** Every player has a look from the start. */
const FIRST_AVATAR: Avatar = { appearance: { v: 1 }, revision: 0, updatedAt: null };

export function createAvatars(database: Database, now: () => number): Avatars {
  const records = accountRecords<Avatar>(database, "avatar");
  const read = (accountId: number) => records.read(accountId) ?? FIRST_AVATAR;
  return {
    read,
    change(accountId, appearance, expectedRevision) {
      const { appearance: currentAppearance, revision: currentRevision } = read(accountId);
      if (expectedRevision !== null && expectedRevision < currentRevision) {
        const details = { currentAppearance, currentRevision };
        throw refusal("STALE_TAMER_AVATAR", "Your look was changed on another page", details);
      }
      const updatedAt = new Date(now()).toISOString();
      const avatar = { appearance, revision: currentRevision + 1, updatedAt };
      records.write(accountId, avatar);
      return avatar;
    },
  };
}
