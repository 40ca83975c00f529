/*
 * Picks the image behind an encounter by falling back from the encounter to its area, then to
 * earlier areas and last to the whole map.
 */
import { adventureArt } from "../../data/built-in/roster-tables";
import type { PetFields } from "../../data/pet-fields";
import type { QuestAdventure, QuestArea, QuestEncounter } from "../../data/quests";
import { currentAdventure, currentEncounter, currentQuestArea } from "./quest-state";

/** An area without a background uses that of the nearest earlier area. */
export function areaBackground(adventure: QuestAdventure, area: QuestArea): string | null {
  const images = adventureArt.stageBackgrounds[adventure.id];
  // The built-in art is looked up by area name and only fills in for a missing `sceneBackground`.
  const backgroundOf = ({ sceneBackground, name = "" }: QuestArea) => sceneBackground || images?.[name];
  // The search goes by object identity, so a copy of an area has index -1 and skips the loop.
  for (let place = adventure.areas.indexOf(area); place >= 0; place -= 1) {
    const earlier = adventure.areas[place];
    const image = earlier && backgroundOf(earlier);
    if (image) return image;
  }
  return backgroundOf(area) || area.background || adventure.mapBackground || null;
}

export function encounterSceneBackground(
  adventure: QuestAdventure,
  area: QuestArea,
  encounter: QuestEncounter | null,
): string | null {
  return encounter?.sceneBackground || encounter?.background || areaBackground(adventure, area);
}

/**
 * Gives null when the pet has no current area or encounter.
 */
export function currentEncounterBackground(pet: PetFields): string | null {
  const area = currentQuestArea(pet);
  const encounter = currentEncounter(pet);
  return area && encounter && encounterSceneBackground(currentAdventure(pet), area, encounter);
}
