/*
 * Paints the scrollable field guide grid: title, roster bar, optional progress count, section
 * headers and species tiles. Positions come from the grid-layout helpers, which are given the
 * content area and the scroll offset, so the drawing code here only adds small insets. Keyboard
 * focus arrives through the cursor and pointer hover through the renderer's hoverMenuHint, and
 * both are read afresh on each draw. Nothing in the view is modified.
 */
import type { FieldGuideEntry } from "../../core/field-guide/entries";
import type { FieldGuideSlot } from "../../core/field-guide/slots";
import { drawArrowButton } from "../../panels/panel-widgets";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { fillPixelRoundedRect, strokePixelRoundedRect } from "../../render/pixel-shapes";
import { drawCenteredFittedText, drawFittedText, toPixelFontText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import type { LayoutRect } from "../../shared/rects";
import type { GridCursor } from "./grid-cursor";
import {
  type GridLayout,
  type GridTile,
  gridPlacement,
  PROGRESS_TOP,
  rosterBarLayout,
  tileFrame,
  variantDots,
} from "./grid-layout";
import type { FieldGuideState } from "./guide-state";
import { drawSpeciesIcon, HIGHLIGHT, speciesSprite } from "./widgets";

export interface GridView {
  state: FieldGuideState;
  layout: GridLayout;
  content: LayoutRect;
  scrollY: number;
  cursor: GridCursor;
  /**
   * Must return one of the slot's own variant objects, because the dots find the chosen one by
   * identity.
   */
  selectedVariant(slot: FieldGuideSlot): FieldGuideEntry;
}

/** Draws only what is in the viewport, so no other sprite is requested. */
export function drawFieldGuideGrid(renderer: CanvasRenderer, view: GridView): void {
  const { ctx } = renderer;
  const { state, layout, content, scrollY } = view;
  // The title and progress scroll with the tiles: with content.y at 20 and scrollY at 15, top is
  // 5.
  const top = content.y - scrollY;
  drawFittedText(renderer, "FIELD GUIDE", content.x + 3, top + 2, content.w - 7);
  drawRosterBar(renderer, view);
  if (state.showOverallProgress) {
    const progress = `${state.found}/${state.slots.length}`;
    drawCenteredFittedText(renderer, progress, content.x, top + PROGRESS_TOP, content.w - 4, THEME.textDim);
  }
  const { headers, tiles } = gridPlacement(layout, content, scrollY);
  for (const { label, x, y, w, h } of headers) {
    ctx.fillStyle = "rgba(61, 133, 189, 0.13)";
    // Leaves the header's first pixel row unpainted: a header at y 30 with height 10 is filled
    // from 31 up to 40.
    ctx.fillRect(x, y + 1, w, h - 1);
    drawFittedText(renderer, toPixelFontText(label), x + 2, y + 2, w - 4, THEME.accent);
  }
  for (const tile of tiles) drawTile(renderer, tile, view);
}

function drawRosterBar(renderer: CanvasRenderer, { state, content, scrollY, cursor }: GridView): void {
  const { ctx, hoverMenuHint } = renderer;
  const { prev, label, next } = rosterBarLayout(content, scrollY);
  // The cursor treats the bar as one stop, so focus lights both arrows and the label, while
  // hovering lights just the arrow under the pointer.
  const isFocused = cursor === "rosters";
  drawArrowButton(renderer, prev, -1, isFocused || hoverMenuHint === "FIELD_GUIDE_PREV_ROSTER");
  drawArrowButton(renderer, next, 1, isFocused || hoverMenuHint === "FIELD_GUIDE_NEXT_ROSTER");
  ctx.fillStyle = isFocused ? HIGHLIGHT : "rgba(226, 233, 231, 0.74)";
  ctx.fillRect(label.x, label.y, label.w, label.h);
  const text = toPixelFontText(state.selected.label);
  drawCenteredFittedText(renderer, text, label.x + 1, label.y + 2, label.w - 2);
}

function drawTile(renderer: CanvasRenderer, tile: GridTile, { cursor, selectedVariant }: GridView): void {
  const { ctx, hoverMenuHint } = renderer;
  const { slot } = tile;
  const entry = selectedVariant(slot);
  const { x, y, w, h } = tileFrame(tile);
  // The cursor is either the string for the roster bar or an object with a row and column, hence
  // the type check before reading them.
  const isFocused = typeof cursor === "object" && cursor.row === tile.row && cursor.column === tile.column;
  const isHighlighted = isFocused || hoverMenuHint === `FIELD_GUIDE_PROFILE:${slot.key}`;
  // Highlight wins over ownership, so an owned tile loses its green fill while hovered or focused.
  fillPixelRoundedRect(ctx, x, y, w, h, 1, isHighlighted ? HIGHLIGHT : slot.owned ? "#dcf4e5" : "#eef0f2");
  // Hover alone adds no outline. A tile that is both focused and owned gets the accent colour, not
  // the success one.
  if (isFocused || slot.owned) {
    strokePixelRoundedRect(ctx, x, y, w, h, 1, isFocused ? THEME.accent : THEME.success);
  }
  // The icon follows the shown variant's unlocked flag, whereas fill and outline follow the slot's
  // owned flag, so the two can differ within a tile.
  drawSpeciesIcon(renderer, speciesSprite(renderer, entry.roster, entry), tile, entry.unlocked);
  // Dots are matched to variants by index, so variantDots has to return them in the order of
  // slot.variants.
  variantDots(tile).forEach(({ dot }, index) => {
    ctx.fillStyle = slot.variants[index] === entry ? THEME.accent : "#8ca0aa";
    ctx.fillRect(dot.x, dot.y, dot.w, dot.h);
  });
}
