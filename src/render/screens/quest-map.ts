import { questMapLabel } from "../../core/quests/families";
import { isQuestMapLocked } from "../../core/quests/map-locks";
import { currentQuestFamily, currentQuestMap, ensureQuestState } from "../../core/quests/quest-state";
import { DONE } from "../menu-actions";
import { drawPannedPicture } from "../pictures/panned-pictures";
import { belowHeader, drawBadge } from "../widgets/picture-labels";
import { pictureMenu } from "../widgets/picture-menus";

/** The maps of a campaign. */
export const questMapMenu = pictureMenu({
  back: { hit: "MAP_BACK", label: "BACK" },

  describe(pet) {
    ensureQuestState(pet);
    const maps = currentQuestFamily(pet)?.adventures ?? [];
    const map = currentQuestMap(pet);
    const selected = map ? maps.indexOf(map) : 0;
    const isLocked = !map || isQuestMapLocked(pet, map);
    return {
      map,
      title: map ? questMapLabel(map, selected) : "QUEST PATH",
      action: isLocked ? "LOCKED" : "STAGES",
      block: isLocked ? "LOCKED_BATTLE" : null,
      dots: { count: maps.length, selected },
    };
  },

  drawPicture(renderer, _pet, { map, block }, preview) {
    const path = map?.mapBackground || map?.areas[0]?.background;
    const isLocked = block !== null;
    drawPannedPicture(renderer, belowHeader(renderer), { path, seed: map?.id ?? "", isLocked });
    if (isLocked) drawBadge(renderer, preview, "LOCKED");
  },

  act(hit, pet) {
    if (hit !== "MAP_BACK") return null;
    pet.screen = "BATTLE_SELECT";
    return DONE;
  },
});
