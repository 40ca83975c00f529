// The ladder's images. Each has a drawn fallback, so that the ladder stays usable if one fails to load.
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { strokePixelRoundedRect } from "../pixel-shapes";
import { THEME } from "../theme";
import type { RankedLadderLayout } from "./ladder-layout";
import { drawYouLabel } from "./own-markers";

const BACKGROUND = "#00180b";
const GRID_STEP = 8;

/** Stretches the image over the box. Returns false if it is not loaded. */
function drawStretched(renderer: CanvasRenderer, name: string, { x, y, w, h }: LayoutRect): boolean {
  const image = renderer.image(`assets/common/${name}.png`);
  if (image) renderer.ctx.drawImage(image, x, y, w, h);
  return image !== null;
}

/** The first band is behind the podium; the second is tiled below it. */
export function drawRankedBackground(
  renderer: CanvasRenderer,
  { scroll, background: { first, repeat } }: RankedLadderLayout,
  scrollY: number,
): void {
  const { ctx } = renderer;
  ctx.fillStyle = BACKGROUND;
  ctx.fillRect(scroll.x, scroll.y, scroll.w, scroll.h);
  drawStretched(renderer, "RankedBg1", { ...first, y: first.y - scrollY });
  for (let y = repeat.y - scrollY; y < scroll.y + scroll.h; y += repeat.h) {
    const tile = { ...repeat, y };
    if (y + repeat.h > scroll.y && !drawStretched(renderer, "RankedBg2", tile)) drawGrid(ctx, tile);
  }
}

function drawGrid(ctx: CanvasRenderingContext2D, { x, y, w, h }: LayoutRect): void {
  ctx.fillStyle = "#00ff66";
  for (let left = x; left < x + w; left += GRID_STEP) ctx.fillRect(left, y, 1, h);
  for (let top = y; top < y + h; top += GRID_STEP) ctx.fillRect(x, top, w, 1);
}

export function drawPodium(renderer: CanvasRenderer, box: LayoutRect): void {
  if (drawStretched(renderer, "Podium", box)) return;
  const { ctx } = renderer;
  const { x, y, w } = box;
  ctx.fillStyle = "#b8c2cc";
  ctx.fillRect(x, y + 14, 28, 8);
  ctx.fillRect(x + 30, y + 7, 28, 15);
  ctx.fillRect(x + 60, y + 14, 28, 8);
  ctx.fillStyle = "#000000";
  ctx.fillRect(x + 4, y + 21, w - 8, 8);
}

/** Draws the 16 × 12 marker that floats above the player's own pet on the podium. */
export function drawYouMarker(renderer: CanvasRenderer, x: number, y: number): void {
  if (drawStretched(renderer, "RankedYou", { x, y, w: 16, h: 12 })) return;
  const { ctx } = renderer;
  const label = { x, y: y + 2, w: 16, h: 8 };
  ctx.fillStyle = "#000000";
  ctx.fillRect(label.x, label.y, label.w, label.h);
  drawYouLabel(ctx, label);
}

export function drawRankedFrame(renderer: CanvasRenderer, { panel, scroll }: RankedLadderLayout): void {
  if (drawStretched(renderer, "RankedFrame", panel)) return;
  const { ctx } = renderer;
  const { x, y, w, h } = panel;
  // The title is dark, so it needs a light band behind it.
  ctx.fillStyle = THEME.bg;
  ctx.fillRect(x, y, w, scroll.y - y);
  strokePixelRoundedRect(ctx, x, y, w, h, 1, THEME.border);
}
