/*
 * Paints a computed tutorial layout onto the canvas and decides nothing about which guide is due.
 * The order matters, as later shapes cover earlier ones: first the dimming and the target's frame,
 * then the message panel, the two buttons and the arrow.
 */
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawBox, strokePixelRoundedRect } from "../../render/pixel-shapes";
import type { LayoutRect } from "../../shared/rects";
import { ARROW_SIZE, type OverlayLayout } from "./overlay-layout";

const BLINK_MS = 360;
const WHITE = "#ffffff";
const OUTLINE = "#72d9d0";

/** Dims the screen except for the target, and draws the message, the buttons and the arrow. */
export function drawTutorialOverlay(renderer: CanvasRenderer, layout: OverlayLayout): void {
  const { ctx, font } = renderer;
  const { highlight, panel, arrow } = layout;
  const { x, y, w, h } = highlight;
  // The frame and the arrow switch colour every 360 ms, so a full blink takes 720 ms. It shows
  // only if the overlay is redrawn meanwhile.
  const blink = Math.floor(renderer.now() / BLINK_MS) % 2 === 0 ? "#f7d774" : WHITE;
  ctx.beginPath();
  ctx.rect(0, 0, ctx.canvas.width, ctx.canvas.height);
  ctx.rect(x, y, w, h);
  ctx.fillStyle = "rgba(0, 0, 0, 0.72)";
  // The target lies in both rectangles of the path, so the even-odd rule leaves it unfilled and
  // clear.
  ctx.fill("evenodd");
  strokePixelRoundedRect(ctx, x, y, w, h, 0, blink);

  drawBox(ctx, panel, 0, "rgba(7, 16, 23, 0.96)", OUTLINE);
  panel.lines.forEach((line, index) => {
    const top = panel.y + panel.padding + panel.lineHeight * index;
    font.drawText(ctx, line, panel.x + panel.padding, top, WHITE);
  });
  drawButton(renderer, beside(layout.back, highlight), "BACK");
  drawButton(renderer, beside(layout.skip, highlight), "SKIP");

  const isUp = arrow.direction === "up";
  ctx.fillStyle = blink;
  ctx.fillRect(arrow.x + 2, arrow.y, 1, ARROW_SIZE);
  // Next to the shaft's end comes a row of 3 pixels, then one of 5, which forms the head. Pointing
  // down uses rows 4 and 3 in place of 0 and 1.
  ctx.fillRect(arrow.x + 1, arrow.y + (isUp ? 0 : 4), 3, 1);
  ctx.fillRect(arrow.x, arrow.y + (isUp ? 1 : 3), ARROW_SIZE, 1);
}

/** Narrows a button and moves it towards its corner, if it would cover the highlight. */
function beside(button: LayoutRect, { x, y, w }: LayoutRect): LayoutRect {
  const right = button.x + button.w;
  if (y >= button.y + button.h || x >= right || x + w <= button.x) return button;
  // A button at x 3, 25 wide, with a highlight at x 10 becomes x 1, 8 wide, which leaves column 9
  // free.
  return button.x < x ? { ...button, x: 1, w: x - 2 } : { ...button, x: x + w + 1, w: right + 1 - x - w };
}

function drawButton({ ctx, font }: CanvasRenderer, box: LayoutRect, label: string): void {
  drawBox(ctx, box, 0, "#071017", OUTLINE);
  font.drawText(ctx, label, box.x + Math.ceil((box.w - font.getTextWidth(label)) / 2), box.y + 1, WHITE);
}
