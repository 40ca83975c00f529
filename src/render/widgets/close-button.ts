/*
 * Places, hit-tests and draws the small cross that closes a panel or a full-screen menu. The hit
 * test and the drawing both take the box that a placing function returns.
 */
import { insideRectClosed, type LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { fillPixelRoundedRect } from "../pixel-shapes";
import { THEME } from "../theme";

const CLOSE_SIZE = 8;

export function closeBoxOf(panel: LayoutRect, marginRight = 6): LayoutRect {
  return { x: panel.x + panel.w - CLOSE_SIZE - marginRight, y: panel.y + 2, w: CLOSE_SIZE, h: CLOSE_SIZE };
}

/** The close button of a full-screen menu. */
export function headerCloseBox(width: number): LayoutRect {
  return { x: width - 10, y: 3, w: CLOSE_SIZE, h: CLOSE_SIZE };
}

/** Allows one pixel of tolerance around the button. */
export function hitsCloseBox({ x, y, w, h }: LayoutRect, point: { x: number; y: number }): boolean {
  // At width 96 the header box starts at x 86, so presses count from x 85 to 95, both ends
  // included.
  return insideRectClosed({ x: x - 1, y: y - 1, w: w + 2, h: h + 2 }, point.x, point.y);
}

/** Draws an 8 × 8 cross, red when hovered. */
export function drawCloseButton({ ctx }: CanvasRenderer, { x, y, w, h }: LayoutRect, hovered = false): void {
  fillPixelRoundedRect(ctx, x, y, w, h, 1, hovered ? THEME.danger : "#e4e7ea");
  ctx.fillStyle = hovered ? "#ffffff" : THEME.textDim;
  // Steps 2 to 5 leave a two-pixel margin around the diagonals, which follow `CLOSE_SIZE` and not
  // `w` and `h`.
  for (let step = 2; step < CLOSE_SIZE - 2; step += 1) {
    ctx.fillRect(x + step, y + step, 1, 1);
    ctx.fillRect(x + CLOSE_SIZE - 1 - step, y + step, 1, 1);
  }
}
