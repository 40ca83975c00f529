import { clamp } from "../../../src/shared/numbers";
import { type Image, setPixel } from "../../drawing/image";
import type { Ramp } from "../../drawing/ramps";

/** A set of pixels of the 160 × 160 frame image. */
export type Region = (x: number, y: number) => boolean;

export const FRAME_SIZE = 160;

export const oval =
  (cx: number, cy: number, rx: number, ry = rx): Region =>
  (x, y) =>
    ((x - cx) / (rx + 0.4)) ** 2 + ((y - cy) / (ry + 0.4)) ** 2 <= 1;

export const box =
  (left: number, top: number, width: number, height: number, radius = 0): Region =>
  (x, y) => {
    const dx = Math.max(left + radius - x, x - (left + width - 1 - radius), 0);
    const dy = Math.max(top + radius - y, y - (top + height - 1 - radius), 0);
    return Math.hypot(dx, dy) <= radius + 0.4;
  };

function edgesOf(points: string): [x0: number, y0: number, x1: number, y1: number][] {
  const corners = points.split(" ").map((point) => point.split(",").map(Number));
  return corners.map(([x0 = 0, y0 = 0], index) => {
    const [x1 = 0, y1 = 0] = corners[(index + 1) % corners.length] ?? [];
    return [x0, y0, x1, y1];
  });
}

/** `points` is "x,y x,y …". */
export function polygon(points: string): Region {
  const edges = edgesOf(points);
  return (x, y) => {
    let isInside = false;
    for (const [x0, y0, x1, y1] of edges) {
      if (y0 > y !== y1 > y && x < x0 + ((y - y0) * (x1 - x0)) / (y1 - y0)) isInside = !isInside;
    }
    return isInside;
  };
}

/** A line through `points` with round ends. */
export function stroke(points: string, radius: number): Region {
  const edges = edgesOf(points).slice(0, -1);
  return (x, y) =>
    edges.some(([x0, y0, x1, y1]) => {
      const [dx, dy] = [x1 - x0, y1 - y0];
      const along = clamp(((x - x0) * dx + (y - y0) * dy) / (dx * dx + dy * dy), 0, 1);
      return Math.hypot(x - x0 - along * dx, y - y0 - along * dy) <= radius;
    });
}

/** A disc with `count` teeth or petals that reach `depth` pixels in and out. */
export const rosette =
  (cx: number, cy: number, radius: number, count: number, depth: number): Region =>
  (x, y) => {
    const wave = clamp(2 * Math.cos(count * Math.atan2(x - cx, cy - y)), -1, 1);
    return Math.hypot(x - cx, y - cy) <= radius + depth * wave;
  };

export const union =
  (...regions: Region[]): Region =>
  (x, y) =>
    regions.some((region) => region(x, y));

export const without =
  (region: Region, hole: Region): Region =>
  (x, y) =>
    region(x, y) && !hole(x, y);

/** Repeats the left half of the image on the right. */
export const mirrored =
  (region: Region): Region =>
  (x, y) =>
    region(Math.min(x, FRAME_SIZE - 1 - x), y);

/** A pattern painted on a piece, in another material. */
export type Decal = readonly [Region, Ramp];

/** Draws a region as an outlined, bevelled piece that is lit from the upper left. */
export function drawPiece(
  image: Image,
  region: Region,
  ramp: Ramp,
  bevel = 1,
  decals: readonly Decal[] = [],
): void {
  const mask = Uint8Array.from({ length: FRAME_SIZE ** 2 }, (_, index) =>
    Number(region(index % FRAME_SIZE, Math.floor(index / FRAME_SIZE))),
  );
  // The outermost pixels are left for the outline.
  const has: Region = (x, y) =>
    Math.min(x, y) > 0 && Math.max(x, y) < FRAME_SIZE - 1 && mask[y * FRAME_SIZE + x] === 1;

  function toneAt(x: number, y: number): keyof Ramp {
    if (!has(x + bevel, y) || !has(x, y + bevel)) return "dark";
    if (bevel > 1 && (!has(x - 1, y) || !has(x, y - 1))) return "highlight";
    return has(x - bevel, y) && has(x, y - bevel) ? "mid" : "light";
  }

  for (let y = 0; y < FRAME_SIZE; y++) {
    for (let x = 0; x < FRAME_SIZE; x++) {
      if (has(x, y)) {
        const material = decals.findLast(([covers]) => covers(x, y))?.[1] ?? ramp;
        setPixel(image, x, y, material[toneAt(x, y)]);
      } else if (has(x - 1, y) || has(x + 1, y) || has(x, y - 1) || has(x, y + 1)) {
        setPixel(image, x, y, ramp.outline);
      }
    }
  }
}
