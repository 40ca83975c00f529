/*
 * Pages through the areas of the current map, with a picture, a label and the progress through the
 * encounters. The state that describe gathers from the pet feeds the label box and the pips in
 * drawPage. Area numbers on the pet start at 1, so array lookups subtract 1. Where the back button
 * leads depends on how many maps the campaign has.
 */
import { areaBackground } from "../../core/quests/encounter-backgrounds";
import { areaEncounters } from "../../core/quests/encounters";
import {
  adventureProgress,
  currentAdventure,
  currentQuestArea,
  currentQuestFamily,
  ensureQuestState,
  isQuestAreaLocked,
} from "../../core/quests/quest-state";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawPannedBackground } from "../images/panned-images";
import { DONE } from "../menu-actions";
import { questAreaMapPosition } from "../scene/quest-scenes";
import { toPixelFontText } from "../text/text-fitting";
import { THEME } from "../theme";
import { belowHeader, drawLabelBox, drawLabelLine } from "../widgets/image-labels";
import { imageMenu, isBlockShown } from "../widgets/image-menus";

/** The areas of a map. */
export const questStageMenu = imageMenu({
  back: { hit: "STAGE_BACK", label: "BACK" },

  describe(pet) {
    const adventure = ensureQuestState(pet);
    const area = currentQuestArea(pet);
    const number = pet.battleArea;
    const isLocked = isQuestAreaLocked(pet);
    // Without a progress entry for the area, the number of cleared encounters is 0.
    return {
      number,
      area,
      total: areaEncounters(area).length,
      cleared: adventureProgress(pet, adventure.id)[number - 1] ?? 0,
      title: area?.name || `STAGE ${number}`,
      action: isLocked ? "LOCKED" : "ENCOUNTERS",
      block: isLocked ? "LOCKED_BATTLE" : null,
    };
  },

  drawPage(renderer, pet, state, preview) {
    const { number, area, total, cleared, block } = state;
    const adventure = currentAdventure(pet);
    const isLocked = block !== null;
    drawPannedBackground(renderer, belowHeader(renderer), {
      path: area && (area.episodeBanner || areaBackground(adventure, area)),
      focus: questAreaMapPosition(adventure, number - 1),
      seed: `${adventure.id}:${number}`,
      isLocked,
    });
    // The box is 21 high and starts 22 above the bottom of the preview, so one pixel stays free
    // below it.
    const box = { x: preview.x, y: preview.y + preview.h - 22, w: preview.w, h: 21 };
    drawLabelBox(renderer, box, { warns: isBlockShown(renderer, pet, state) });
    const label = area?.episode ? toPixelFontText(`EP ${area.episode}`) : `STAGE ${number}`;
    drawLabelLine(renderer, label, { ...box, y: box.y + 1, h: 11 }, { isLocked });
    drawProgressPips(renderer, box, { total, cleared, isLocked });
  },

  act(hit, pet) {
    if (hit !== "STAGE_BACK") return null;
    const maps = currentQuestFamily(pet)?.adventures ?? [];
    // A campaign with a single map has no use for the map menu, so it is skipped on the way back.
    pet.screen = maps.length > 1 ? "QUEST_MAP_SELECT" : "BATTLE_SELECT";
    return DONE;
  },
});

const PIP = { step: 3, size: 2, inRow: 7, max: 14 };

/** Draws one pip per encounter, coloured as cleared, next or upcoming. */
function drawProgressPips(
  { ctx }: CanvasRenderer,
  box: LayoutRect,
  { total, cleared, isLocked }: { total: number; cleared: number; isLocked: boolean },
): void {
  // An area without encounters still gets one pip, and one with 20 gets 14, in two rows of 7.
  const count = clamp(total, 1, PIP.max);
  // The last pip has no gap after it: seven take 7 * 3 - 1 = 20 pixels.
  const width = Math.min(count, PIP.inRow) * PIP.step - 1;
  const left = box.x + Math.floor((box.w - width) / 2);
  for (let index = 0; index < count; index += 1) {
    // With 2 cleared, pips 0 and 1 are cleared, pip 2 is next and the rest are upcoming. A lock
    // overrides these colours.
    const isCleared = index < cleared;
    ctx.fillStyle = isLocked
      ? THEME.border
      : isCleared
        ? THEME.accent
        : index === cleared
          ? "#7ee7ff"
          : "#80909b";
    const x = left + PIP.step * (index % PIP.inRow);
    const y = box.y + 13 + PIP.step * Math.floor(index / PIP.inRow);
    ctx.fillRect(x, y, PIP.size, PIP.size);
  }
}
