/*
 * Stores one avatar per account and refuses a save that is stale or wears a locked item. A save
 * reads the stored avatar, normalises the wanted appearance, compares revisions, checks the items
 * against the grants and only then writes. The grants are worked out from the album's earned
 * entries at each save, so an entry that a page merely claimed does not unlock a suit.
 */
import {
  appearanceKey,
  heldItems,
  normalizeTamerAppearance,
  tamerUnlockedItems,
} from "../../src/core/avatar/appearance";
import { AVATAR_CATEGORIES, type TamerAppearance, type TamerAvatarCatalog } from "../../src/data/avatar";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import { conflict } from "../errors";
import type { Albums } from "./album";
import { grantedAvatarItems } from "./avatar-unlocks";

export interface Avatar {
  /** Null until the player has made one. */
  appearance: TamerAppearance | null;
  /**
   * Zero until the first save, then one higher with each stored save. `expectedRevision` is
   * compared with it.
   */
  revision: number;
  /** ISO date-time. */
  updatedAt: string | null;
}

type Grants = TamerAvatarCatalog["defaultUnlocked"];

export interface Avatars {
  read(accountId: number): Avatar;
  unlockedItems(accountId: number): Grants;
  /**
   * Stores the normalised appearance, which holds catalogue ids and bounded numbers only. Throws if it has a locked
   * item, or if the stored avatar is a different one and newer than `expectedRevision`.
   */
  change(accountId: number, appearance: unknown, expectedRevision: number | null): Avatar;
}

const NO_AVATAR: Avatar = { appearance: null, revision: 0, updatedAt: null };

function hasLockedItem(
  appearance: TamerAppearance,
  current: TamerAppearance | null,
  grants: Grants,
): boolean {
  const unlocked = tamerUnlockedItems(grants, normalizeTamerAppearance(current));
  // One locked item in one category is enough to refuse the whole appearance. A category that is
  // missing from the map counts as having nothing unlocked.
  return AVATAR_CATEGORIES.some((category) =>
    heldItems(appearance, category).some((id) => !unlocked.get(category)?.has(id)),
  );
}

export function createAvatars(
  database: Database,
  albums: Pick<Albums, "allEarned">,
  now: () => number,
): Avatars {
  const records = accountRecords<Avatar>(database, "avatar");
  const read = (accountId: number) => records.read(accountId) ?? NO_AVATAR;
  const unlockedItems = (accountId: number) => grantedAvatarItems(albums.allEarned(accountId));
  return {
    read,
    unlockedItems,
    change(accountId, wanted, expectedRevision) {
      const { appearance: currentAppearance, revision: currentRevision } = read(accountId);
      const appearance = normalizeTamerAppearance(wanted);
      // Null skips this check. With revision 3 stored, an expected 2 is stale, while 3 or more
      // goes on to the item check.
      if (expectedRevision !== null && expectedRevision < currentRevision) {
        // A save that is repeated because its response was lost conflicts with nothing.
        if (appearanceKey(appearance) === appearanceKey(currentAppearance)) return read(accountId);
        const details = { currentAppearance, currentRevision };
        throw conflict(
          "STALE_TAMER_AVATAR",
          "Your avatar was changed in another tab or on another device",
          details,
        );
      }
      // Comes after the revision check, so a stale save with a locked item is reported as stale,
      // and a repeated save returns without its items being checked again.
      if (hasLockedItem(appearance, currentAppearance, unlockedItems(accountId))) {
        throw conflict("TAMER_ITEM_LOCKED", "You have not unlocked one of these items");
      }
      const updatedAt = new Date(now()).toISOString();
      const avatar = { appearance, revision: currentRevision + 1, updatedAt };
      records.write(accountId, avatar);
      return avatar;
    },
  };
}
