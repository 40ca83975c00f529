import type { QuestAdventure, QuestArea, QuestEncounter } from "../../data/quests";
import { adventureArt } from "../../data/roster-runtime-data";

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
