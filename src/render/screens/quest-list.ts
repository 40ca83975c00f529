/*
 * Shows the quest campaigns as a vertical list and opens the one that is tapped. Drawing, hit
 * testing and scrolling go through the same helper, which reads the campaigns and the scroll
 * offset from the pet and computes the row boxes, so taps land on what is drawn. While no offset
 * is stored on the pet, the list centres on the current campaign. A tap selects the campaign
 * before it passes on button B, because the screen that follows depends on the selection.
 */
import { questFamilies } from "../../core/quests/families";
import { selectQuestFamily } from "../../core/quests/navigation";
import { currentQuestFamily, ensureQuestState } from "../../core/quests/quest-state";
import type { VPet } from "../../core/vpet";
import type { QuestFamily } from "../../data/quests";
import { clamp } from "../../shared/numbers";
import { insideRect, type LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { DeviceScreen } from "../device-screen";
import { drawBanner } from "../images/banners";
import { DONE, hitIndex } from "../menu-actions";
import { strokePixelRoundedRect } from "../pixel-shapes";
import { clipped, drawFittedText } from "../text/text-fitting";
import { THEME } from "../theme";
import { type CanvasSize, screenSize } from "../view-modes";
import { headerCloseBox, hitsCloseBox } from "../widgets/close-button";
import { drawHeaderBar } from "../widgets/menu-controls";
import { HEADER_HEIGHT, wholeScreen } from "../widgets/menu-layouts";
import { drawListScrollbar } from "../widgets/scrolling";

/** The campaigns, each with its banner. */
export const questList: DeviceScreen = {
  draw: drawQuestList,

  speak: (pet) => `Quest path: ${currentQuestFamily(pet)?.label}`,

  hit(point, pet) {
    // The point also carries the canvas width and height, so it can serve as the size for the
    // layout.
    const { close, viewport, rows } = listOf(pet, point);
    if (hitsCloseBox(close, point)) return "CLOSE";
    // Rows partly scrolled under the header keep their full boxes, so the viewport has to be
    // checked before them.
    if (!insideRect(viewport, point.x, point.y)) return null;
    const row = rows.find((candidate) => insideRect(candidate, point.x, point.y));
    // The number is the position in the full campaign list, not among the visible rows. The
    // 2-pixel gaps between rows hit nothing.
    return row ? `QUEST_CAMPAIGN_${row.index}` : null;
  },

  act(hit, pet) {
    if (!hit.startsWith("QUEST_CAMPAIGN_")) return null;
    selectQuestFamily(pet, hitIndex(hit));
    pet.handleButtonB();
    return DONE;
  },

  scroll(pixels, pet, { bufferCanvas }) {
    const { scrollY, maxScroll } = listOf(pet, bufferCanvas);
    // The first scroll starts from the centred position. The sum is stored unrounded, or small
    // steps such as 0.3 pixels would be lost one by one; the layout rounds it for drawing.
    pet.questAdventureScrollY = clamp((pet.questAdventureScrollY ?? scrollY) + pixels, 0, maxScroll);
    return true;
  },

  bounds: wholeScreen,
};

interface QuestListState {
  itemCount: number;
  selectedIndex?: number;
  /** If absent, the selected row is centred. */
  scrollY?: number | null;
}

const QUEST_ROW_HEIGHT = 32;
const QUEST_ROW_STEP = 34;

/** `rows` holds only the visible rows. */
export function questListLayout(
  size: Partial<CanvasSize>,
  { itemCount, selectedIndex = 0, scrollY }: QuestListState,
) {
  const { width, height } = screenSize(size);
  const viewport = { x: 0, y: HEADER_HEIGHT, w: width, h: height - HEADER_HEIGHT };
  // Leaves 3 pixels above the first row and 3 below the last: four rows take 4 * 34 + 4 = 140.
  const totalH = Math.max(0, itemCount * QUEST_ROW_STEP + 4);
  const maxScroll = Math.max(0, totalH - viewport.h);
  // In a viewport 82 high, row 2 gives 68 - 25 + 3 = 46, which leaves 25 pixels above and below
  // it. Row 0 gives -22, which the clamp turns into 0.
  const centre = selectedIndex * QUEST_ROW_STEP - Math.floor((viewport.h - QUEST_ROW_HEIGHT) / 2) + 3;
  const scroll = Math.round(clamp(scrollY ?? centre, 0, maxScroll));
  const rows = Array.from({ length: Math.max(0, itemCount) }, (_, index) => ({
    index,
    x: 3,
    y: viewport.y + 3 + index * QUEST_ROW_STEP - scroll,
    w: width - 6,
    h: QUEST_ROW_HEIGHT,
  })).filter((row) => row.y < height && row.y + row.h > viewport.y);
  return {
    panel: wholeScreen({ width, height }),
    header: { x: 0, y: 0, w: width, h: HEADER_HEIGHT },
    close: headerCloseBox(width),
    viewport,
    rows,
    scrollY: scroll,
    maxScroll,
    totalH,
  };
}

function listOf(pet: VPet, size: CanvasSize) {
  ensureQuestState(pet);
  const families = questFamilies(pet);
  const current = currentQuestFamily(pet)?.id;
  // findIndex gives -1 when no campaign matches, and the first row is selected then.
  const selectedIndex = Math.max(
    0,
    families.findIndex(({ id }) => id === current),
  );
  const scrollY = pet.questAdventureScrollY;
  const layout = questListLayout(size, { itemCount: families.length, selectedIndex, scrollY });
  return { ...layout, families, selectedIndex };
}

function drawQuestList(renderer: CanvasRenderer, pet: VPet): void {
  const { ctx, hoverMenuHint } = renderer;
  const list = listOf(pet, renderer.bufferCanvas);
  const { viewport, rows, families, selectedIndex } = list;
  ctx.fillStyle = "#101820";
  ctx.fillRect(0, 0, list.panel.w, list.panel.h);
  clipped(ctx, viewport, () => {
    for (const row of rows) {
      const family = families[row.index];
      if (!family) continue;
      const isHovered = hoverMenuHint === `QUEST_CAMPAIGN_${row.index}`;
      drawCampaign(renderer, row, family, { isSelected: row.index === selectedIndex, isHovered });
    }
  });
  drawHeaderBar(renderer, "QUEST PATH");
  const { scrollY, maxScroll, totalH } = list;
  // Leaving here also avoids 0 / 0 for the scrollbar position when the rows fit exactly.
  if (maxScroll <= 0) return;
  const edge = { x: viewport.x + viewport.w - 2, y: viewport.y + 3, h: viewport.h - 6 };
  drawListScrollbar(
    renderer,
    edge,
    { visibleFraction: viewport.h / totalH, position: scrollY / maxScroll },
    "#71808d",
  );
}

const CAPTION_HEIGHT = 12;

function drawCampaign(
  renderer: CanvasRenderer,
  row: LayoutRect,
  family: QuestFamily,
  { isSelected, isHovered }: { isSelected: boolean; isHovered: boolean },
): void {
  const { ctx } = renderer;
  const { x, y, w, h } = row;
  const isLit = isSelected || isHovered;
  // The banner is drawn translucent over this backing, which dims it more when the row is not lit.
  ctx.fillStyle = "#28333d";
  ctx.fillRect(x, y, w, h);
  ctx.globalAlpha = isLit ? 0.94 : 0.72;
  drawBanner(renderer, row, family, isHovered);
  // The canvas keeps its alpha, so without this reset the caption and outline would be translucent
  // too.
  ctx.globalAlpha = 1;
  ctx.fillStyle = isLit ? "rgba(8, 17, 24, 0.62)" : "rgba(8, 17, 24, 0.72)";
  ctx.fillRect(x, y + h - CAPTION_HEIGHT, w, CAPTION_HEIGHT);
  strokePixelRoundedRect(ctx, x, y, w, h, 1, isLit ? THEME.accent : "#d6d9de");
  drawFittedText(renderer, family.label, x + 4, y + h - 10, w - 8, "#ffffff");
  if (!isSelected) return;
  // A hovered row is lit as well, so this bar inside the outline is what marks the selected one.
  ctx.fillStyle = THEME.accent;
  ctx.fillRect(x + 1, y + 1, 2, h - 2);
}
