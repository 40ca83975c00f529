import { darken, darkenBy, EMPTY, ERASE, outlineOf, type Tone } from "../drawing/tones";
import type { Stamp } from "./stamps";

/** Side of a sprite cell. Figures are composed with a margin around it, so parts can overhang until clipped. */
export const CELL = 16;
const MARGIN = 8;
const SIDE = CELL + 2 * MARGIN;
/** The fill leaves a one-pixel border for the outline. */
const FIRST = 1;
const LAST = CELL - 2;
/** The row that the feet stand on. */
export const FLOOR = LAST;

/** A working buffer of tones, addressed in cell coordinates. */
export type Figure = Uint8Array;

export function createFigure(): Figure {
  return new Uint8Array(SIDE * SIDE);
}

function indexOf(x: number, y: number): number {
  return (y + MARGIN) * SIDE + x + MARGIN;
}

function isInBounds(x: number, y: number): boolean {
  return x >= -MARGIN && y >= -MARGIN && x < CELL + MARGIN && y < CELL + MARGIN;
}

export function toneAt(figure: Figure, x: number, y: number): Tone {
  return isInBounds(x, y) ? (figure[indexOf(x, y)] ?? EMPTY) : EMPTY;
}

export function setTone(figure: Figure, x: number, y: number, tone: Tone): void {
  if (isInBounds(x, y)) figure[indexOf(x, y)] = tone;
}

/** Index offsets of the pixels below, right, left and above, in priority order for the outline colour. */
const NEIGHBOURS = [SIDE, 1, -1, -SIDE];

export interface PlaceOptions {
  /** Earlier parts that touch this one are darkened to this step of their ramp. */
  readonly ring?: number;
  /** Darkens the part itself by this many steps. */
  readonly shade?: number;
  /** Paints only over pixels that are already filled. */
  readonly inside?: boolean;
}

/** Draws a stamp with its top left corner at (left, top). */
export function place(
  figure: Figure,
  stamp: Stamp,
  left: number,
  top: number,
  options: PlaceOptions = {},
): void {
  const { ring, shade = 0, inside = false } = options;
  const covered: number[] = [];
  const tones: Tone[] = [];
  for (let row = 0; row < stamp.height; row++) {
    for (let column = 0; column < stamp.width; column++) {
      const tone = stamp.tones[row * stamp.width + column] ?? EMPTY;
      if (tone === EMPTY || !isInBounds(left + column, top + row)) continue;
      const index = indexOf(left + column, top + row);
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
      if (figure[indexOf(x, y)] === EMPTY) continue;
      first = Math.min(first, x);
      last = Math.max(last, x);
    }
  }
  return [first, last];
}

/** The horizontal shift that fits a figure into its cell. If it is too wide, the tail is clipped, not the face. */
export function fitOf([first, last]: readonly [number, number]): number {
  if (first < FIRST) return FIRST - first;
  return Math.max(Math.min(0, LAST - last), FIRST - first);
}

/** Shifts the figure, clips it to its cell and adds the outline. Returns the tones row by row. */
export function finish(figure: Figure, shift: number): Uint8Array {
  const clipped = createFigure();
  for (let y = FIRST; y <= LAST; y++)
    for (let x = FIRST; x <= LAST; x++) clipped[indexOf(x, y)] = toneAt(figure, x - shift, y);
  const cell = new Uint8Array(CELL * CELL);
  for (let y = 0; y < CELL; y++) {
    for (let x = 0; x < CELL; x++) {
      const index = indexOf(x, y);
      let tone = clipped[index] ?? EMPTY;
      for (const step of NEIGHBOURS) if (tone === EMPTY) tone = outlineOf(clipped[index + step] ?? EMPTY);
      cell[y * CELL + x] = tone;
    }
  }
  return cell;
}
