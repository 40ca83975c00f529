import { detectSpriteFormat, spriteCellRect } from "../../core/sprites/sheet-formats";
import type { LayoutRect } from "../../shared/rects";
import type { LoadedImage } from "./assets";

/** Returns the standing frame of a sheet. The format defaults to the one implied by the sheet's size. */
export function firstCell(sheet: LoadedImage, format: string = detectSpriteFormat(sheet)): LayoutRect {
  return spriteCellRect(format, 0, sheet);
}

/** Draws part of an image into a box. Sprites face left, so mirroring makes them face right. */
export function drawPart(
  context: CanvasRenderingContext2D,
  image: CanvasImageSource,
  source: LayoutRect,
  target: LayoutRect,
  isMirrored = false,
): void {
  const { x, y, w, h } = target;
  if (!isMirrored) {
    context.drawImage(image, source.x, source.y, source.w, source.h, x, y, w, h);
    return;
  }
  context.save();
  context.translate(x + w, y);
  context.scale(-1, 1);
  context.drawImage(image, source.x, source.y, source.w, source.h, 0, 0, w, h);
  context.restore();
}

/** Scales a whole image to fit a square. */
export function drawFittedIcon(
  context: CanvasRenderingContext2D,
  image: LoadedImage,
  { x, y, size, isMirrored = false }: { x: number; y: number; size: number; isMirrored?: boolean },
): void {
  const { width, height } = image;
  drawPart(context, image, { x: 0, y: 0, w: width, h: height }, fitIntoSquare(image, x, y, size), isMirrored);
}

/** Fits an image into a square, centred, keeping its aspect ratio and whole pixels. */
export function fitIntoSquare(
  { width, height }: { width: number; height: number },
  x: number,
  y: number,
  size: number,
): LayoutRect {
  const scale = size / Math.max(width, height);
  const w = Math.max(1, Math.round(width * scale));
  const h = Math.max(1, Math.round(height * scale));
  return {
    x: Math.floor(x) + Math.floor((size - w) / 2),
    y: Math.floor(y) + Math.floor((size - h) / 2),
    w,
    h,
  };
}
