import type { PetFields } from "../../data/pet-fields";
import type { QuestAdventure } from "../../data/quests";

/** The fields that tell how far a creature has come; a stored record may lack some. */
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

/** The creature's adventures; without any, the quest areas of its roster are one. */
export function questAdventuresOf(state: QuestProgressState): Adventures {
  const { questAdventures = [], rosterSettings } = state;
  if (isFilled(questAdventures)) return questAdventures;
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

function isFilled(adventures: readonly QuestAdventure[]): adventures is Adventures {
  return adventures.length > 0;
}

/** How many encounters of each area are cleared. A record without the adventure's own list only knows its current one. */
export function clearedCounts(state: QuestProgressState, adventure: QuestAdventure): readonly number[] {
  const stored = state.questAdventureProgress?.[adventure.id];
  if (Array.isArray(stored)) return stored;
  const isCurrent = adventure.id === state.questAdventureId || questAdventuresOf(state).length === 1;
  return (isCurrent && state.pathsProgress) || [];
}
