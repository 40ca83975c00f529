/*
 * Computes where the headers, tiles, roster selector and variant dots lie, as plain rectangles and
 * without drawing. The whole grid is placed once in unscrolled coordinates, and the part in view
 * is then derived for a given scroll offset, so scrolling needs no new layout. The selector takes
 * the offset directly, and the dots follow from the tile they are given.
 */
import type { FieldGuideSlot } from "../../core/field-guide/slots";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { FieldGuideState } from "./guide-state";

export const COLUMNS = 4;
const TITLE_BAND = 12;
const ROSTER_BAND = 13;
const PROGRESS_BAND = 10;
const SCROLLBAR_BAND = 4;
const GAP = 4;
const HEADER_HEIGHT = 10;
const MIN_TILE = 12;
const MAX_TILE = 18;
const MAX_DOTS = 4;
const DOT_PITCH = 3;

export const PROGRESS_TOP = TITLE_BAND + ROSTER_BAND + 1;

export interface GridTile extends LayoutRect {
  slot: FieldGuideSlot;
  row: number;
  column: number;
}

export interface GridHeader extends LayoutRect {
  label: string;
}

/** Positions are on the screen, before scrolling. */
export interface GridLayout {
  headers: GridHeader[];
  rows: GridTile[][];
  totalHeight: number;
}

export function gridLayout(
  { sections, showOverallProgress }: Pick<FieldGuideState, "sections" | "showOverallProgress">,
  content: LayoutRect,
): GridLayout {
  const usable = content.w - SCROLLBAR_BAND;
  // A content 86 wide has 82 usable, so a tile is floor((82 - 12) / 4) = 17 wide and the pitch is
  // 21. Four tiles with three gaps take 80, and the centring in left splits the 2 pixels that
  // remain.
  const size = clamp(Math.floor((usable - (COLUMNS - 1) * GAP) / COLUMNS), MIN_TILE, MAX_TILE);
  const pitch = size + GAP;
  const left = content.x + 1 + Math.floor((usable - COLUMNS * pitch + GAP) / 2);
  const headers: GridHeader[] = [];
  const rows: GridTile[][] = [];
  let y = content.y + TITLE_BAND + ROSTER_BAND + (showOverallProgress ? PROGRESS_BAND : 0) + GAP;
  for (const { label, slots } of sections) {
    headers.push({ label, x: content.x + 2, y, w: usable - 3, h: HEADER_HEIGHT });
    y += HEADER_HEIGHT;
    for (let first = 0; first < slots.length; first += COLUMNS, y += pitch) {
      // The length is read before the push, so row is the tile's index in rows across all
      // sections, which the cursor needs to find neighbours. Five slots make a row of four and a
      // row of one.
      const place = { row: rows.length, y: y + GAP, w: size, h: size };
      const members = slots.slice(first, first + COLUMNS);
      rows.push(members.map((slot, column) => ({ ...place, slot, column, x: left + column * pitch })));
    }
  }
  // At least the height of the view, so a short grid never gives a negative scroll range.
  return { headers, rows, totalHeight: Math.max(content.h, y - content.y) };
}

/** The headers and tiles that overlap the viewport, at their scrolled positions. */
export function gridPlacement({ headers, rows }: GridLayout, content: LayoutRect, scrollY: number) {
  // A rectangle that only touches an edge counts as visible. A row is judged by its first tile,
  // since its tiles share y and height.
  const isVisible = ({ y, h }: LayoutRect) =>
    y + h - scrollY >= content.y && y - scrollY <= content.y + content.h;
  const scrolled = <Rect extends LayoutRect>(rect: Rect): Rect => ({ ...rect, y: rect.y - scrollY });
  return {
    headers: headers.filter(isVisible).map(scrolled),
    tiles: rows.filter(([first]) => first && isVisible(first)).flatMap((row) => row.map(scrolled)),
  };
}

export function rosterBarLayout(content: LayoutRect, scrollY: number) {
  const x = content.x + 1;
  const y = content.y + TITLE_BAND + 2 - scrollY;
  const width = content.w - 6;
  return {
    prev: { x: x + 2, y, w: 12, h: 10 },
    label: { x: x + 17, y, w: width - 35, h: 10 },
    next: { x: x + width - 15, y, w: 12, h: 10 },
  };
}

/** A tile with its one-pixel frame. */
export function tileFrame({ x, y, w, h }: LayoutRect): LayoutRect {
  return { x: x - 1, y: y - 1, w: w + 2, h: h + 2 };
}

/** One dot for each of the first variants; none for a species that only one roster has. */
export function variantDots({ slot, x, y, w }: GridTile): { dot: LayoutRect; hit: LayoutRect }[] {
  const count = Math.min(slot.variants.length, MAX_DOTS);
  // Three dots in a tile 17 wide start at floor((17 - 9 + 1) / 2) = 4. A hit area is 4 wide at a
  // pitch of 3, so neighbours overlap by a pixel and the caller has to pick one.
  const left = x + Math.max(1, Math.floor((w - count * DOT_PITCH + 1) / 2));
  return Array.from({ length: count > 1 ? count : 0 }, (_, index) => ({
    dot: { x: left + index * DOT_PITCH, y: y + 1, w: 2, h: 1 },
    hit: { x: left + index * DOT_PITCH - 1, y, w: 4, h: 3 },
  }));
}
