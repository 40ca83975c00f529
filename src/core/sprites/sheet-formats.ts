/*
 * Works out how a sprite sheet is divided into cells. Detection maps pixel dimensions to a format
 * name, and a table maps that name to a function that builds the grid from the image size.
 * spriteCellRect combines the grid with a cell number to give the rectangle to draw from. Nothing
 * is cached, so each call reflects the size passed in.
 */
import type { SpriteFormat } from "../../data/sprites";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";

/** A loaded image, or stored metadata with its size. */
export interface SheetSize {
  naturalWidth?: number;
  naturalHeight?: number;
  width?: number;
  height?: number;
}

type Sheet = SheetSize | null | undefined;

/**
 * The step is the distance between the origins of neighbouring cells. It exceeds the cell size
 * where there are gaps: GGG has 16-pixel cells every 19 pixels.
 */
export interface SpriteGrid {
  format: string;
  cellWidth: number;
  cellHeight: number;
  stepX: number;
  stepY: number;
  offsetX: number;
  offsetY: number;
  columns: number;
  rows: number;
}

export const SPRITE_CELL_SIZE = 16;
const LARGE_CELL_SIZE = 48;
/** These sheets have twelve square cells in a line, at any scale. */
const TWELVE_CELLS = 12;

/** Formats that are recognised by their exact size. */
const FORMAT_BY_SIZE: Readonly<Record<string, SpriteFormat>> = {
  "32×80": "Actor2x5",
  "77×58": "GGG",
  "48×64": "Tortoiseshell",
  "16×16": "BAZOK",
};
/**
 * Applies to both sides at once, so a 48 × 16 sheet is still treated as a strip.
 */
const MAX_STATIC_IMAGE_SIZE = 40;

/** Detects a sheet's format from its dimensions. */
export function detectSpriteFormat(image: Sheet): SpriteFormat {
  const [width, height] = [imageWidth(image), imageHeight(image)];
  // An image without a known size gets the default format, which also keeps zero out of the ratios
  // below.
  if (!width || !height) return "BAZOK";
  // Exact sizes go first, because 16 × 16 would otherwise pass as a StaticImage.
  const known = FORMAT_BY_SIZE[`${width}×${height}`];
  if (known) return known;
  if (width <= MAX_STATIC_IMAGE_SIZE && height <= MAX_STATIC_IMAGE_SIZE) return "StaticImage";
  // Must precede the twelve-cell test: a 576 × 48 sheet also has a ratio of 12 and would be taken
  // for QUACHorizontal.
  if (height === LARGE_CELL_SIZE && width % LARGE_CELL_SIZE === 0) return "BAZOK48";
  if (isAboutTwelve(width / height)) return "QUACHorizontal";
  if (isAboutTwelve(height / width)) return "QUACVertical";
  // Reached after the ratio tests, so a 16 × 192 sheet is already QUACVertical, while 16 × 240
  // with its ratio of 15 arrives here.
  if (width === SPRITE_CELL_SIZE) return "BAZOKVertical";
  return height % SPRITE_CELL_SIZE === 0 ? "BAZOK" : "StaticImage";
}

function isAboutTwelve(ratio: number): boolean {
  // The tolerance admits sheets a few pixels off: 290 × 24 has a ratio of about 12.08.
  return Math.abs(ratio - TWELVE_CELLS) <= 0.5;
}

function imageWidth(image: Sheet): number {
  // Uses || so that a natural width of 0, as on an image that has not loaded, falls through to the
  // plain width.
  return image?.naturalWidth || image?.width || 0;
}

function imageHeight(image: Sheet): number {
  return image?.naturalHeight || image?.height || 0;
}

type GridOf = (image: Sheet) => SpriteGrid;

const strip16: GridOf = (image) => strip("BAZOK", SPRITE_CELL_SIZE, 15, image);

/**
 * The grid may carry another format name than the one asked for: QUAC returns a QUACHorizontal
 * grid.
 */
