import type { RosterSettings } from "../../data/rosters";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";

type Clip = Partial<Pick<LayoutRect, "w" | "h">> | null | undefined;
type SpriteUi = RosterSettings["ui"];

const CELL = 16;
/** The most that a creature takes of the screen's shorter side. */
const MOST_OF_SCREEN = 0.58;

/** The side of one cell; a strip of three or more cells that was passed for one counts as one. */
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

/** The side of a creature on a screen of this size. */
export function spriteDisplaySize(display: SpriteDisplay): number {
  const { clip, ui, width, height, maxRatio = MOST_OF_SCREEN } = display;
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
 * Fits a cell into a box: in whole multiples of its size, so that its pixels stay even, and centred. Unless it may
 * be shrunk it keeps its own size and rather leaves the box.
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
