/*
 * Builds what others may see of a player, starting from a username. `read` finds the account by
 * its normalised name and uses the id to gather the frame, backdrop, active pet and avatar from
 * the other modules. The pets come from a query of its own, and each row becomes a partner
 * described by the catalogue.
 */
import { findRosterEntry } from "../../src/core/catalogue/find-species";
import type { RosterRecord } from "../../src/data/rosters";
import type { TamerProfile, TamerProfilePartner } from "../../src/data/tamer-profile";
import { CodedError } from "../../src/shared/errors";
import { trimmedKey } from "../../src/shared/names";
import type { Player } from "../accounts/accounts";
import type { Avatars } from "../accounts/avatars";
import type { Database } from "../data/database";
import type { Frames } from "../frames/frames";
import type { Pets } from "../pets/pets";

export interface ProfilesDeps {
  database: Database;
  avatars: Pick<Avatars, "read">;
  frames: Pick<Frames, "read">;
  pets: Pick<Pets, "selection">;
  rosters: readonly RosterRecord[];
}

/**
 * `name` is the species name from `authority`, not the name in the pet's state. `rosterId` is null
 * when the state has none.
 */
interface PetRow {
  id: number;
  name: string;
  rosterId: string | null;
}

/** Not by loading the pets: anyone can ask for this, and a full storage takes long to parse. */
const PETS = `SELECT id, authority ->> '$.identity.speciesName' AS name, state ->> '$.rosterId' AS rosterId
  FROM pets WHERE account_id = ? ORDER BY id`;

export type Profiles = ReturnType<typeof createProfiles>;

/** What anyone may see of a player, signed in or not. */
export function createProfiles({ database, avatars, frames, pets, rosters }: ProfilesDeps) {
  /** Described from the catalogue, so that no text or URL from a player's save reaches other players. */
  function publicPartner({ name, rosterId }: PetRow, isActive: boolean): TamerProfilePartner {
    const roster = rosters.find(({ id }) => id === rosterId);
    // Searched only in the pet's own roster. With a null or unknown roster id both stay undefined,
    // and the partner gets an empty roster and asset, stage 0 and "Free".
    const species = roster && findRosterEntry(roster, { name });
    return {
      name,
      rosterId: roster?.id ?? "",
      asset: species?.asset ?? "",
      stage: species?.stage ?? 0,
      attribute: species?.attribute || "Free",
      isActive,
    };
  }

  return {
    read(username: string): TamerProfile {
      // The key lets "MIRA" find "Mira"; the reply then uses the stored spelling.
      const account = database.get<Player>(
        "SELECT id, username FROM accounts WHERE username_key = ?",
        trimmedKey(username),
      );
      if (!account) throw new CodedError("Tamer not found", { status: 404, code: "TAMER_NOT_FOUND" });
      const { id } = account;
      const { selectedFrameId, selectedBackdropId } = frames.read(id);
      const { activePetId } = pets.selection(id);
      const avatarAppearance = avatars.read(id).appearance;
      // With pets 1 and 2 and `activePetId` 2, the first partner is inactive and the second
      // active.
      return {
        user: { id, username: account.username, avatarAppearance, selectedFrameId, selectedBackdropId },
        partners: database.all<PetRow>(PETS, id).map((pet) => publicPartner(pet, pet.id === activePetId)),
      };
    },
  };
}
