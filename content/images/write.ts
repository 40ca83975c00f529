/*
 * Collects the image tables of the build and adds their images to one shared set of files. Tables
 * hold functions rather than finished images, which is why `drawBalloons` is listed without being
 * called. An image table takes part only when it stands in `TABLES`, because `writeImages` goes by
 * that list alone.
 */
import type { ContentFiles } from "../files";
import { ACTOR_IMAGES } from "./actors";
import { ARENA_IMAGES } from "./arena";
import { drawBalloons } from "./balloons";
import { BATTLE_IMAGES } from "./battle";
import { BATTLE_EFFECTS } from "./battle-effects";
import { CARE_IMAGES } from "./care";
import { CARE_ICONS } from "./care-icons";
import { DEVICE_IMAGES } from "./device";
import { EMBLEMS } from "./emblems";
import { EVOLUTION_IMAGES } from "./evolution";
import { writeFrames } from "./frames/write";
import { ICON_IMAGES } from "./icons";
import { ITEM_IMAGES } from "./items";
import { KEEPER_IMAGES } from "./keeper";
import { QUEST_IMAGES } from "./quest-maps";
import { RANKED_IMAGES } from "./ranked";
import { ROOM_IMAGES } from "./rooms";
import { KELSITE_IMAGES } from "./scenes/kelsites";
import { SHIP_ROOMS } from "./scenes/ship";
import { SKILL_IMAGES } from "./skills";
import { addImages, type ImageTable } from "./table";
import { TAMER_IMAGES } from "./tamer/sheets";

/** All images except the device frames and backdrops, which `writeFrames` adds. */
export const TABLES: readonly ImageTable[] = [
  { "common/16/Balloon.png": drawBalloons },
  CARE_IMAGES,
  CARE_ICONS,
  ICON_IMAGES,
  BATTLE_IMAGES,
  EVOLUTION_IMAGES,
  RANKED_IMAGES,
  ARENA_IMAGES,
  DEVICE_IMAGES,
  SKILL_IMAGES,
  TAMER_IMAGES,
  ITEM_IMAGES,
  ROOM_IMAGES,
  BATTLE_EFFECTS,
  EMBLEMS,
  QUEST_IMAGES,
  KEEPER_IMAGES,
  SHIP_ROOMS,
  KELSITE_IMAGES,
  ACTOR_IMAGES,
];

/**
 * Works by changing the `files` it is given and returns nothing, so the caller must keep that same
 * object. The frames are added after all the tables.
 */
export function writeImages(files: ContentFiles): void {
  for (const table of TABLES) addImages(files, table);
  writeFrames(files);
}
