import type { Glyph } from "./glyphs";

export interface Point {
  x: number;
  y: number;
}

/** The edges of a pixel, clockwise on screen, relative to its top left corner. */
const PIXEL_EDGES = [
  { from: { x: 0, y: 0 }, to: { x: 1, y: 0 }, beside: { x: 0, y: -1 } },
  { from: { x: 1, y: 0 }, to: { x: 1, y: 1 }, beside: { x: 1, y: 0 } },
  { from: { x: 1, y: 1 }, to: { x: 0, y: 1 }, beside: { x: 0, y: 1 } },
  { from: { x: 0, y: 1 }, to: { x: 0, y: 0 }, beside: { x: -1, y: 0 } },
] as const;

/** Traces a glyph's contours. Merging the pixels avoids visible seams between them at any font size. */
export function outlineGlyph(glyph: Glyph): Point[][] {
  const isInk = (x: number, y: number) => glyph[y]?.[x] === "#";
  const key = ({ x, y }: Point) => `${x},${y}`;
  /** Unvisited edges: their end points by start corner. */
  const edgesFrom = new Map<string, Point[]>();
  const starts: Point[] = [];
  glyph.forEach((row, y) => {
    [...row].forEach((_, x) => {
      if (!isInk(x, y)) return;
      for (const { from, to, beside } of PIXEL_EDGES) {
        if (isInk(x + beside.x, y + beside.y)) continue;
        const start = { x: x + from.x, y: y + from.y };
        starts.push(start);
        edgesFrom.set(key(start), [...(edgesFrom.get(key(start)) ?? []), { x: x + to.x, y: y + to.y }]);
      }
    });
  });

  const outlines: Point[][] = [];
  for (const start of starts) {
    const outline: Point[] = [];
    let corner = edgesFrom.get(key(start))?.pop();
    while (corner) {
      outline.push(corner);
      corner = edgesFrom.get(key(corner))?.pop();
    }
    if (outline.length > 0) outlines.push(outline.filter((point, place) => isCorner(outline, point, place)));
  }
  return outlines;
}

function isCorner(outline: readonly Point[], point: Point, place: number): boolean {
  const before = outline.at(place - 1) ?? point;
  const after = outline[(place + 1) % outline.length] ?? point;
  return (before.x !== point.x || point.x !== after.x) && (before.y !== point.y || point.y !== after.y);
}
