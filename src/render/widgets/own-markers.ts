import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawBox } from "../pixel-shapes";

/** Marks the player's own entry in a list. */
export const OWN_COLOUR = "#31d86a";

export const YOU_BADGE = { w: 20, h: 8 } as const;

/** Hand-drawn because the pixel font is too tall for the badge. */
const YOU_PIXELS = [
  "#.#.###.#.#", //
  "#.#.#.#.#.#",
  ".#..#.#.#.#",
  ".#..#.#.#.#",
  ".#..###.###",
] as const;

export function drawYouBadge({ ctx }: CanvasRenderer, x: number, y: number): void {
  drawBox(ctx, { x, y, ...YOU_BADGE }, 1, OWN_COLOUR, "#0b6b35");
  drawYouLabel(ctx, { x, y, ...YOU_BADGE });
}

/** Draws "YOU" in white, centred in a box. */
export function drawYouLabel(ctx: CanvasRenderingContext2D, { x, y, w, h }: LayoutRect): void {
  const left = x + Math.floor((w - YOU_PIXELS[0].length) / 2);
  const top = y + Math.floor((h - YOU_PIXELS.length) / 2);
  ctx.fillStyle = "#ffffff";
  YOU_PIXELS.forEach((pixels, row) => {
    [...pixels].forEach((pixel, column) => {
      if (pixel === "#") ctx.fillRect(left + column, top + row, 1, 1);
    });
  });
}

/** Tints a square sprite and outlines it one pixel outside its edges. */
export function drawOwnHighlight({ ctx }: CanvasRenderer, x: number, y: number, size: number): void {
  drawBox(ctx, { x: x - 1, y: y - 1, w: size + 2, h: size + 2 }, 0, "rgba(42, 210, 104, 0.18)", OWN_COLOUR);
}
