import type { QuestAdventure } from "../../data/quests";
import type { RosterRecord } from "../../data/rosters";
import type { PetSaveRecord } from "../../data/save-record";
import { alphanumericKey } from "../../shared/names";
import { numberOrZero } from "../../shared/numbers";
import { nonNegative } from "../../shared/stored-values";
import { findDeviceGroup } from "../catalogue/device-groups";
import { clearedCounts } from "../quests/adventures";
import { areaEncounters, isNonBattleEncounter } from "../quests/encounters";

/** What the player has done so far, as far as eggs ask for it. */
export interface EggUnlockProgress {
  /** By device group: the most wins of any creature that hatched from it. */
  winsByDevice: ReadonlyMap<string, number>;
  /** Keys of `questDefeatKey`. */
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

/** A creature as the account's list has it; what its summary says counts first. */
export interface ListedOrigin extends Origin {
  summary?: Origin;
}

export interface EggProgressSources {
  /** The creature on the page. */
  pet: PetSaveRecord | null;
  storedPets: readonly ListedOrigin[];
  rosters: readonly RosterRecord[];
  adventures: readonly QuestAdventure[];
}

/** Names an enemy of a quest adventure, however its name is written. */
export function questDefeatKey(adventureId: string, enemy: string): string {
  return `${adventureId}:${alphanumericKey(enemy)}`;
}

export function buildEggUnlockProgress(sources: EggProgressSources): EggUnlockProgress {
  const { pet, adventures } = sources;
  const storyUnlocks = Object.entries(pet?.questStoryUnlocks ?? {});
  return {
    winsByDevice: winsByDevice(sources),
    ...questVictories(pet, adventures),
    storyUnlocksByRoster: new Map(storyUnlocks.map(([id, unlocks]) => [id, [...new Set(unlocks)]])),
  };
}

function winsByDevice({ pet, storedPets, rosters }: EggProgressSources): Map<string, number> {
  const wins = new Map<string, number>();
  const origins: ListedOrigin[] = [...storedPets, ...(pet ? [originOf(pet)] : [])];
  for (const origin of origins) {
    const best = origin.summary ?? origin;
    const rosterId = best.rosterId || origin.rosterId || "";
    const eggRosterId = best.eggRosterId || origin.eggRosterId || rosterId;
    const roster = [eggRosterId, rosterId]
      .map((id) => rosters.find((known) => known.id === id))
      .find((known) => known !== undefined);
    const device = findDeviceGroup(roster ?? { id: eggRosterId })?.id;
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
    // What the creature has just won stands in its current progress first.
    const isCurrent = adventure.id === pet.questAdventureId;
    const counts = (isCurrent && pet.pathsProgress) || clearedCounts(pet, adventure);
    const isComplete = adventure.areas.map((area, index) => {
      const encounters = areaEncounters(area);
      const cleared = nonNegative(counts[index]);
      for (const encounter of encounters.slice(0, cleared)) {
        if (isNonBattleEncounter(encounter)) continue;
        defeatedQuestEnemies.add(questDefeatKey(adventure.id, encounter.name));
      }
      return cleared >= encounters.length;
    });
    if (isComplete.length > 0 && !isComplete.includes(false)) completedQuestAdventures.add(adventure.id);
  }
  return { defeatedQuestEnemies, completedQuestAdventures };
}
