/*
 * Creates the first save record of a pet, starting from an egg. The pet's roster and the egg's
 * roster are resolved separately, because an egg may come from another roster; eggRouteRoster then
 * combines the two into the species list from which the egg is picked. Pets on the fusion device
 * get additional progress fields on top of the common record.
 */
import { isOfDeviceLine } from "../../data/device-lines";
import type { RosterRecord } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import { resolveRosterId } from "../catalogue/roster-ids";
import { DEFAULT_MAX_ENERGY } from "../economy/economy";
import { eggRouteRoster } from "../eggs/egg-route";
import { FIRST_FUSION_EGG, SECOND_FUSION_EGG } from "../eggs/fusion-eggs";
import { evolutionSecondsOf } from "../evolution/timing";

/** The id of a guest's single local save. */
export const LOCAL_PET_ID = "single_save";

const DEFAULT_EGG_IMAGE = "bovella pebbrin.gif";

export interface EggChoice {
  /** The roster that the egg comes from, if different. */
  eggRosterId?: string | null;
  /**
   * Stored as given, or as the egg roster's id if empty. On the fusion device it also decides
   * which eggs start unlocked.
   */
  eggRouteId?: string | null;
  /** The egg's species name; defaults to the egg roster's starting species. */
  eggSpecies?: string | null;
}

/** Builds the save record of a new egg. An unknown roster id falls back to the first roster. */
export function buildInitialSave(
  rosters: readonly RosterRecord[],
  rosterId: string,
  { eggRosterId, eggRouteId, eggSpecies }: EggChoice,
  now: number,
): PetSaveRecord {
  // Old roster ids are resolved first, so they still find their current roster.
  const findRoster = (id: string) => rosters.find((roster) => roster.id === resolveRosterId(id));
  const roster = findRoster(rosterId) ?? rosters[0];
  if (!roster) throw new Error("There is no roster to hatch from.");
  // An unknown egg roster falls back to the pet's own roster instead of failing.
  const eggRoster = (eggRosterId && findRoster(eggRosterId)) || roster;
  const { ombrixData, startOmbrix } = eggRouteRoster(roster, eggRoster);
  const named = (name: string | null | undefined) => ombrixData.find((species) => species.name === name);
  // A requested species that is not in the list is ignored in favour of the starting species, then
  // of the first one.
  const egg = named(eggSpecies) ?? named(startOmbrix) ?? ombrixData[0];
  if (!egg) throw new Error(`Roster "${eggRoster.id}" has no species to hatch.`);
  // The stage is 0 even if the chosen species has another one, so the evolution time is computed
  // for stage 0 too.
  const save: PetSaveRecord = {
    id: LOCAL_PET_ID,
    rosterId: roster.id,
    canonicalRosterId: roster.canonicalRosterId || roster.id,
    eggRosterId: eggRoster.id,
    eggRouteId: eggRouteId || eggRoster.id,
    name: egg.name,
    ombrixName: egg.name,
    entryId: egg.entryId || egg.speciesId || null,
    speciesId: egg.speciesId || egg.entryId || null,
    stage: 0,
    asset: egg.asset || DEFAULT_EGG_IMAGE,
    spriteVariantId: egg.spriteVariantId || null,
    hunger: 2,
    strength: 2,
    weight: 5,
    trainingMastery: 0,
    energy: DEFAULT_MAX_ENERGY,
    maxEnergy: DEFAULT_MAX_ENERGY,
    age: 0,
    evolvedTime: 0,
    timeToEvolve: evolutionSecondsOf({ ...egg, stage: 0 }),
    _hatchingTriggered: false,
    _tutorialEligible: true,
    isDead: false,
    maxSlotUnlocked: 0,
    unlockedSlots: [],
    lastPlayed: now,
  };
  // The pet's roster decides this, not the egg's: a "wendal" egg on another device gets none of
  // these fields.
  if (!isOfDeviceLine(roster.deviceType, "wendal")) return save;
  return {
    ...save,
    wendalEggRoute: eggRouteId || egg.wendalEggRoute || FIRST_FUSION_EGG,
    wendalUnlockedEggs:
      eggRouteId === SECOND_FUSION_EGG ? [FIRST_FUSION_EGG, SECOND_FUSION_EGG] : [FIRST_FUSION_EGG],
    wendalFriends: [],
    wendalAlbumUnlocks: [],
    wendalUsedForms: [],
    wendalCompletedEvents: [],
    wendalEventEvolutionWins: [],
    wendalClearedWorlds: [],
  };
}
