/*
 * Draws species tiles in rows of four under a title with an owned count, and tells callers how
 * tall that grid will be. Tile size follows from the width alone, and height, offsets and drawing
 * use the same calculation, so callers must measure with the width they draw with. Ownership sets
 * a tile's colours, while knowledge decides between picture and silhouette.
 */
import type { SpeciesEntry } from "../../data/rosters";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawSilhouette } from "../../render/images/pet-sprites";
import { strokePixelRoundedRect } from "../../render/pixel-shapes";
import { clipped, drawCenteredFittedText, drawFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import type { LayoutRect } from "../../shared/rects";
import { drawImageContain, speciesCell } from "../panel-images";

export interface GridTile {
  species?: SpeciesEntry;
  /** Unknown species are drawn as silhouettes. */
  isKnown: boolean;
  isOwned: boolean;
}

const COLUMNS = 4;
const GAP = 4;
const MIN_TILE_SIZE = 12;
const TITLE_HEIGHT = 13;
const BOTTOM = 3;

function tileSide(width: number): number {
  return Math.max(MIN_TILE_SIZE, Math.floor((width - (COLUMNS - 1) * GAP) / COLUMNS));
}

export function speciesGridHeight(count: number, width: number): number {
  const rows = Math.ceil(count / COLUMNS);
  // At a width of 82, tiles are floor((82 - 12) / 4) = 17 wide. Five of them take two rows: 13 + 2
  // * 21 - 4 + 3 = 54. An empty grid takes no room, not even for its title.
  return rows === 0 ? 0 : TITLE_HEIGHT + rows * (tileSide(width) + GAP) - GAP + BOTTOM;
}

/** Returns a tile's offset from the top of the grid. */
function speciesTileTop(index: number, width: number): number {
  return TITLE_HEIGHT + Math.floor(index / COLUMNS) * (tileSide(width) + GAP);
}

/** Draws a title with the owned count, then the tiles. Tiles outside `view` are skipped. */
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
  // Splits the pixels lost to rounding: at a width of 82 the four tiles and their gaps take 80, so
  // the row starts 1 pixel in.
  const left = x + Math.floor((w - COLUMNS * (side + GAP) + GAP) / 2);
  tiles.forEach((tile, index) => {
    const top = y + speciesTileTop(index, w);
    // A tile that ends exactly at the viewport's top is still drawn, since its frame reaches one
    // pixel further down.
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
  const sheet = species?.asset ? renderer.image(`assets/${species.asset}`) : null;
  // A species without an asset gets a question mark. One whose sheet is not available shows just
  // the coloured box.
  if (!species?.asset) {
    drawCenteredFittedText(renderer, "?", x, y + Math.floor((h - renderer.font.height) / 2) + 1, w);
  } else if (sheet) {
    const cell = speciesCell(sheet, species);
    clipped(ctx, box, () => {
      if (isKnown) drawImageContain(ctx, sheet, cell, box);
      else drawSilhouette(renderer, sheet, cell, box);
    });
  }
}
