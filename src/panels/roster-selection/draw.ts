/*
 * Draws the roster selection, choosing one of four pages by the state's mode. The layout is worked
 * out anew from the buffer's size on every draw and handed to the page, so nothing is kept between
 * frames. The category and list pages are drawn here, and the two hatching pages elsewhere. The
 * hit that the state holds decides what is highlighted, and its indices count visible categories
 * or filtered rows.
 */
import type { RosterRecord } from "../../data/rosters";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawBox } from "../../render/pixel-shapes";
import { clipped, drawCenteredFittedText, drawFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { drawListScrollbar } from "../../render/widgets/scrolling";
import { drawSearchBox } from "../../render/widgets/search-box";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import { drawWholeImage, rosterIcon } from "../panel-images";
import { choiceFill, drawPanelHeader, drawPlainBackground } from "../panel-widgets";
import { drawEggPage, drawRosterDetailPage } from "./draw-eggs";
import {
  LIST_ROW_HEIGHT,
  type RosterSelectLayout,
  rosterListRect,
  rosterSelectLayout,
  showsCommissionButton,
} from "./layout";
import { rosterName, visibleRosterCategories } from "./roster-list";
import { filterRosterList, type RosterSelectState } from "./roster-selection";

/** Draws the roster selection over the whole buffer. */
export function drawRosterSelect(renderer: CanvasRenderer, state: RosterSelectState): void {
  // The load is started but not awaited, so this frame is drawn without waiting for the fonts.
  if (!renderer.hasFonts) void renderer.loadFonts();
  const layout = rosterSelectLayout(renderer.bufferCanvas);
  // Every mode needs an entry here, and all four functions take the same arguments. A page that
  // has no use for the layout's other parts picks out what it needs.
  const draw = { category: drawCategories, list: drawList, detail: drawRosterDetailPage, egg: drawEggPage };
  draw[state.mode](renderer, state, layout);
}

function drawHeader(renderer: CanvasRenderer, { hoverHit }: RosterSelectState, title: string): void {
  drawPlainBackground(renderer);
  drawPanelHeader(renderer, title, hoverHit?.type === "close" ? "hovered" : "plain");
}

function drawCategories(
  renderer: CanvasRenderer,
  state: RosterSelectState,
  { categoryCard }: RosterSelectLayout,
): void {
  const { ctx } = renderer;
  const { hoverHit, categoryIndex } = state;
  drawHeader(renderer, state, "ROSTER TYPE");
  // `index` counts the visible categories, so `categoryIndex` and the hit's index must refer to
  // this same list and not to a full one.
  visibleRosterCategories(state).forEach(({ label, description }, index) => {
    const { x, y, w, h } = categoryCard(index);
    const hovered = hoverHit?.type === "category" && hoverHit.index === index;
    const selected = index === categoryIndex;
    const border = hovered || selected ? THEME.accent : THEME.border;
    drawBox(ctx, { x, y, w, h }, 1, choiceFill(hovered, selected, "#f6f7f8"), border);
    drawFittedText(renderer, label, x + 4, y + 3, w - 8, hovered ? THEME.accent : THEME.text);
    drawFittedText(renderer, description, x + 4, y + 11, w - 8, THEME.textDim);
  });
}

function drawList(renderer: CanvasRenderer, state: RosterSelectState, layout: RosterSelectLayout): void {
  const { hoverHit, searchQuery, searchFocused } = state;
  drawHeader(renderer, state, `${state.category} rosters`);
  drawSearchBox(renderer, layout.search, {
    query: searchQuery,
    focused: searchFocused,
    hovered: hoverHit?.type === "search",
  });
  // Row indices in the state count this filtered list, so the search text changes which roster an
  // index means.
  const rosters = filterRosterList(state);
  const rect = rosterListRect(state, renderer.bufferCanvas);
  if (rosters.length > 0) drawRows(renderer, state, rosters, rect);
  else drawEmptyList(renderer, state, rect);
  if (showsCommissionButton(state)) {
    drawCommissionButton(renderer, layout.customRequest, hoverHit?.type === "request-custom-roster");
  }
}

const EMPTY_LISTS = {
  official: ["NO ROSTERS"],
  original: ["ORIGINAL ROSTERS", "COMING SOON"],
  custom: ["YOUR COMMISSIONS", "$80-250 USD", "BASED ON ROSTER SIZE"],
} as const;

function drawEmptyList(
  renderer: CanvasRenderer,
  { category, searchQuery }: RosterSelectState,
  { x, y, w }: LayoutRect,
): void {
  // A search without results has its own message, whatever the category. Without a search, a null
  // category falls back to the official text.
  const lines = searchQuery ? ["NO ROSTERS FOUND"] : EMPTY_LISTS[category ?? "official"];
  lines.forEach((line, index) => {
    const colour = index === 0 ? THEME.text : THEME.textDim;
    drawFittedText(renderer, line, x + 8, y + 8 + 10 * index, w - 16, colour);
  });
}

function drawRows(
  renderer: CanvasRenderer,
  state: RosterSelectState,
  rosters: readonly RosterRecord[],
  rect: LayoutRect,
): void {
  const { hoverHit, selectedIndex, scrollY } = state;
  // Only rows that touch the visible area are drawn. If rows were 20 high, a scroll of 50 in a
  // list 95 high would give 2 and 8, so rows 2 to 7. An end past the last row is harmless to
  // `slice`.
  const first = Math.floor(scrollY / LIST_ROW_HEIGHT);
  const end = Math.ceil((scrollY + rect.h) / LIST_ROW_HEIGHT);
  // Filtering can leave fewer rows than the selected index, so the last row is marked then. The
  // caller makes sure that there is at least one row.
  const chosen = clamp(selectedIndex, 0, rosters.length - 1);
  // The first and last rows may stick out of the list while scrolling, and clipping keeps them off
  // the search box and whatever lies below.
  clipped(renderer.ctx, rect, () => {
    rosters.slice(first, end).forEach((roster, place) => {
      const index = first + place;
      const y = Math.floor(rect.y + index * LIST_ROW_HEIGHT - scrollY);
      const hovered = hoverHit?.type === "row" && hoverHit.index === index;
      // Stripes go by the index in the whole list, so a row keeps its shade while it scrolls.
      const plain = index % 2 === 1 ? "#f3f5f7" : "#ffffff";
      drawRow(renderer, roster, { ...rect, y }, hovered, choiceFill(hovered, index === chosen, plain));
      if (index !== chosen) return;
      // Mark the selected row for keyboard users.
      renderer.ctx.fillStyle = THEME.accent;
      renderer.ctx.fillRect(0, y, 2, LIST_ROW_HEIGHT - 1);
    });
  });
  const height = rosters.length * LIST_ROW_HEIGHT;
  // Nothing to scroll. Returning here also avoids a division by zero below when the rows fill the
  // list exactly.
  if (height <= rect.h) return;
  // With 200 pixels of rows in a list 100 high, half is visible, and a scroll of 50 out of a
  // possible 100 puts the position at 0.5.
  const part = { visibleFraction: rect.h / height, position: scrollY / (height - rect.h) };
  drawListScrollbar(renderer, { ...rect, x: rect.x + rect.w - 2 }, part);
}

/**
 * Draws from the left edge of the canvas and ignores the list's `x`. The right-hand 2 pixels are
 * left free for the scrollbar.
 */
function drawRow(
  renderer: CanvasRenderer,
  roster: RosterRecord,
  { y, w }: LayoutRect,
  hovered: boolean,
  fill: string,
): void {
  const { ctx } = renderer;
  ctx.fillStyle = fill;
  ctx.fillRect(1, y, w - 3, LIST_ROW_HEIGHT - 1);
  ctx.fillStyle = hovered ? THEME.accent : THEME.border;
  ctx.fillRect(0, y + LIST_ROW_HEIGHT - 1, w - 2, 1);
  const icon = rosterIcon(renderer, roster);
  if (icon) drawWholeImage(ctx, icon, { x: 3, y: y + 2, w: 16, h: 16 });
  const name = rosterName(roster);
  // The name starts at 22 even when there is no icon, so names stay aligned as icons arrive.
  drawFittedText(renderer, name, 22, y + 7, w - 26, hovered ? THEME.accent : THEME.text);
}

function drawCommissionButton(renderer: CanvasRenderer, { x, y, w, h }: LayoutRect, hovered: boolean): void {
  const { ctx, font } = renderer;
  // Passing true for `selected` gives the button the selected fill when it is not hovered, so the
  // last argument is never used.
  drawBox(ctx, { x, y, w, h }, 1, choiceFill(hovered, true, ""), THEME.accent);
  const lines = ["START YOUR", "ROSTER"];
  // Centres both lines as a block, not counting the gap after the last one. With a font 5 high and
  // a button 20 high this is floor(9 / 2) = 4. The minimum of 1 keeps the text off the top border
  // of a low button.
  const top = y + Math.max(1, Math.floor((h - lines.length * (font.height + 1) + 1) / 2));
  lines.forEach((line, index) => {
    const colour = hovered ? THEME.accent : THEME.text;
    drawCenteredFittedText(renderer, line, x + 2, top + index * (font.height + 1), w - 4, colour);
  });
}
