import type { LayoutRect } from "../../shared/rects";

/** One character of a sheet. It spans the sheet's full height. */
export interface Glyph {
  x: number;
  width: number;
  /** The distance to the next character. */
  advance: number;
  /** Bounds of the visible pixels; null for a blank glyph. */
  ink: LayoutRect | null;
}

/** RGBA bytes, row by row. */
export interface PixelData {
  readonly width: number;
  readonly height: number;
  readonly data: ArrayLike<number>;
}

const DEFAULT_GLYPH_WIDTH = 6;

/**
 * Cuts a one-row sheet into glyphs. A column is a separator if its top pixel matches the sheet's first pixel.
 * The space is half the mean glyph width.
 */
export function cutGlyphs(sheet: PixelData, characters: readonly string[]): Map<string, Glyph> {
  const runs: { x: number; width: number }[] = [];
  let start = 1;
  for (let x = 1; x <= sheet.width; x += 1) {
    if (x < sheet.width && !isSeparator(sheet, x)) continue;
    if (x > start) runs.push({ x: start, width: x - start });
    start = x + 1;
  }

  const total = runs.reduce((sum, { width }) => sum + width, 0);
  const mean = runs.length > 0 ? Math.floor(total / runs.length) : DEFAULT_GLYPH_WIDTH;
  const space = Math.max(1, Math.floor(mean / 2));
  const glyphs = new Map<string, Glyph>();
  runs.slice(0, characters.length).forEach(({ x, width }, index) => {
    const ink = inkBounds(sheet, x, width);
    glyphs.set(characters[index] ?? "", { x, width, advance: width, ink });
  });
  return glyphs.set(" ", { x: 0, width: space, advance: space, ink: null });
}

export interface CellMetrics {
  cellWidth: number;
  letterSpacing: number;
  spaceWidth: number;
}

/** Cuts a row of fixed-width cells into glyphs. */
export function cutCells(
  sheet: PixelData,
  characters: readonly string[],
  { cellWidth, letterSpacing, spaceWidth }: CellMetrics,
): Map<string, Glyph> {
  const glyphs = new Map<string, Glyph>();
  characters.forEach((character, index) => {
    const x = index * cellWidth;
    const ink = inkBounds(sheet, x, cellWidth);
    glyphs.set(character, { x, width: cellWidth, advance: cellWidth + letterSpacing, ink });
  });
  return glyphs.set(" ", { x: 0, width: spaceWidth, advance: spaceWidth, ink: null });
}

function isSeparator({ data }: PixelData, x: number): boolean {
  return [0, 1, 2, 3].every((channel) => data[x * 4 + channel] === data[channel]);
}

function inkBounds(
  { width: sheetWidth, height, data }: PixelData,
  left: number,
  width: number,
): LayoutRect | null {
  let [minX, minY, maxX, maxY] = [width, height, -1, -1];
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      if (!data[(y * sheetWidth + left + x) * 4 + 3]) continue;
      minX = Math.min(minX, x);
      maxX = Math.max(maxX, x);
      minY = Math.min(minY, y);
      maxY = y;
    }
  }
  return maxX < 0 ? null : { x: minX, y: minY, w: maxX - minX + 1, h: maxY - minY + 1 };
}
