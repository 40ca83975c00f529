/*
 * Draws one pet into its storage slot, in one of two poses that isPlayedHere selects: walking at
 * the bottom left, or at rest in the middle. The sprite sheet's format then decides the frame
 * number, which spriteCellRect turns into the part of the sheet to copy. Nothing is remembered
 * between calls, because the walk and the hop both follow from the clock value passed in.
 */
import type { ListedPet } from "../../cloud/client/responses";
import { findRoster } from "../../core/catalogue/current-catalogue";
import { defaultAssetsPath } from "../../core/catalogue/roster-assets";
import { isBabySprite } from "../../core/sprites/baby-sheets";
import { actionFramesFor, hasOwnAction } from "../../core/sprites/sheet-actions";
import { detectSpriteFormat, spriteCellRect } from "../../core/sprites/sheet-formats";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawPart } from "../../render/images/sprites";
import type { LayoutRect } from "../../shared/rects";
import { rosterImage } from "../panel-images";
import { isPlayedHere } from "./storage-state";

const SIZE = 16;
const STEP_MS = 360;
const BOB_MS = 120;
const FOUR_STEP_FORMATS: readonly string[] = ["BAZOK", "BAZOK48", "BAZOKVertical"];
const FOUR_STEPS = [0, 1, 0, 2];
const RESTING_FRAMES: Readonly<Record<string, number>> = { GGG: 10, Tortoiseshell: 4 };
const DEFAULT_RESTING_FRAME = 11;

function walkingFrame(format: string, monotonicNow: number): number {
  const step = Math.floor(monotonicNow / STEP_MS);
  // At 1100 ms the step is 3, so a four-step format shows frame 2 and other formats show frame 1.
  return FOUR_STEP_FORMATS.includes(format) ? (FOUR_STEPS[step % FOUR_STEPS.length] ?? 0) : step % 2;
}

function restingFrame(format: string, pet: ListedPet): number {
  // A sheet's own sleeping frames come first; the fixed frame numbers below are for pets without
  // them.
  if (hasOwnAction("SLEEPING", pet)) return actionFramesFor(format, "SLEEPING", pet)[0];
  if (format.startsWith("QUAC")) return isBabySprite(pet) ? 9 : 4;
  return RESTING_FRAMES[format] ?? DEFAULT_RESTING_FRAME;
}

/** A stored pet sleeps in its chamber; the active one walks in front of it. */
export function drawStorageSlotSprite(
  renderer: CanvasRenderer,
  pet: ListedPet,
  slot: LayoutRect,
  monotonicNow: number,
): void {
  const { ctx } = renderer;
  const isAwake = isPlayedHere(pet);
  // Rounding leaves 0 or 1, so the pet is lifted by one pixel for about a third of each 754 ms
  // cycle.
  const hop = Math.max(0, Math.round(Math.sin(monotonicNow / BOB_MS)));
  const x = slot.x + (isAwake ? 1 : Math.floor((slot.w - SIZE) / 2));
  const y = slot.y + (isAwake ? slot.h - SIZE + 1 - hop : 15);
  // A pet's images come with its egg's roster.
  const id = pet.eggRosterId || pet.rosterId || "";
  const sheet = rosterImage(renderer, findRoster(id) ?? { id, assetsPath: defaultAssetsPath(id) }, pet.asset);
  // Without an image, a plain square of 12 pixels is centred in the sprite's area.
  if (!sheet) {
    ctx.fillStyle = "#b8edf7";
    ctx.fillRect(x + 2, y + 2, 12, 12);
    return;
  }
  const format = pet.spriteProfile?.format ?? detectSpriteFormat(sheet);
  const frame = isAwake ? walkingFrame(format, monotonicNow) : restingFrame(format, pet);
  ctx.globalAlpha = isAwake ? 1 : 0.9;
  drawPart(ctx, sheet, spriteCellRect(format, frame, sheet), { x, y, w: SIZE, h: SIZE });
  // The context is shared, so the opacity must not leak into later drawing.
  ctx.globalAlpha = 1;
}