const GRIDS: ReadonlyMap<string, GridOf> = new Map<SpriteFormat, GridOf>([
  ["BAZOK", strip16],
  ["BAZOK48", (image) => strip("BAZOK48", LARGE_CELL_SIZE, TWELVE_CELLS, image)],
  ["BAZWEN", (image) => strip("BAZWEN", LARGE_CELL_SIZE, TWELVE_CELLS, image)],
  ["ZURGO", (image) => strip("ZURGO", LARGE_CELL_SIZE, TWELVE_CELLS, image)],
  ["BAZOKVertical", verticalStrip],
  ["QUACHorizontal", twelveColumns],
  ["QUAC", twelveColumns],
  ["QUACVertical", twelveRows],
  ["Actor2x5", () => grid("Actor2x5", SPRITE_CELL_SIZE, 2, 5)],
  ["GGG", () => ({ ...grid("GGG", SPRITE_CELL_SIZE, 4, 3), stepX: 19, stepY: 19, offsetX: 2, offsetY: 2 })],
  ["Tortoiseshell", () => grid("Tortoiseshell", SPRITE_CELL_SIZE, 3, 4)],
  ["StaticImage", wholeImage],
]);

/** Returns the cell grid of a sheet; an unknown format is treated as a 16-pixel strip. */
export function spriteGridForFormat(format: string, image?: Sheet): SpriteGrid {
  return (GRIDS.get(format) ?? strip16)(image);
}

/**
 * Cells touch each other and start at the corner; GGG overrides the steps and offsets afterwards.
 */
function grid(format: SpriteFormat, cell: number, columns: number, rows: number): SpriteGrid {
  const sizes = { cellWidth: cell, cellHeight: cell, stepX: cell, stepY: cell };
  return { format, ...sizes, offsetX: 0, offsetY: 0, columns, rows };
}

function strip(format: SpriteFormat, cell: number, cellsWithoutImage: number, image: Sheet): SpriteGrid {
  // The fallback count is for a missing image. An image object without a size counts as width 0
  // and gets a single cell.
  return grid(format, cell, image ? cellsIn(imageWidth(image), cell) : cellsWithoutImage, 1);
}

function verticalStrip(image: Sheet): SpriteGrid {
  // Twelve rows are enough for the vertical strip's animations, whose highest cell is 11.
  const rows = image ? cellsIn(imageHeight(image), SPRITE_CELL_SIZE) : TWELVE_CELLS;
  return grid("BAZOKVertical", SPRITE_CELL_SIZE, 1, rows);
}

function cellsIn(length: number, cell: number): number {
  // Drops an incomplete cell at the end, so 50 pixels hold three 16-pixel cells. The minimum of 1
  // keeps the highest cell number from falling below 0.
  return Math.max(1, Math.floor(length / cell));
}

function twelveColumns(image: Sheet): SpriteGrid {
  // The cell size comes from the width, so scaled sheets work. A width under 6 rounds to 0, and
  // the height or the standard size is used instead.
  const cell = Math.round(imageWidth(image) / TWELVE_CELLS) || imageHeight(image) || SPRITE_CELL_SIZE;
  return grid("QUACHorizontal", cell, TWELVE_CELLS, 1);
}

function twelveRows(image: Sheet): SpriteGrid {
  const cell = Math.round(imageHeight(image) / TWELVE_CELLS) || imageWidth(image) || SPRITE_CELL_SIZE;
  return grid("QUACVertical", cell, 1, TWELVE_CELLS);
}

function wholeImage(image: Sheet): SpriteGrid {
  const cellWidth = imageWidth(image) || SPRITE_CELL_SIZE;
  const cellHeight = imageHeight(image) || SPRITE_CELL_SIZE;
  const single = grid("StaticImage", SPRITE_CELL_SIZE, 1, 1);
  // The cell is the whole picture, which need not be square, so both sizes and steps replace those
  // of the standard grid.
  return { ...single, cellWidth, cellHeight, stepX: cellWidth, stepY: cellHeight };
}

/** Returns a cell's source rectangle; an out-of-range index is clamped. */
export function spriteCellRect(format: string, index: number, image?: Sheet): LayoutRect {
  const cells = spriteGridForFormat(format, image);
  // Cells are numbered row by row from 0. In the four-column GGG grid, cell 6 is column 2 of row
  // 1, at x = 40 and y = 21.
  const cell = clamp(index, 0, cells.columns * cells.rows - 1);
  return {
    x: cells.offsetX + (cell % cells.columns) * cells.stepX,
    y: cells.offsetY + Math.floor(cell / cells.columns) * cells.stepY,
    w: cells.cellWidth,
    h: cells.cellHeight,
  };
}
