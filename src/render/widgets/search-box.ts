/*
 * Draws a search field with a small magnifying glass and one line of text. It only displays the
 * query, and the caller handles typing and focus.
 */
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawBox } from "../pixel-shapes";
import { toPixelFontText, truncateToWidth } from "../text/text-fitting";
import { THEME } from "../theme";

export interface SearchBoxOptions {
  query?: string;
  hovered?: boolean;
  focused?: boolean;
}

/** Shows the end of the query, or a placeholder if it is empty. */
export function drawSearchBox(
  renderer: CanvasRenderer,
  rect: LayoutRect,
  options: SearchBoxOptions = {},
): void {
  const { ctx, font } = renderer;
  const { hovered = false, focused = false } = options;
  drawBox(ctx, rect, 1, "#ffffff", hovered || focused ? THEME.accent : THEME.border);

  const lens = { x: rect.x + 4, y: rect.y + Math.max(1, Math.floor((rect.h - 7) / 2)) };
  // The glass is a 4 by 4 square with a 2 by 2 handle at its lower right corner. The white centre
  // must come last, since it is painted over the square.
  ctx.fillStyle = focused ? THEME.accent : THEME.textDim;
  ctx.fillRect(lens.x, lens.y, 4, 4);
  ctx.fillRect(lens.x + 4, lens.y + 4, 2, 2);
  ctx.fillStyle = "#ffffff";
  ctx.fillRect(lens.x + 1, lens.y + 1, 2, 2);

  const x = rect.x + 13;
  const y = rect.y + Math.max(1, Math.round((rect.h - font.height) / 2));
  const width = Math.max(0, rect.x + rect.w - x - 3);
  const query = toPixelFontText(options.query);
  // Cutting the front of a long query keeps the latest characters in view. The placeholder does
  // not ask for this.
  const shown = truncateToWidth(font, query || "SEARCH", width, { keepTail: query !== "" });
  font.drawText(ctx, shown, x, y, query ? THEME.text : THEME.textDim);
}
