/*
 * Collects the tables of pictures and writes them all into one set of build files. `writePictures`
 * passes the tables on in the order of `TABLES`, and `addPictures` draws each entry, encodes it as
 * PNG and adds it under `public/assets/`. The frames follow by way of `writeFrames`.
 */
import type { ContentFiles } from "../files";
import { ACTOR_PICTURES } from "./actors";
import { ARENA_PICTURES } from "./arena";
import { drawBalloons } from "./balloons";
import { BATTLE_PICTURES } from "./battle";
import { BATTLE_EFFECTS } from "./battle-effects";
import { CARE_PICTURES } from "./care";
import { CARE_ICONS } from "./care-icons";
import { DEVICE_PICTURES } from "./device";
import { EMBLEMS } from "./emblems";
import { EVOLUTION_PICTURES } from "./evolution";
import { writeFrames } from "./frames";
import { ICON_PICTURES } from "./icons";
import { ITEM_PICTURES } from "./items";
import { KEEPER_PICTURES } from "./keeper";
import { QUEST_PICTURES } from "./quest-maps";
import { RANKED_PICTURES } from "./ranked";
import { ROOM_PICTURES } from "./rooms";
import { SHIP_ROOMS } from "./scenes/ship";
import { SKILL_PICTURES } from "./skills";
import { addPictures, type PictureTable } from "./table";
import { TAMER_PICTURES } from "./tamer/sheets";

/** Every picture that is drawn alone, by its served path. */
export const TABLES: readonly PictureTable[] = [
  { "common/16/Balloon.png": drawBalloons },
  CARE_PICTURES,
  CARE_ICONS,
  ICON_PICTURES,
  BATTLE_PICTURES,
  EVOLUTION_PICTURES,
  RANKED_PICTURES,
  ARENA_PICTURES,
  DEVICE_PICTURES,
  SKILL_PICTURES,
  TAMER_PICTURES,
  ITEM_PICTURES,
  ROOM_PICTURES,
  BATTLE_EFFECTS,
  EMBLEMS,
  QUEST_PICTURES,
  KEEPER_PICTURES,
  SHIP_ROOMS,
  ACTOR_PICTURES,
];

/**
 * Fills the `files` of the caller in place. Drawing happens during this call, so an error thrown
 * by one drawing function ends the whole run, and neither the later tables nor the frames are
 * added.
 */
export function writePictures(files: ContentFiles): void {
  for (const table of TABLES) addPictures(files, table);
  writeFrames(files);
}
