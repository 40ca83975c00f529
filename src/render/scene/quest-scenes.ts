import { adventureArt } from "../../data/built-in/roster-tables";
import type { QuestAdventure, QuestArea, QuestEncounter } from "../../data/quests";

const GOLDEN_RATIO = 0.61803398875;

/** Where the areas of a drawn map lie on it. */
const AREA_PLACES: Readonly<Record<string, readonly { x: number; y: number }[]>> = {
  "gruvo-zabro-island": [
    { x: 0.17, y: 0.8 },
    { x: 0.31, y: 0.61 },
    { x: 0.78, y: 0.79 },
    { x: 0.85, y: 0.46 },
    { x: 0.63, y: 0.25 },
    { x: 0.5, y: 0.08 },
  ],
};

/** The scene of an area; one without a picture looks like the last area before it that has one. */
export function areaBackground(adventure: QuestAdventure, area: QuestArea): string | null {
  const pictures = adventureArt.stageBackgrounds[adventure.id];
  const pictureOf = ({ sceneBackground, name = "" }: QuestArea) => sceneBackground || pictures?.[name];
  for (let place = adventure.areas.indexOf(area); place >= 0; place -= 1) {
    const earlier = adventure.areas[place];
    const picture = earlier && pictureOf(earlier);
    if (picture) return picture;
  }
  return pictureOf(area) || area.background || adventure.mapBackground || null;
}

/** The scene in which an encounter takes place. */
export function encounterSceneBackground(
  adventure: QuestAdventure,
  area: QuestArea,
  encounter: QuestEncounter | null,
): string | null {
  return encounter?.sceneBackground || encounter?.background || areaBackground(adventure, area);
}

/** Where an area lies on its picture, as parts of its size: areas climb evenly and spread sideways. */
export function areaFocus({ id, areas }: QuestAdventure, place: number): { x: number; y: number } {
  const known = AREA_PLACES[id]?.[place];
  if (known) return known;
  if (areas.length <= 1) return { x: 0.5, y: 0.5 };
  return { x: 0.2 + 0.6 * ((place * GOLDEN_RATIO) % 1), y: 0.2 + (0.6 * place) / (areas.length - 1) };
}
