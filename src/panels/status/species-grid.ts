import type { SpeciesEntry } from "../../data/rosters";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawSilhouette } from "../../render/pictures/creature-sprites";
import { strokePixelRoundedRect } from "../../render/pixel-shapes";
import { clipped, drawCenteredFittedText, drawFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import type { LayoutRect } from "../../shared/rects";
import { drawContained, speciesCell } from "../panel-pictures";

/** A species that the creature's player collects. */
export interface GridTile {
  species?: SpeciesEntry;
  /** Else only its outline is shown. */
  isKnown: boolean;
  isOwned: boolean;
}

const COLUMNS = 4;
const GAP = 4;
const SMALLEST_TILE = 12;
const TITLE_HEIGHT = 13;
const BOTTOM = 3;

function tileSide(width: number): number {
  return Math.max(SMALLEST_TILE, Math.floor((width - (COLUMNS - 1) * GAP) / COLUMNS));
}

export function speciesGridHeight(count: number, width: number): number {
  const rows = Math.ceil(count / COLUMNS);
  return rows === 0 ? 0 : TITLE_HEIGHT + rows * (tileSide(width) + GAP) - GAP + BOTTOM;
}

/** How far below the grid's top a tile begins. */
export function speciesTileTop(index: number, width: number): number {
  return TITLE_HEIGHT + Math.floor(index / COLUMNS) * (tileSide(width) + GAP);
}

/** Draws a title with how many are owned, and all of them below it; tiles out of the view are left out. */
export function drawSpeciesGrid(
  renderer: CanvasRenderer,
  title: string,
  tiles: readonly GridTile[],
  { x, y, w }: Omit<LayoutRect, "h">,
  view: LayoutRect,
): void {
  const owned = tiles.filter(({ isOwned }) => isOwned).length;
  drawFittedText(renderer, `${title} ${owned}/${tiles.length}`, x, y, w);
  const side = tileSide(w);
  const left = x + Math.floor((w - COLUMNS * (side + GAP) + GAP) / 2);
  tiles.forEach((tile, index) => {
    const top = y + speciesTileTop(index, w);
    if (top >= view.y + view.h || top + side < view.y) return;
    drawTile(renderer, tile, { x: left + (index % COLUMNS) * (side + GAP), y: top, w: side, h: side });
  });
}

function drawTile(renderer: CanvasRenderer, { species, isKnown, isOwned }: GridTile, box: LayoutRect): void {
  const { ctx } = renderer;
  const { x, y, w, h } = box;
  ctx.fillStyle = isOwned ? "#eaf8f4" : "#f3f5f7";
  ctx.fillRect(x, y, w, h);
  strokePixelRoundedRect(ctx, x - 1, y - 1, w + 2, h + 2, 1, isOwned ? THEME.success : THEME.border);
  const sheet = species?.asset ? renderer.picture(`assets/${species.asset}`) : null;
  if (!species?.asset) {
    drawCenteredFittedText(renderer, "?", x, y + Math.floor((h - renderer.font.height) / 2) + 1, w);
  } else if (sheet) {
    const cell = speciesCell(sheet, species);
    clipped(ctx, box, () => {
      if (isKnown) drawContained(ctx, sheet, cell, box);
      else drawSilhouette(renderer, sheet, cell, box);
    });
  }
}
