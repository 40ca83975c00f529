import { detectSpriteFormat, spriteCellRect } from "../../core/sprites/sheet-formats";
import type { LayoutRect } from "../../shared/rects";
import type { Picture } from "./assets";

/** The first cell of a creature's sheet, which shows it standing; the sheet's size tells the format. */
export function firstCell(sheet: Picture, format: string = detectSpriteFormat(sheet)): LayoutRect {
  return spriteCellRect(format, 0, sheet);
}

/** Draws a part of a picture into a box. Creatures and shots face left: mirrored they face right. */
export function drawPart(
  context: CanvasRenderingContext2D,
  picture: CanvasImageSource,
  source: LayoutRect,
  target: LayoutRect,
  isMirrored = false,
): void {
  const { x, y, w, h } = target;
  if (!isMirrored) {
    context.drawImage(picture, source.x, source.y, source.w, source.h, x, y, w, h);
    return;
  }
  context.save();
  context.translate(x + w, y);
  context.scale(-1, 1);
  context.drawImage(picture, source.x, source.y, source.w, source.h, 0, 0, w, h);
  context.restore();
}

/** Draws a whole picture as large as it fits into a square. */
export function drawFittedIcon(
  context: CanvasRenderingContext2D,
  picture: Picture,
  { x, y, size, isMirrored = false }: { x: number; y: number; size: number; isMirrored?: boolean },
): void {
  const { width, height } = picture;
  drawPart(
    context,
    picture,
    { x: 0, y: 0, w: width, h: height },
    fitIntoSquare(picture, x, y, size),
    isMirrored,
  );
}

/** The largest box of the picture's proportions in a square, in whole pixels and centred. */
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
