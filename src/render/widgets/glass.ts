import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { fillPixelRoundedRect } from "../pixel-shapes";

const GLASS = "rgba(5, 9, 14, 0.78)";

/** Dark glass over a scene: white letters can be read on it, whatever lies behind. */
export function drawGlass({ ctx }: CanvasRenderer, { x, y, w, h }: LayoutRect): void {
  fillPixelRoundedRect(ctx, x, y, w, h, 2, GLASS);
}

/** A short text in the middle of the screen, on glass of its own. `y` is the glass's upper edge. */
export function drawGlassLabel(renderer: CanvasRenderer, text: string, y: number): void {
  const { ctx, font } = renderer;
  const width = font.getTextWidth(text);
  const x = Math.floor((ctx.canvas.width - width) / 2);
  drawGlass(renderer, { x: x - 3, y, w: width + 5, h: font.height + 3 });
  font.drawText(ctx, text, x, y + 1, "#ffffff");
}
