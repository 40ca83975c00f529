import type { PetFields } from "../../data/pet-fields";
import type { QuestAdventure } from "../../data/quests";
import { nonNegative } from "../../shared/stored-values";
import { requiredEncounterCount } from "./encounters";

/** The pet's quest progress fields; a stored record may lack some. */
export type QuestProgressState = Partial<
  Pick<
    PetFields,
    | "questAdventures"
    | "questsData"
    | "rosterId"
    | "rosterSettings"
    | "questAdventureId"
    | "questAdventureProgress"
    | "questAreaUnlocks"
    | "pathsProgress"
  >
>;

export type Adventures = readonly [QuestAdventure, ...QuestAdventure[]];

/** Returns the pet's adventures. If it has none, the roster's quest areas form a single one. */
export function questAdventuresOf(state: QuestProgressState): Adventures {
  const { questAdventures = [], rosterSettings } = state;
  if (isNonEmpty(questAdventures)) return questAdventures;
  const name = rosterSettings?.name || "Quest Path";
  return [
    {
      id: state.rosterId || rosterSettings?.id || "legacy",
      name,
      label: name,
      format: "legacy",
      areas: state.questsData ?? [],
    },
  ];
}

function isNonEmpty(adventures: readonly QuestAdventure[]): adventures is Adventures {
  return adventures.length > 0;
}

/** The number of cleared encounters per area. Older records only have counts for their current adventure. */
export function clearedCounts(state: QuestProgressState, adventure: QuestAdventure): readonly number[] {
  const stored = state.questAdventureProgress?.[adventure.id];
  if (Array.isArray(stored)) return stored;
  const [only, ...others] = questAdventuresOf(state);
  const isOnly = others.length === 0 && only.id === adventure.id;
  const isCurrent = isOnly || adventure.id === state.questAdventureId;
  return (isCurrent && state.pathsProgress) || [];
}

/**
 * Like `clearedCounts`, but in full for every area that was ever cleared. On some lines a loss restarts the area, and
 * what it had unlocked stays unlocked.
 */
export function everClearedCounts(
  state: QuestProgressState,
  adventure: QuestAdventure,
  counts = clearedCounts(state, adventure),
): number[] {
  const openArea = state.questAreaUnlocks?.[adventure.id] ?? 1;
  return adventure.areas.map((area, index) => {
    const required = index + 1 < openArea ? requiredEncounterCount(area) : 0;
    return Math.max(required, nonNegative(counts[index]));
  });
}
