import { clamp } from "../shared/numbers";
import type { LayoutRect } from "../shared/rects";

/** Fills a box with a corner radius of 1 or 2 pixels. Any other radius gives a plain rectangle. */
export function fillPixelRoundedRect(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  w: number,
  h: number,
  radius: number,
  colour: string,
): void {
  const [left, top, width, height] = [Math.floor(x), Math.floor(y), Math.floor(w), Math.floor(h)];
  const cut = radius === 1 || radius === 2 ? radius : 0;
  context.fillStyle = colour;
  for (let row = 0; row < cut; row += 1) {
    const inset = cut - row;
    context.fillRect(left + inset, top + row, width - 2 * inset, 1);
    context.fillRect(left + inset, top + height - 1 - row, width - 2 * inset, 1);
  }
  context.fillRect(left, top + cut, width, height - 2 * cut);
}

/** Draws the one-pixel outline that matches `fillPixelRoundedRect`. */
export function strokePixelRoundedRect(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  w: number,
  h: number,
  radius: number,
  colour: string,
): void {
  const [left, top, width, height] = [Math.floor(x), Math.floor(y), Math.floor(w), Math.floor(h)];
  const [right, bottom] = [left + width - 1, top + height - 1];
  const cut = radius === 1 || radius === 2 ? radius : 0;
  context.fillStyle = colour;
  context.fillRect(left + cut, top, width - 2 * cut, 1);
  context.fillRect(left + cut, bottom, width - 2 * cut, 1);
  context.fillRect(left, top + cut, 1, height - 2 * cut);
  context.fillRect(right, top + cut, 1, height - 2 * cut);
  // Radius 1 fills only the top-left inner corner; radius 2 fills all four.
  if (cut > 0) context.fillRect(left + 1, top + 1, 1, 1);
  if (cut < 2) return;
  context.fillRect(right - 1, top + 1, 1, 1);
  context.fillRect(left + 1, bottom - 1, 1, 1);
  context.fillRect(right - 1, bottom - 1, 1, 1);
}

/** Fills and outlines a rounded box. */
export function drawBox(
  context: CanvasRenderingContext2D,
  { x, y, w, h }: LayoutRect,
  radius: number,
  fill: string,
  border: string,
): void {
  fillPixelRoundedRect(context, x, y, w, h, radius, fill);
  strokePixelRoundedRect(context, x, y, w, h, radius, border);
}

const DIRECTIONS = { left: [-1, 0], right: [1, 0], up: [0, -1], down: [0, 1] } as const;

/** `x` and `y` are the middle of the base; `length` is the distance to the tip. */
export function drawTriangle(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  length: number,
  direction: keyof typeof DIRECTIONS,
  colour: string,
): void {
  const [stepX, stepY] = DIRECTIONS[direction];
  context.fillStyle = colour;
  for (let step = 0; step < length; step += 1) {
    const half = length - 1 - step;
    const [halfX, halfY] = stepX === 0 ? [half, 0] : [0, half];
    context.fillRect(x + stepX * step - halfX, y + stepY * step - halfY, 2 * halfX + 1, 2 * halfY + 1);
  }
}

/** Draws a paging arrow centred in a box: -1 points left, 1 right. */
export function drawArrow(
  context: CanvasRenderingContext2D,
  { x, y, w, h }: LayoutRect,
  direction: -1 | 1,
  colour: string,
): void {
  const base = x + Math.floor(w / 2) + (direction < 0 ? 1 : -2);
  drawTriangle(context, base, y + Math.floor(h / 2), 4, direction < 0 ? "left" : "right", colour);
}

/** Runs from red at 0% through yellow to green at 100%. */
export function getHeatColor(percentage: number): string {
  const warmth = clamp(percentage, 0, 100) / 50;
  const red = warmth < 1 ? 255 : 255 - Math.floor(187 * (warmth - 1));
  const green = warmth < 1 ? 68 + Math.floor(187 * warmth) : 255;
  return `rgb(${red}, ${green}, 68)`;
}

export function fillScreen(ctx: CanvasRenderingContext2D, colour: string): void {
  ctx.fillStyle = colour;
  ctx.fillRect(0, 0, ctx.canvas.width, ctx.canvas.height);
}
