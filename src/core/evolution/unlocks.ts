import { deviceOf, isDailyRollEdition, isOfDeviceLine } from "../../data/device-lines";
import type { RequirementState } from "../../data/evolution";
import type { QuestEncounter } from "../../data/quests";
import type { AreaReference, FriendReference, KinvexRequirement, SpeciesEntry } from "../../data/rosters";
import { isFriendType } from "../../events/scenes/encounter-scene";
import { alphanumericKey, trimmedKey } from "../../shared/names";
import { numberOrZero } from "../../shared/numbers";
import { everClearedCounts, questAdventuresOf } from "../quests/adventures";
import { areaEncounters, requiredEncounterCount } from "../quests/encounters";
import { kinvexPartnerName } from "./routes";

interface AreaProgress {
  number: number;
  id?: number | string;
  encounters: QuestEncounter[];
  /** How many encounters are cleared. */
  cleared: number;
  isCleared: boolean;
}

/** Whether the pet has ever cleared the area. */
export function isAreaCleared(state: RequirementState, reference: AreaReference): boolean {
  const { area = "", adventureId } =
    typeof reference === "object"
      ? { area: reference.area ?? reference.id, adventureId: reference.adventureId }
      : { area: reference };
  const index = areaIndex(area);
  if (index <= 0) return false;

  const keys = adventureId ? [`${adventureId}:${area}`, `${adventureId}:${index}`] : [area, index];
  if (keys.some((key) => state.clearedAreas?.includes(key))) return true;
  if (adventuresProgress(state, adventureId).some((areas) => areaAt(areas, index)?.isCleared)) return true;
  return !adventureId && numberOrZero(state.maxPathUnlocked) > index;
}

/** Whether the pet has completed this friend's encounter. */
export function isFriendBefriended(state: RequirementState, friend: string | FriendReference): boolean {
  const { name, adventureId, area, areaId }: FriendReference =
    typeof friend === "string" ? { name: friend } : friend;
  const key = trimmedKey(name);
  const index = areaIndex(area ?? areaId);
  return adventuresProgress(state, adventureId)
    .flatMap((areas) => (index > 0 ? (areaAt(areas, index) ?? []) : areas))
    .some(({ encounters, cleared }) => {
      const position = encounters.findIndex(
        (encounter) => trimmedKey(encounter.name) === key && isFriendType(encounter.type),
      );
      return position >= 0 && cleared > position;
    });
}

export function isWorldCleared(state: RequirementState, world: string): boolean {
  if (!world) return false;
  if (state.wendalClearedWorlds?.some((cleared) => isSameWorld(cleared, world))) return true;
  return adventuresProgress(state).some((areas) =>
    areas.some(({ encounters, cleared }) => {
      const last = encounters.findLastIndex((encounter) => isSameWorld(encounter.world, world));
      return last >= 0 && cleared > last;
    }),
  );
}

/** The area that ends the world; menus show areas, but no worlds. */
export function areaOfWorld(state: RequirementState, world: string): AreaReference | undefined {
  return questAdventuresOf(state)
    .flatMap(({ id: adventureId, areas }) => areas.map((area, index) => ({ adventureId, area, index })))
    .filter(({ area }) => areaEncounters(area).some((encounter) => isSameWorld(encounter.world, world)))
    .map(({ adventureId, index }) => ({ adventureId, area: index + 1 }))
    .at(-1);
}

function isSameWorld(one: number | string | undefined, other: string): boolean {
  return String(one ?? "").toUpperCase() === other.toUpperCase();
}

/** Whether the pet may evolve into this species. */
export function isSpeciesUnlocked(state: RequirementState, species: SpeciesEntry | undefined): boolean {
  if (species?.gilovEventUnlock && isDailyRollEdition(state) && !isUnlockedByRoll(state, species.name)) {
    return false;
  }
  if (!species?.unlockQuestId) return true;
  const index = numberOrZero(species.unlockQuestId);
  if (adventuresProgress(state).some((areas) => areas[index - 1]?.isCleared)) return true;

  const quest = state.questsData?.find(({ id }) => String(id) === String(species.unlockQuestId));
  return !quest || numberOrZero(state.pathsProgress?.[index - 1]) >= areaEncounters(quest).length;
}

