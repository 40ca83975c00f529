import { rosterIconPath } from "../core/catalogue/device-groups";
import { type RosterFolder, rosterAssetUrl } from "../core/catalogue/roster-assets";
import { detectSpriteFormat, spriteCellRect } from "../core/sprites/sheet-formats";
import type { RosterRecord, SpeciesEntry } from "../data/rosters";
import type { CanvasRenderer } from "../render/canvas-renderer";
import type { Picture } from "../render/pictures/assets";
import { drawPart } from "../render/pictures/sprites";
import type { LayoutRect } from "../shared/rects";

export const LOCK_PICTURE = "assets/common/general/Lock_icon.png";

/** A picture by its full path ("assets/devices/ombrix.png"), whatever roster is on the screen. */
export function publicPicture({ assets }: CanvasRenderer, path: string): Picture | null {
  return path ? assets.pictureAt(assets.getPublicAssetPath(path)) : null;
}

/** A picture that a roster names. */
export function rosterPicture(
  renderer: CanvasRenderer,
  roster: RosterFolder,
  asset: string | null | undefined,
): Picture | null {
  return publicPicture(renderer, rosterAssetUrl(roster, asset));
}

/** The icon of a roster or of its device. */
export function rosterIcon(renderer: CanvasRenderer, roster: RosterRecord): Picture | null {
  const path = rosterIconPath(roster);
  return path ? publicPicture(renderer, `assets/${path}`) : null;
}

/** A cell of a species' sheet. */
export function speciesCell(
  sheet: Picture,
  { spriteProfile, format }: Partial<SpeciesEntry>,
  index = 0,
): LayoutRect {
  return spriteCellRect(spriteProfile?.format ?? format ?? detectSpriteFormat(sheet), index, sheet);
}

/** Draws a part of a picture as large as it fits into a box, its pixels even where there is room for that. */
export function drawContained(
  context: CanvasRenderingContext2D,
  picture: Picture,
  source: LayoutRect,
  box: LayoutRect,
): void {
  const fit = Math.min(box.w / Math.max(1, source.w), box.h / Math.max(1, source.h));
  const scale = fit >= 1 ? Math.floor(fit) : fit;
  const w = Math.max(1, Math.floor(source.w * scale));
  const h = Math.max(1, Math.floor(source.h * scale));
  const x = box.x + Math.floor((box.w - w) / 2);
  const y = box.y + Math.floor((box.h - h) / 2);
  drawPart(context, picture, source, { x, y, w, h });
}

/** Draws all of a picture as large as it fits into a box. */
export function drawWhole(context: CanvasRenderingContext2D, picture: Picture, box: LayoutRect): void {
  drawContained(context, picture, { x: 0, y: 0, w: picture.width, h: picture.height }, box);
}

/** Covers a box with the middle of a picture. */
export function drawCover(context: CanvasRenderingContext2D, picture: Picture, box: LayoutRect): void {
  const scale = Math.max(box.w / picture.width, box.h / picture.height);
  const w = Math.max(1, Math.floor(box.w / scale));
  const h = Math.max(1, Math.floor(box.h / scale));
  const x = Math.max(0, Math.floor((picture.width - w) / 2));
  const y = Math.max(0, Math.floor((picture.height - h) / 2));
  drawPart(context, picture, { x, y, w, h }, box);
}
