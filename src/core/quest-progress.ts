import type { PetFields } from "../data/pet-fields";
import type { QuestAdventure, QuestArea, QuestEncounter } from "../data/quests";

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

/** The creature's adventures; without any, the quest areas of its roster are one. */
export function questAdventuresOf(state: QuestProgressState): QuestAdventure[] {
  if (state.questAdventures?.length) return state.questAdventures;
  const name = state.rosterSettings?.name || "Quest Path";
  return [
    {
      id: state.rosterId || state.rosterSettings?.id || "legacy",
      name,
      label: name,
      format: "legacy",
      areas: state.questsData ?? [],
    },
  ];
}

/** The area's encounters in order; older data keeps them under `enemies` and may only name them. */
export function areaEncounters(area: QuestArea | undefined): QuestEncounter[] {
  const encounters = area?.encounters ?? area?.enemies ?? [];
  return encounters
    .map((encounter) => (typeof encounter === "string" ? { name: encounter } : encounter))
    .filter(({ name }) => name);
}

/** How many encounters of each area are cleared. A record without the adventure's own list only knows its current one. */
export function clearedCounts(state: QuestProgressState, adventure: QuestAdventure): readonly number[] {
  const stored = state.questAdventureProgress?.[adventure.id];
  if (Array.isArray(stored)) return stored;
  const isCurrent = adventure.id === state.questAdventureId || questAdventuresOf(state).length === 1;
  return (isCurrent && state.pathsProgress) || [];
}
