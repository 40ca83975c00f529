/*
 * Turns a number into a row of four hearts, using two images when both are loaded and outlined
 * boxes otherwise.
 */
import { clamp } from "../../shared/numbers";
import type { CanvasRenderer } from "../canvas-renderer";
import { strokePixelRoundedRect } from "../pixel-shapes";
import { THEME } from "../theme";

const HEART_COUNT = 4;

/** Draws four hearts. A fractional heart fills from the bottom. */
export function drawHearts(renderer: CanvasRenderer, value: number, x: number, y: number, size = 8): void {
  const { ctx } = renderer;
  const full = renderer.image("assets/Counter/full.png");
  const empty = renderer.image("assets/Counter/empty.png");
  const hearts = clamp(value, 0, HEART_COUNT);
  for (let index = 0; index < HEART_COUNT; index += 1) {
    const left = Math.floor(x + index * (size + 1));
    const top = Math.floor(y);
    // A value of 2.5 gives the four hearts 1, 1, 0.5 and 0.
    const filled = clamp(hearts - index, 0, 1);
    if (full && empty) {
      ctx.drawImage(filled === 1 ? full : empty, left, top, size, size);
      if (filled === 0 || filled === 1) continue;
      // At size 8, half a heart copies the lower half of the full image over the bottom 4 rows of
      // the empty one. Even a tiny fraction shows one row.
      const rows = Math.max(1, Math.round(size * filled));
      const from = full.height * (1 - rows / size);
      ctx.drawImage(full, 0, from, full.width, full.height - from, left, top + size - rows, size, rows);
    } else {
      strokePixelRoundedRect(ctx, left, top, size, size, 0, THEME.border);
      // Zero stays zero here, so an empty heart gets no fill, while a fraction gets at least one
      // row.
      const rows = filled && Math.max(1, Math.round((size - 2) * filled));
      ctx.fillStyle = THEME.danger;
      ctx.fillRect(left + 1, top + size - 1 - rows, size - 2, rows);
    }
  }
}
