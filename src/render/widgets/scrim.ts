import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { fillPixelRoundedRect } from "../pixel-shapes";

const SCRIM = "rgba(5, 9, 14, 0.78)";

/** Draws a dark translucent box that keeps white text readable over any background. */
export function drawScrim({ ctx }: CanvasRenderer, { x, y, w, h }: LayoutRect): void {
  fillPixelRoundedRect(ctx, x, y, w, h, 2, SCRIM);
}

/** Draws a horizontally centred label on a scrim. `y` is the scrim's top edge. */
export function drawScrimLabel(renderer: CanvasRenderer, text: string, y: number): void {
  const { ctx, font } = renderer;
  const width = font.getTextWidth(text);
  const x = Math.floor((ctx.canvas.width - width) / 2);
  drawScrim(renderer, { x: x - 3, y, w: width + 5, h: font.height + 3 });
  font.drawText(ctx, text, x, y + 1, "#ffffff");
}
