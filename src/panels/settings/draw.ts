/*
 * Paints the settings panel from a state, a layout and a list of items that the caller has worked
 * out, and changes none of them. The background and header come first; then either a confirmation
 * question takes the panel, or a heading, the clipped rows and a scrollbar do. Rows and items are
 * matched by index, so the layout has to be built for the same list of items.
 */
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawBox, drawTriangle } from "../../render/pixel-shapes";
import { clipped, drawCenteredFittedText, drawFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { drawScrollbar } from "../../render/widgets/scrolling";
import type { LayoutRect } from "../../shared/rects";
import { drawConfirmation } from "../overlays/confirmation";
import { drawPanelButton, drawPanelHeader, drawPlainBackground } from "../panel-widgets";
import { categoryLabel, rowInfo, type SettingsItem } from "./categories";
import type { SettingsLayout, SettingsState } from "./layout";

const HIGHLIGHTED_TEXT = "#111820";

export function drawSettingsOverlay(
  renderer: CanvasRenderer,
  state: SettingsState,
  layout: SettingsLayout,
  items: readonly SettingsItem[],
): void {
  const { confirm, hoverHit } = state;
  drawPlainBackground(renderer);
  drawPanelHeader(
    renderer,
    confirm ? "CONFIRM" : "SETTINGS",
    hoverHit?.type === "back" ? "hovered" : "plain",
  );
  if (confirm) {
    const { question: title = "CONFIRM?", risk = "cost" } = rowInfo(confirm);
    drawConfirmation(renderer, layout.confirmation, { title, risk }, { hovered: hoverHit?.type });
    return;
  }
  drawHeading(renderer, state, layout);

  const { list, rows, scrollY, maxScroll, contentHeight } = layout;
  clipped(renderer.ctx, list, () => {
    items.forEach((item, index) => {
      const row = rows[index];
      // Rows wholly outside the list are skipped, while a partly visible one is drawn and cut by
      // the clip. With the list at y 29, a row at y 11 ends at 11 + 18 = 29 and is skipped; at y
      // 12 its last line of pixels still shows.
      if (!row || row.y + row.h <= list.y || row.y >= list.y + list.h) return;
      const isHovered = hoverHit?.type === "item" && hoverHit.index === index;
      drawRow(renderer, item, row, isHovered || index === state.selectedIndex);
    });
  });
  drawScrollbar(renderer, {
    x: renderer.ctx.canvas.width - 5,
    y: list.y,
    height: list.h,
    scrollY,
    maxScroll,
    viewportHeight: list.h,
    totalHeight: contentHeight,
  });
}

/** An error takes the place of the title. */
function drawHeading(
  renderer: CanvasRenderer,
  { activeCategory, error, hoverHit }: SettingsState,
  { categoryBack, categoryTitle: { x, y, w }, list }: SettingsLayout,
): void {
  const colour = error ? THEME.danger : THEME.textDim;
  if (!activeCategory) {
    drawFittedText(renderer, error || "CATEGORIES", list.x, y, list.w, colour);
    return;
  }
  drawPanelButton(renderer, categoryBack, "BACK", { hovered: hoverHit?.type === "settings-back" });
  drawCenteredFittedText(renderer, error || categoryLabel(activeCategory), x, y, w, colour);
}

function drawRow(
  renderer: CanvasRenderer,
  item: SettingsItem,
  box: LayoutRect,
  isHighlighted: boolean,
): void {
  const { ctx, font } = renderer;
  const { label, value, question, isStepper } = item;
  const { x, y, w, h } = box;
  const accent = question ? THEME.danger : THEME.accent;
  drawBox(ctx, box, 1, isHighlighted ? "#dff7ff" : "#f6f7f8", isHighlighted ? accent : THEME.border);

  // The highlight colour wins even on a row with a question, whose danger colour then remains in
  // the border.
  const labelColour = isHighlighted ? HIGHLIGHTED_TEXT : question ? THEME.danger : THEME.text;
  // A value takes the lower part of the row, so its label moves up to 2 pixels from the top. A
  // label alone is centred: with a 6-pixel font in an 18-pixel row it starts at 6.
  const labelY = y + (value ? 2 : Math.max(2, Math.floor((h - font.height) / 2)));
  drawFittedText(renderer, label, x + 3, labelY, w - 6, labelColour);

  const valueColour = isHighlighted ? HIGHLIGHTED_TEXT : THEME.textDim;
  if (isStepper) {
    drawTriangle(ctx, x + 5, y + 13, 3, "left", THEME.accent);
    drawTriangle(ctx, x + w - 6, y + 13, 3, "right", THEME.accent);
    drawCenteredFittedText(renderer, value, x + 8, y + 10, w - 16, valueColour);
    return;
  }
  // Pushes the value against the right edge. In an 82-pixel row a 20-pixel value gets an indent of
  // 82 - 6 - 20 = 56, so it ends 3 pixels from the edge. A value that is too wide gets no indent
  // and is left to the text fitting.
  const indent = Math.max(0, w - 6 - font.getTextWidth(value));
  drawFittedText(renderer, value, x + 3 + indent, y + 10, w - 6, valueColour);
}
