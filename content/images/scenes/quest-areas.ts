import { mapQuestBackgroundPath } from "../../../src/core/quests/quest-backgrounds";
import type { QuestAdventureData } from "../../../src/data/quests";
import { encodePng } from "../../drawing/image";
import { addFile, type ContentFiles, type ContentPath } from "../../files";
import type { Period } from "./light";
import { drawScene, SCENE_NAMES } from "./scene";

const SCENE_FILE = /\/(\w+)(Day|Dusk|Night)\.png$/;

/**
 * Draws the scene of every quest area that has no image yet, from its file name: "VolcanoDusk.png" is the scenery
 * `volcano` at dusk. Throws if the name is not a scenery.
 */
export function addQuestAreas(files: ContentFiles, adventures: readonly QuestAdventureData[]): void {
  for (const { sceneBackground } of adventures.flatMap(({ areas }) => areas)) {
    if (!sceneBackground) continue;
    const path: ContentPath = `public/assets/${mapQuestBackgroundPath(sceneBackground)}`;
    if (files.has(path)) continue;
    const [, name = "", period = ""] = SCENE_FILE.exec(path) ?? [];
    const scene = SCENE_NAMES.find((known) => known.toLowerCase() === name.toLowerCase());
    if (!scene) throw new Error(`No image or scenery for ${sceneBackground}`);
    const seed = sceneBackground.replace(SCENE_FILE, "");
    addFile(files, path, encodePng(drawScene(scene, period.toLowerCase() as Period, seed)));
  }
}
