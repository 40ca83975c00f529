import { rosterIconPath } from "../core/catalogue/device-groups";
import { type RosterFolder, rosterAssetUrl } from "../core/catalogue/roster-assets";
import { detectSpriteFormat, spriteCellRect } from "../core/sprites/sheet-formats";
import type { RosterRecord, SpeciesEntry } from "../data/rosters";
import type { CanvasRenderer } from "../render/canvas-renderer";
import type { LoadedImage } from "../render/images/assets";
import { drawPart } from "../render/images/sprites";
import type { LayoutRect } from "../shared/rects";

export const LOCK_IMAGE = "assets/common/general/Lock_icon.png";

/** Returns an image by its real path ("assets/devices/ombrix.png"), ignoring the active roster. */
export function publicImage({ assets }: CanvasRenderer, path: string): LoadedImage | null {
  return path ? assets.imageAt(assets.getPublicAssetPath(path)) : null;
}

/** Returns an image by a path relative to the given roster. */
export function rosterImage(
  renderer: CanvasRenderer,
  roster: RosterFolder,
  asset: string | null | undefined,
): LoadedImage | null {
  return publicImage(renderer, rosterAssetUrl(roster, asset));
}

/** The icon of a roster or of its device. */
export function rosterIcon(renderer: CanvasRenderer, roster: RosterRecord): LoadedImage | null {
  const path = rosterIconPath(roster);
  return path ? publicImage(renderer, `assets/${path}`) : null;
}

export function speciesCell(
  sheet: LoadedImage,
  { spriteProfile, format }: Partial<SpeciesEntry>,
  index = 0,
): LayoutRect {
  return spriteCellRect(spriteProfile?.format ?? format ?? detectSpriteFormat(sheet), index, sheet);
}

/** Scales part of an image to fit a box, by a whole factor when enlarging. */
export function drawImageContain(
  context: CanvasRenderingContext2D,
  image: LoadedImage,
  source: LayoutRect,
  box: LayoutRect,
): void {
  const fit = Math.min(box.w / Math.max(1, source.w), box.h / Math.max(1, source.h));
  const scale = fit >= 1 ? Math.floor(fit) : fit;
  const w = Math.max(1, Math.floor(source.w * scale));
  const h = Math.max(1, Math.floor(source.h * scale));
  const x = box.x + Math.floor((box.w - w) / 2);
  const y = box.y + Math.floor((box.h - h) / 2);
  drawPart(context, image, source, { x, y, w, h });
}

/** Scales a whole image to fit a box. */
export function drawWholeImage(context: CanvasRenderingContext2D, image: LoadedImage, box: LayoutRect): void {
  drawImageContain(context, image, { x: 0, y: 0, w: image.width, h: image.height }, box);
}

/** Fills a box with an image, cropping around its centre. */
export function drawImageCover(context: CanvasRenderingContext2D, image: LoadedImage, box: LayoutRect): void {
  const scale = Math.max(box.w / image.width, box.h / image.height);
  const w = Math.max(1, Math.floor(box.w / scale));
  const h = Math.max(1, Math.floor(box.h / scale));
  const x = Math.max(0, Math.floor((image.width - w) / 2));
  const y = Math.max(0, Math.floor((image.height - h) / 2));
  drawPart(context, image, { x, y, w, h }, box);
}
