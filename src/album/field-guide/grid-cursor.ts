import { clamp } from "../../shared/numbers";
import type { GridTile } from "./grid-layout";

/** Where the keyboard is: on the window's tabs, on the roster selector or on a tile. */
export type GridCursor = "tabs" | "rosters" | Pick<GridTile, "row" | "column">;

type Rows = readonly (readonly GridTile[])[];

const PAGE_ROWS = 10;

const ROW_STEPS: Readonly<Record<string, number>> = {
  ArrowUp: -1,
  ArrowDown: 1,
  PageUp: -PAGE_ROWS,
  PageDown: PAGE_ROWS,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

export const SIDE_STEPS: Readonly<Record<string, -1 | 1>> = { ArrowLeft: -1, ArrowRight: 1 };

export function tileAt(rows: Rows, cursor: GridCursor): GridTile | undefined {
  return typeof cursor === "object" ? rows[cursor.row]?.[cursor.column] : undefined;
}

/** Returns null for a key that does not move the cursor. */
export function moveCursor(rows: Rows, cursor: GridCursor, key: string): GridCursor | null {
  const tile = tileAt(rows, cursor);
  const sideStep = SIDE_STEPS[key];
  if (tile && sideStep) {
    const wrapped = rows[tile.row + sideStep]?.at(sideStep > 0 ? 0 : -1);
    return rows[tile.row]?.[tile.column + sideStep] ?? wrapped ?? tile;
  }
  const rowStep = ROW_STEPS[key];
  if (!rowStep) return null;
  // The selector and the tabs count as the two rows above the tiles.
  const from = tile?.row ?? (cursor === "rosters" ? -1 : -2);
  const row = clamp(from + rowStep, key === "ArrowUp" ? -2 : -1, rows.length - 1);
  if (row < 0) return row === -1 ? "rosters" : "tabs";
  return rows[row]?.[tile?.column ?? 0] ?? rows[row]?.at(-1) ?? cursor;
}
