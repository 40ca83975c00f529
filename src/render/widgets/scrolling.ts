/*
 * Draws scroll indicators from numbers the caller supplies, and keeps no scroll state.
 * drawScrollbar takes pixel measurements and limits them itself, whereas drawListScrollbar takes
 * ready-made fractions and uses them as they are.
 */
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawTriangle, fillPixelRoundedRect } from "../pixel-shapes";
import { THEME } from "../theme";

export interface ScrollbarOptions {
  x: number;
  y: number;
  height: number;
  scrollY: number;
  maxScroll: number;
  viewportHeight: number;
  totalHeight: number;
}

const SCROLLBAR_WIDTH = 3;
const SCROLLBAR_ARROW = 4;
const INACTIVE_ARROW = "rgba(112, 125, 138, 0.35)";

/** Draws nothing if the content fits. */
export function drawScrollbar({ ctx }: CanvasRenderer, options: ScrollbarOptions): void {
  const { maxScroll, viewportHeight, totalHeight } = options;
  if (maxScroll <= 0) return;
  const [x, y] = [Math.floor(options.x), Math.floor(options.y)];
  // At least 12 pixels, so that 4 are left for the track between the two arrows.
  const height = Math.max(12, Math.floor(options.height));
  const top = y + SCROLLBAR_ARROW;
  const length = height - 2 * SCROLLBAR_ARROW;
  // Scrolling past either end keeps the thumb on the track and greys the matching arrow.
  const position = clamp(options.scrollY, 0, maxScroll);
  // The thumb shows the visible share of the content, from a tenth up to the whole track, and is
  // at least 5 pixels long. With a height of 60 the track is 52, so 50 of 200 pixels visible gives
  // a thumb of 13. At scrollY 75 of 150 it sits 19 pixels down.
  const thumb = Math.max(5, Math.floor(length * clamp(viewportHeight / Math.max(1, totalHeight), 0.1, 1)));
  const thumbTop = top + Math.floor((Math.max(0, length - thumb) * position) / maxScroll);

  ctx.fillStyle = "rgba(35, 38, 41, 0.18)";
  ctx.fillRect(x + 1, top, 1, length);
  ctx.fillStyle = THEME.accent;
  ctx.fillRect(x, thumbTop, SCROLLBAR_WIDTH, thumb);
  ctx.fillStyle = "rgba(255, 255, 255, 0.64)";
  ctx.fillRect(x + 1, thumbTop + 1, 1, 1);
  drawTriangle(ctx, x + 1, y + 2, 2, "up", position > 0 ? THEME.accent : INACTIVE_ARROW);
  drawTriangle(ctx, x + 1, y + height - 3, 2, "down", position < maxScroll ? THEME.accent : INACTIVE_ARROW);
}

/** Draws a thin scrollbar without arrows. `visibleFraction` and `position` run from 0 to 1. */
export function drawListScrollbar(
  { ctx }: CanvasRenderer,
  { x, y, h }: Pick<LayoutRect, "x" | "y" | "h">,
  { visibleFraction, position }: { visibleFraction: number; position: number },
  track: string = THEME.border,
): void {
  // The minimum of 6 keeps the thumb visible in long lists. A height of 78 and a fraction of 0.4
  // give 31, and a position of 0.5 then moves it down 24.
  const thumb = Math.max(6, Math.floor(h * visibleFraction));
  ctx.fillStyle = track;
  ctx.fillRect(x, y, 2, h);
  ctx.fillStyle = THEME.accent;
  ctx.fillRect(x, y + Math.round((h - thumb) * position), 2, thumb);
}

/** Draws the "continue" double arrow in the bottom right corner. `bob` moves it down one pixel. */
export function drawMoreIndicator({ ctx }: CanvasRenderer, { bob = 0 } = {}): void {
  const x = ctx.canvas.width - 10;
  const y = ctx.canvas.height - 9 + (bob ? 1 : 0);
  fillPixelRoundedRect(ctx, x - 2, y - 2, 8, 8, 1, THEME.bg);
  drawTriangle(ctx, x, y + 2, 3, "right", THEME.accent);
  drawTriangle(ctx, x + 4, y + 2, 3, "right", "#a5d8f5");
}
