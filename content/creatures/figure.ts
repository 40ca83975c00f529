import { darken, darkenBy, EMPTY, ERASE, outlineOf, type Tone } from "../drawing/tones";
import type { Stamp } from "./stamps";

/** A cell is composed on a larger ground, so that parts may hang over its edges before they are cut. */
export const CELL = 16;
const MARGIN = 8;
const SIDE = CELL + 2 * MARGIN;
/** The fill keeps one pixel of the cell free on every side for the outline. */
const FIRST = 1;
const LAST = CELL - 2;
/** The lowest row of a figure: feet stand here. */
export const FLOOR = LAST;

/** Tones of a creature in the making, addressed in the coordinates of its cell. */
export type Figure = Uint8Array;

export function createFigure(): Figure {
  return new Uint8Array(SIDE * SIDE);
}

function placeOf(x: number, y: number): number {
  return (y + MARGIN) * SIDE + x + MARGIN;
}

function isOnGround(x: number, y: number): boolean {
  return x >= -MARGIN && y >= -MARGIN && x < CELL + MARGIN && y < CELL + MARGIN;
}

export function toneAt(figure: Figure, x: number, y: number): Tone {
  return isOnGround(x, y) ? (figure[placeOf(x, y)] ?? EMPTY) : EMPTY;
}

export function setTone(figure: Figure, x: number, y: number, tone: Tone): void {
  if (isOnGround(x, y)) figure[placeOf(x, y)] = tone;
}

/** Steps to the pixels below, right, left and above, in the order in which an outline takes its colour. */
const NEIGHBOURS = [SIDE, 1, -1, -SIDE];

export interface Placing {
  /** Earlier parts that touch this one are darkened to this step of their ramp. */
  readonly ring?: number;
  /** Draws the part itself darker by so many steps. */
  readonly shade?: number;
  /** Paints only where the figure is filled already. */
  readonly inside?: boolean;
}

/** Draws a stamp with its top left corner at (left, top). */
export function place(figure: Figure, stamp: Stamp, left: number, top: number, how: Placing = {}): void {
  const { ring, shade = 0, inside = false } = how;
  const covered: number[] = [];
  const tones: Tone[] = [];
  for (let row = 0; row < stamp.height; row++) {
    for (let column = 0; column < stamp.width; column++) {
      const tone = stamp.tones[row * stamp.width + column] ?? EMPTY;
      if (tone === EMPTY || !isOnGround(left + column, top + row)) continue;
      const index = placeOf(left + column, top + row);
      if (inside && figure[index] === EMPTY) continue;
      covered.push(index);
      tones.push(tone === ERASE ? EMPTY : darkenBy(tone, shade));
    }
  }
  if (ring !== undefined)
    for (const index of covered)
      for (const step of NEIGHBOURS) figure[index + step] = darken(figure[index + step] ?? EMPTY, ring);
  for (const [at, index] of covered.entries()) figure[index] = tones[at] ?? EMPTY;
}

/** First and last filled column. */
export function extentOf(figure: Figure): readonly [number, number] {
  let first = CELL + MARGIN;
  let last = -MARGIN;
  for (let y = FIRST; y <= LAST; y++) {
    for (let x = -MARGIN; x < CELL + MARGIN; x++) {
      if (figure[placeOf(x, y)] === EMPTY) continue;
      first = Math.min(first, x);
      last = Math.max(last, x);
    }
  }
  return [first, last];
}

/** How far a figure moves sideways to fit its cell; the face at the left survives, the tail may lose a pixel. */
export function fitOf([first, last]: readonly [number, number]): number {
  if (first < FIRST) return FIRST - first;
  return Math.max(Math.min(0, LAST - last), FIRST - first);
}

/** Cuts the figure to its cell, moved sideways, and closes it with an outline. Gives the tones row by row. */
export function finish(figure: Figure, shift: number): Uint8Array {
  const cut = createFigure();
  for (let y = FIRST; y <= LAST; y++)
    for (let x = FIRST; x <= LAST; x++) cut[placeOf(x, y)] = toneAt(figure, x - shift, y);
  const cell = new Uint8Array(CELL * CELL);
  for (let y = 0; y < CELL; y++) {
    for (let x = 0; x < CELL; x++) {
      const index = placeOf(x, y);
      let tone = cut[index] ?? EMPTY;
      for (const step of NEIGHBOURS) if (tone === EMPTY) tone = outlineOf(cut[index + step] ?? EMPTY);
      cell[y * CELL + x] = tone;
    }
  }
  return cell;
}
