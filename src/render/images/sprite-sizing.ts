import type { RosterSettings } from "../../data/rosters";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";

type Clip = Partial<Pick<LayoutRect, "w" | "h">> | null | undefined;
type SpriteUi = RosterSettings["ui"];

const CELL = 16;
/** Max size of a pet, as a fraction of the screen's shorter side. */
const MAX_SCREEN_RATIO = 0.58;

/** Returns the size of one cell, even if the clip is a strip of three or more cells. */
export function spriteClipSize(clip: Clip, ui?: SpriteUi): number {
  const base = cellSize(ui);
  const single = (side = base) =>
    side >= 3 * base && side % base === 0 ? base : Math.max(1, Math.floor(side));
  return Math.max(single(clip?.w), single(clip?.h));
}

export interface SpriteDisplay {
  clip?: Clip;
  ui?: SpriteUi;
  width: number;
  height: number;
  scale?: number;
  maxRatio?: number;
}

/** Returns the drawn size of a pet on a screen of this size. */
export function spriteDisplaySize(display: SpriteDisplay): number {
  const { clip, ui, width, height, maxRatio = MAX_SCREEN_RATIO } = display;
  const scale = Math.max(1, display.scale || ui?.scale || 1);
  const limit = Math.max(1, Math.floor(Math.min(width, height) * maxRatio));
  return Math.min(limit, Math.max(cellSize(ui) * scale, spriteClipSize(clip, ui)));
}

export interface SpriteBoxOptions {
  x?: number;
  y?: number;
  width?: number;
  height?: number;
  scale?: number;
  allowDownscale?: boolean;
}

/**
 * Centres a cell in a box, scaled by a whole factor to keep pixels even. Without `allowDownscale` it
 * overflows the box rather than shrinking.
 */
export function spriteDrawBox(
  renderer: Pick<CanvasRenderer, "activeRosterSettings" | "bufferCanvas">,
  clip: Clip,
  options: SpriteBoxOptions = {},
): { drawSize: number; dx: number; dy: number } {
  const { x = 0, y = 0, width = 32, height = 32, scale = 2, allowDownscale = false } = options;
  const ui = renderer.activeRosterSettings?.settings?.ui;
  const limit = Math.max(1, Math.floor(Math.min(width, height)));
  const cell = spriteClipSize(clip, ui);
  const { width: screenWidth, height: screenHeight } = renderer.bufferCanvas;
  const wanted = spriteDisplaySize({
    clip,
    ui,
    width: screenWidth,
    height: screenHeight,
    scale,
    maxRatio: 1,
  });
  const size = Math.min(wanted, limit);
  const unit = allowDownscale ? Math.max(1, ui?.spriteSize || CELL) : cell;
  const whole = Math.floor(size / unit) * unit;
  const drawSize = allowDownscale ? whole || size : Math.max(cell, whole);
  return {
    drawSize,
    dx: Math.floor(x + (width - drawSize) / 2),
    dy: Math.floor(y + (height - drawSize) / 2),
  };
}

function cellSize(ui: SpriteUi): number {
  return Math.max(CELL, ui?.spriteSize || CELL);
}
