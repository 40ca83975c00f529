import type { PetFields } from "../../data/pet-fields";
import type { QuestAdventure } from "../../data/quests";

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
  const isCurrent = adventure.id === state.questAdventureId || questAdventuresOf(state).length === 1;
  return (isCurrent && state.pathsProgress) || [];
}
