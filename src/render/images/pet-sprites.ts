import { spriteCellRect } from "../../core/sprites/sheet-formats";
import type { PetFields } from "../../data/pet-fields";
import type { SpriteFrame } from "../../data/sprites";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { tintSurface } from "../surfaces";
import type { LoadedImage } from "./assets";
import { drawPart } from "./sprites";

export interface SpritePose {
  clip: LayoutRect;
  isMirrored: boolean;
}

/** Sheets face left. Facing right uses the frame's own mirrored cell if it has one, else flips the cell. */
export function frameFacing({ clip, mirroredClip }: SpriteFrame, facesRight: boolean): SpritePose {
  return facesRight && mirroredClip
    ? { clip: mirroredClip, isMirrored: false }
    : { clip, isMirrored: facesRight };
}

/** Eggs and graves are never flipped. */
export function facesRight({ flip, stage, isDead }: PetFields): boolean {
  return !flip && stage > 0 && !isDead;
}

/** Returns the pose of the pet's current animation frame. */
export function petPose(pet: PetFields, looksRight = facesRight(pet)): SpritePose {
  const clip = spriteCellRect(pet.format, 0, pet.spriteMeta ?? undefined);
  return frameFacing(pet.currentAnimation?.currentFrame ?? { clip, duration: 0 }, looksRight);
}

export function drawPose(
  { ctx }: CanvasRenderer,
  image: LoadedImage,
  { clip, isMirrored }: SpritePose,
  box: LayoutRect,
): void {
  drawPart(ctx, image, clip, box, isMirrored);
}

/** Tints the opaque pixels of a sprite. */
export function drawPoseTint(
  renderer: CanvasRenderer,
  image: LoadedImage,
  { clip, isMirrored }: SpritePose,
  box: LayoutRect,
  colour: string,
  alpha = 1,
): void {
  if (alpha <= 0) return;
  const { x, y, w, h } = clip;
  const shape = renderer.scratch(w, h);
  shape.context.drawImage(image, x, y, w, h, 0, 0, w, h);
  tintSurface(shape, colour);
  const { ctx } = renderer;
  ctx.globalAlpha = alpha;
  drawPart(ctx, shape.canvas, { x: 0, y: 0, w, h }, box, isMirrored);
  ctx.globalAlpha = 1;
}

/** Draws a sprite as a black shape, for species the player has not met yet. */
export function drawSilhouette(
  renderer: CanvasRenderer,
  image: LoadedImage,
  clip: LayoutRect,
  box: LayoutRect,
): void {
  drawPoseTint(renderer, image, { clip, isMirrored: false }, box, "#000000");
}

/** Resizes a box around its bottom centre, so that the sprite stays on the ground. */
export function standingBox(box: LayoutRect, width: number, height: number): LayoutRect {
  const [w, h] = [Math.max(1, Math.round(width)), Math.max(1, Math.round(height))];
  return { x: Math.round(box.x + (box.w - w) / 2), y: box.y + box.h - h, w, h };
}
