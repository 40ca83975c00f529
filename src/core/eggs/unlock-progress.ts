/*
 * Gathers from the player's pets the facts that egg rules are tested against. Wins come from the
 * active pet and the stored pets alike, while quest victories and story unlocks come from the
 * active pet alone. Keepsakes are removed before anything is counted. The results are maps and
 * sets keyed by device, roster or adventure, and enemy keys have to be made with `questDefeatKey`
 * on both the writing and the reading side, or a lookup misses.
 */
import type { QuestAdventure } from "../../data/quests";
import type { RosterRecord } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import { alphanumericKey } from "../../shared/names";
import { numberOrZero } from "../../shared/numbers";
import { findDeviceGroup } from "../catalogue/device-groups";
import { everClearedCounts } from "../quests/adventures";
import { areaEncounters, isNonBattleEncounter } from "../quests/encounters";
import { isKeepsake } from "../saving/keepsakes";

/** The player's progress that egg unlock rules depend on. */
export interface EggUnlockProgress {
  /** By device group: the most wins of any pet that hatched from it. */
  winsByDevice: ReadonlyMap<string, number>;
  /** Keys made by `questDefeatKey`. */
  defeatedQuestEnemies: ReadonlySet<string>;
  completedQuestAdventures: ReadonlySet<string>;
  storyUnlocksByRoster: ReadonlyMap<string, readonly string[]>;
}

export const NO_EGG_PROGRESS: EggUnlockProgress = {
  winsByDevice: new Map(),
  defeatedQuestEnemies: new Set(),
  completedQuestAdventures: new Set(),
  storyUnlocksByRoster: new Map(),
};

interface Origin {
  rosterId?: string | null;
  eggRosterId?: string | null;
  wins?: number;
}

/** An entry of the account's pet list; the fields of its summary take precedence. */
export interface ListedOrigin extends Origin {
  summary?: Origin;
  state?: PetSaveRecord;
}

export interface EggProgressSources {
  /** The active pet. */
  pet: PetSaveRecord | null;
  storedPets: readonly ListedOrigin[];
  rosters: readonly RosterRecord[];
  adventures: readonly QuestAdventure[];
}

/** Identifies an enemy of a quest adventure, ignoring case and punctuation in its name. */
export function questDefeatKey(adventureId: string, enemy: string): string {
  return `${adventureId}:${alphanumericKey(enemy)}`;
}

export function buildEggUnlockProgress({ adventures, ...sources }: EggProgressSources): EggUnlockProgress {
  // An active keepsake is treated like no pet at all, so it adds no wins, no quest victories and
  // no story unlocks.
  const pet = sources.pet && isKeepsake(sources.pet) ? null : sources.pet;
  // An entry without a saved state can't be checked and stays in the list.
  const storedPets = sources.storedPets.filter(({ state }) => !state || !isKeepsake(state));
  const storyUnlocks = Object.entries(pet?.questStoryUnlocks ?? {});
  return {
    winsByDevice: winsByDevice({ ...sources, pet, storedPets }),
    ...questVictories(pet, adventures),
    storyUnlocksByRoster: new Map(storyUnlocks.map(([id, unlocks]) => [id, [...new Set(unlocks)]])),
  };
}

function winsByDevice({
  pet,
  storedPets,
  rosters,
}: Omit<EggProgressSources, "adventures">): Map<string, number> {
  const wins = new Map<string, number>();
  const origins: ListedOrigin[] = [...storedPets, ...(pet ? [originOf(pet)] : [])];
  for (const origin of origins) {
    const best = origin.summary ?? origin;
    const rosterId = best.rosterId || origin.rosterId || "";
    const eggRosterId = best.eggRosterId || origin.eggRosterId || rosterId;
    // The egg's roster goes first, since wins belong to the device that the pet hatched from; its
    // current roster is used only if the egg's is unknown. With neither known, the device is
    // looked up by the bare id.
    const roster = [eggRosterId, rosterId]
      .map((id) => rosters.find((known) => known.id === id))
      .find((known) => known !== undefined);
    const device = findDeviceGroup(roster ?? { id: eggRosterId })?.id;
    // Keeps the best single pet, not a sum: 9 and 4 wins on one device give 9.
    if (device) wins.set(device, Math.max(wins.get(device) ?? 0, numberOrZero(best.wins ?? origin.wins)));
  }
  return wins;
}

function originOf({ rosterId, eggRosterId, rosterSettings, wins = 0 }: PetSaveRecord): Origin {
  return {
    rosterId: rosterId || rosterSettings?.id,
    eggRosterId: eggRosterId || rosterSettings?.eggRosterId,
    wins,
  };
}

function questVictories(
  pet: PetSaveRecord | null,
  adventures: readonly QuestAdventure[],
): Pick<EggUnlockProgress, "defeatedQuestEnemies" | "completedQuestAdventures"> {
  const defeatedQuestEnemies = new Set<string>();
  const completedQuestAdventures = new Set<string>();
  if (!pet) return { defeatedQuestEnemies, completedQuestAdventures };
  for (const adventure of adventures) {
    // For the current adventure, `pathsProgress` is more recent than the stored counts.
    const isCurrent = adventure.id === pet.questAdventureId;
    const counts = everClearedCounts(pet, adventure, isCurrent ? pet.pathsProgress : undefined);
    // This has to visit every area, because the callback also collects the defeated enemies;
    // `every` would stop at the first unfinished area and miss those after it.
    const isComplete = adventure.areas.map((area, index) => {
      const encounters = areaEncounters(area);
      const cleared = counts[index] ?? 0;
      // Encounters are cleared in order, so a count of 2 stands for the first two of the list.
      for (const encounter of encounters.slice(0, cleared)) {
        if (isNonBattleEncounter(encounter)) continue;
        defeatedQuestEnemies.add(questDefeatKey(adventure.id, encounter.name));
      }
      return cleared >= encounters.length;
    });
    // An adventure without areas gives an empty list, which holds no false either; the length
    // check keeps it from counting as complete.
    if (isComplete.length > 0 && !isComplete.includes(false)) completedQuestAdventures.add(adventure.id);
  }
  return { defeatedQuestEnemies, completedQuestAdventures };
}
