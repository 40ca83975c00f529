import { spriteCellRect } from "../../src/core/sprites/sheet-formats";
import { createImage, type Image, stamp } from "../drawing/image";

interface GridLayout {
  readonly width: number;
  readonly height: number;
  /** For each frame of the grid, the cell of a sprite sheet that has its pose. */
  readonly cells: readonly number[];
}

/** The sheet formats that are grids instead of strips. */
export const GRID_LAYOUTS = {
  GGG: { width: 77, height: 58, cells: [0, 1, 8, 2, 10, 3, 6, 7, 13, 14, 11, 12] },
  Actor2x5: { width: 32, height: 80, cells: [0, 1, 0, 1, 6, 7, 11, 12, 13, 14] },
  Tortoiseshell: { width: 48, height: 64, cells: [0, 1, 8, 10, 11, 12, 6, 2, 3, 13, 14, 7] },
} as const satisfies Record<string, GridLayout>;

/** The sheet cell for each frame number of the crossover scenes: idle, run, threaten, leap, beaten, dead. */
export const STORY_CELLS = [0, 1, 0, 1, 3, 7, 6, 7, 13, 14, 11, 12] as const;

export type GridFormat = keyof typeof GRID_LAYOUTS;

export function isGridFormat(format: string | undefined): format is GridFormat {
  return format !== undefined && Object.hasOwn(GRID_LAYOUTS, format);
}

/** Places frames where the game cuts them from a sheet of this format. */
export function packGrid(format: GridFormat, frames: readonly Image[]): Image {
  const sheet = createImage(GRID_LAYOUTS[format].width, GRID_LAYOUTS[format].height);
  frames.forEach((frame, index) => {
    const { x, y } = spriteCellRect(format, index);
    stamp(sheet, frame, x, y);
  });
  return sheet;
}
