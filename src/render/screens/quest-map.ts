/*
 * Pages through the maps of the current campaign and marks a locked one. The state that describe
 * builds from the pet holds the labels and the page dots and is handed to drawPage, where a block
 * other than null means locked.
 */
import { questMapLabel } from "../../core/quests/families";
import { isQuestMapLocked } from "../../core/quests/map-locks";
import { currentQuestFamily, currentQuestMap, ensureQuestState } from "../../core/quests/quest-state";
import { drawPannedBackground } from "../images/panned-images";
import { DONE } from "../menu-actions";
import { belowHeader, drawCenterBadge } from "../widgets/image-labels";
import { imageMenu } from "../widgets/image-menus";

/** The maps of a campaign. */
export const questMapMenu = imageMenu({
  back: { hit: "MAP_BACK", label: "BACK" },

  describe(pet) {
    ensureQuestState(pet);
    const maps = currentQuestFamily(pet)?.adventures ?? [];
    const map = currentQuestMap(pet);
    const selected = map ? maps.indexOf(map) : 0;
    // With no current map the page counts as locked, so its action reads LOCKED.
    const isLocked = !map || isQuestMapLocked(pet, map);
    return {
      map,
      title: map ? questMapLabel(map, selected) : "QUEST PATH",
      action: isLocked ? "LOCKED" : "STAGES",
      block: isLocked ? "LOCKED_BATTLE" : null,
      dots: { count: maps.length, selected },
    };
  },

  drawPage(renderer, _pet, { map, block }, preview) {
    // An empty map background also falls through to that of the first area.
    const path = map?.mapBackground || map?.areas[0]?.background;
    const isLocked = block !== null;
    drawPannedBackground(renderer, belowHeader(renderer), { path, seed: map?.id ?? "", isLocked });
    if (isLocked) drawCenterBadge(renderer, preview, "LOCKED");
  },

  act(hit, pet) {
    if (hit !== "MAP_BACK") return null;
    pet.screen = "BATTLE_SELECT";
    return DONE;
  },
});
