import { spriteCellRect } from "../../core/sprites/sheet-formats";
import type { PetFields } from "../../data/pet-fields";
import type { SpriteFrame } from "../../data/sprites";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { tintSurface } from "../surfaces";
import type { Picture } from "./assets";
import { drawPart } from "./sprites";

/** A cell of a sheet and how it is to be drawn. */
export interface SpritePose {
  clip: LayoutRect;
  isMirrored: boolean;
}

/** Sheets face left, but for the cells that were drawn for the other side. */
export function frameFacing({ clip, mirroredClip }: SpriteFrame, facesRight: boolean): SpritePose {
  return facesRight && mirroredClip
    ? { clip: mirroredClip, isMirrored: false }
    : { clip, isMirrored: facesRight };
}

/** An egg looks nowhere, and neither does a grave. */
export function facesRight({ flip, stage, isDead }: PetFields): boolean {
  return !flip && stage > 0 && !isDead;
}

/** The creature's present frame. */
export function petPose(pet: PetFields, looksRight = facesRight(pet)): SpritePose {
  const clip = spriteCellRect(pet.format, 0, pet.spriteMeta ?? undefined);
  return frameFacing(pet.currentAnimation?.currentFrame ?? { clip, duration: 0 }, looksRight);
}

export function drawPose(
  { ctx }: CanvasRenderer,
  picture: Picture,
  { clip, isMirrored }: SpritePose,
  box: LayoutRect,
): void {
  drawPart(ctx, picture, clip, box, isMirrored);
}

/** Covers what is visible of a sprite with a colour. */
export function drawPoseTint(
  renderer: CanvasRenderer,
  picture: Picture,
  { clip, isMirrored }: SpritePose,
  box: LayoutRect,
  colour: string,
  alpha = 1,
): void {
  if (alpha <= 0) return;
  const { x, y, w, h } = clip;
  const shape = renderer.scratch(w, h);
  shape.context.drawImage(picture, x, y, w, h, 0, 0, w, h);
  tintSurface(shape, colour);
  const { ctx } = renderer;
  ctx.globalAlpha = alpha;
  drawPart(ctx, shape.canvas, { x: 0, y: 0, w, h }, box, isMirrored);
  ctx.globalAlpha = 1;
}

/** Draws a part of a picture as a black shape: what the player has not met yet. */
export function drawSilhouette(
  renderer: CanvasRenderer,
  picture: Picture,
  clip: LayoutRect,
  box: LayoutRect,
): void {
  drawPoseTint(renderer, picture, { clip, isMirrored: false }, box, "#000000");
}

/** A box of another size that stands where the creature stands: in the middle of the lower edge. */
export function standingBox(box: LayoutRect, width: number, height: number): LayoutRect {
  const [w, h] = [Math.max(1, Math.round(width)), Math.max(1, Math.round(height))];
  return { x: Math.round(box.x + (box.w - w) / 2), y: box.y + box.h - h, w, h };
}
