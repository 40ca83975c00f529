/*
 * Rasterises simple shapes into an image: the filled shapes row by row through `fillRect`, lines
 * pixel by pixel.
 */
import { type Colour, fillRect, type Image, setPixel } from "./image";

export function fillEllipse(image: Image, x: number, y: number, rx: number, ry: number, value: Colour): void {
  for (let row = Math.ceil(y - ry); row <= y + ry; row++) {
    // The extra 0.5 keeps the root's argument positive, so the top and bottom rows still get some
    // width.
    const half = rx * Math.sqrt(1 - ((row - y) / (ry + 0.5)) ** 2);
    const left = Math.round(x - half);
    fillRect(image, left, row, Math.round(x + half) - left + 1, 1, value);
  }
}

export function drawLine(image: Image, x0: number, y0: number, x1: number, y1: number, value: Colour): void {
  // At least 1, so that a line whose ends coincide does not divide by zero.
  const steps = Math.max(Math.abs(x1 - x0), Math.abs(y1 - y0), 1);
  for (let step = 0; step <= steps; step++) {
    const [x, y] = [x0 + ((x1 - x0) * step) / steps, y0 + ((y1 - y0) * step) / steps];
    setPixel(image, Math.round(x), Math.round(y), value);
  }
}

/** Fills a rounded rectangle; `corner` is the radius. */
export function fillRounded(
  image: Image,
  x: number,
  y: number,
  w: number,
  h: number,
  corner: number,
  value: Colour,
): void {
  for (let row = 0; row < h; row++) {
    const fromEdge = Math.min(row, h - 1 - row);
    // With `corner` 2, row 0 gives 2 - √(4 - 2.25) ≈ 0.68, so an inset of 1; row 1 gives 0.
    const inset =
      fromEdge < corner ? Math.round(corner - Math.sqrt(corner ** 2 - (corner - fromEdge - 0.5) ** 2)) : 0;
    fillRect(image, x + inset, y + row, w - inset * 2, 1, value);
  }
}