/** Daily-roll lines unlock a species by defeating it; the pet's own species is always unlocked. */
function isUnlockedByRoll(state: RequirementState, speciesName: string): boolean {
  return hasName([state.name, ...(state.gilovUnlockedSpecies ?? [])], speciesName);
}

/**
 * The library slots that a Quavel Z pet has earned: area n of its roster's start map unlocks slot n. They are read from
 * the quest progress, which the server owns and later generations inherit.
 */
export function earnedLibrarySlots(state: RequirementState): number[] {
  const map = libraryMapOf(state);
  if (!map) return [];
  return adventuresProgress(state, map)
    .flat()
    .filter(({ isCleared }) => isCleared)
    .map(({ number }) => number);
}

/** The quest map whose areas unlock the pet's library slots. */
export function libraryMapOf(state: RequirementState): string | undefined {
  const isWavePet = isOfDeviceLine(deviceOf(state), "quaz");
  return isWavePet ? state.rosterSettings?.defaultQuestAdventureId : undefined;
}

export function isSlotUnlocked(state: RequirementState, slot: number): boolean {
  const number = numberOrZero(slot);
  if (number === 0) return false;
  if (earnedLibrarySlots(state).includes(number)) return true;
  if (state.unlockedSlots) return state.unlockedSlots.some((unlocked) => numberOrZero(unlocked) === number);
  return numberOrZero(state.maxSlotUnlocked) >= number;
}

/** Whether the current partner meets a pair-fusion requirement. */
export function kinvexPartnerMatches(state: RequirementState, required: KinvexRequirement): boolean {
  const partner = state.kinvexPartner ?? state.backupOmbrix;
  if (!partner) return false;
  if (required.stage !== undefined && numberOrZero(partner.stage) !== required.stage) return false;
  if (required.with) {
    const name = kinvexPartnerName(required);
    return alphanumericKey(partner.name || partner.ombrixName) === alphanumericKey(name);
  }
  return required.attributes?.includes(partner.attribute ?? "") ?? false;
}

/** Whether the pet is this species or has it in its album. */
export function isSpeciesKnown(state: RequirementState, speciesName: string): boolean {
  const { wendalAlbumUnlocks = [], albumUnlocks = [], wendalFriends = [], wendalUsedForms = [] } = state;
  return hasName(
    [state.name, ...wendalAlbumUnlocks, ...albumUnlocks, ...wendalFriends, ...wendalUsedForms],
    speciesName,
  );
}

/** The story records unlocked for the pet's roster. */
export function storyRecordsOf(state: RequirementState): string[] {
  const rosterId = (state.rosterId || state.rosterSettings?.id || "").trim();
  return [...(state.questStoryUnlocks?.[rosterId] ?? []), ...(state.alienStoryUnlocks ?? [])];
}

/** Whether the list contains the name, ignoring case and punctuation. */
export function hasName(names: readonly (string | null | undefined)[] | undefined, name: string): boolean {
  const key = alphanumericKey(name);
  return names?.some((other) => alphanumericKey(other) === key) ?? false;
}

/** The area progress of each adventure, or only of the given one. */
function adventuresProgress(state: RequirementState, adventureId?: string): AreaProgress[][] {
  return questAdventuresOf(state)
    .filter(({ id }) => !adventureId || id === adventureId)
    .map((adventure) => {
      const counts = everClearedCounts(state, adventure);
      return adventure.areas.map((area, position) => {
        const cleared = counts[position] ?? 0;
        const required = requiredEncounterCount(area);
        const isCleared = required > 0 && cleared >= required;
        return { number: position + 1, id: area.id, encounters: areaEncounters(area), cleared, isCleared };
      });
    });
}

function areaAt(areas: AreaProgress[], index: number): AreaProgress | undefined {
  return areas[index - 1] ?? areas.find(({ id }) => numberOrZero(id) === index);
}

/** "C" and 3 are the same area. */
function areaIndex(area: number | string | undefined): number {
  const letter = /^[a-z]$/i.exec(String(area))?.[0];
  return letter ? letter.toLowerCase().charCodeAt(0) - 96 : numberOrZero(area);
}
