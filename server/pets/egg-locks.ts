import { groupRostersByDevice } from "../../src/core/catalogue/device-groups";
import { rosterCategoryOf } from "../../src/core/catalogue/roster-category";
import { type AlbumUnlocks, type EggOption, eggOptionsForDevice } from "../../src/core/eggs/egg-options";
import { buildEggUnlockProgress } from "../../src/core/eggs/unlock-progress";
import type { QuestAdventure } from "../../src/data/quests";
import type { RosterRecord } from "../../src/data/rosters";
import type { PetSaveRecord } from "../../src/data/save-record";
import type { Albums } from "../accounts/album";
import { conflict } from "../errors";
import type { Pets } from "./pets";

export interface EggLocksDeps {
  rosters: readonly RosterRecord[];
  adventures: readonly QuestAdventure[];
  pets: Pets;
  albums: Albums;
}

export type EggLocks = ReturnType<typeof createEggLocks>;

/** Applies the egg page's unlock rules to the account's stored pets and albums. */
export function createEggLocks({ rosters, adventures, pets, albums }: EggLocksDeps) {
  /** The roster's eggs as a new player sees them. */
  function eggsOf(rosterId: string): EggOption[] {
    return rosters.filter(({ id }) => id === rosterId).flatMap((roster) => eggOptionsForDevice(roster));
  }

  /** Rules that count species look at the albums of the whole device. */
  function deviceOf(roster: RosterRecord): RosterRecord {
    const peers = rosters.filter((other) => rosterCategoryOf(other) === rosterCategoryOf(roster));
    return groupRostersByDevice(peers).find(({ memberRosters }) => memberRosters?.includes(roster)) ?? roster;
  }

  function assertUnlocked(accountId: number, egg: EggOption): void {
    if (egg.unlocked) return;
    const device = deviceOf(egg.roster);
    const storedPets = pets.listWithoutKeepsakes(accountId).map(({ state }) => state);
    const sources = { pet: null, storedPets, rosters, adventures };
    const { winsByDevice } = buildEggUnlockProgress(sources);
    function isUnlocked(unlocks: AlbumUnlocks, pet: PetSaveRecord | null): boolean {
      const progress = { ...buildEggUnlockProgress({ ...sources, pet, storedPets: [] }), winsByDevice };
      return eggOptionsForDevice(device, unlocks, progress).some(
        ({ unlockMarker, unlocked }) => unlocked && unlockMarker === egg.unlockMarker,
      );
    }
    // Any pet's quests count: the page may still show one that has just been stored.
    const isEarned =
      isUnlocked(albums.allEarned(accountId), null) || storedPets.some((pet) => isUnlocked({}, pet));
    if (!isEarned) throw conflict("EGG_LOCKED", "This egg is still locked");
  }

  return {
    /** Returns the egg of this species. Throws if the account may not hatch it under this roster's rules. */
    choose(
      accountId: number,
      { id, eggRosterId = "" }: Partial<RosterRecord>,
      speciesName: string,
    ): EggOption {
      const egg = eggsOf(eggRosterId).find(({ species }) => species === speciesName);
      if (!egg) throw conflict("PET_SPECIES_TRANSITION_CONFLICT", "A new Ombrix starts as an egg");
      const { memberRosters = [egg.roster] } = deviceOf(egg.roster);
      if (!memberRosters.some((member) => member.id === id)) {
        throw conflict("PET_SPECIES_TRANSITION_CONFLICT", "This egg is not offered here");
      }
      assertUnlocked(accountId, egg);
      return egg;
    },

    /** An egg's marker in the album unlocks it for good, so the marker itself has to be earned. */
    checkAlbumEntry(accountId: number, rosterId: string, entry: string): void {
      const egg = eggsOf(rosterId).find(({ unlockMarker }) => unlockMarker === entry);
      if (egg) assertUnlocked(accountId, egg);
    },
  };
}
