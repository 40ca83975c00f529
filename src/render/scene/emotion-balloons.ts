/*
 * Works out where an emotion balloon goes next to the pet and draws it from a sheet with one
 * column per frame and one row per emotion. The placement supplies x, y and flipBase, which the
 * drawing takes together with a frame and a size. Both treat sleep and confusion apart: these get
 * fixed places and no outline.
 */
import { BalloonEmotion } from "../../core/care/emotion-balloon";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { LoadedImage } from "../images/assets";
import { drawPart } from "../images/sprites";
import type { CanvasSize } from "../view-modes";

const CELL = 16;
/** How far a balloon overlaps the pet. */
const OVERLAP = 4;
/** Sheet rows that are drawn without the balloon outline. */
const ROWS_WITHOUT_OUTLINE: readonly number[] = [BalloonEmotion.SLEEPING, BalloonEmotion.CONFUSION];

export interface BalloonPlacement {
  sprite: LayoutRect;
  balloonSize: number;
  emotion: number;
  side: "left" | "right";
  screen: CanvasSize;
}

export interface BalloonPosition {
  x: number;
  y: number;
  /** Flips the outline so that its tail points at the pet. */
  flipBase: boolean;
}

/**
 * Places a balloon beside the pet's head, switching sides at the screen's edge. Sleep and confusion have
 * fixed positions.
 */
export function placeEmotionBalloon(placement: BalloonPlacement): BalloonPosition {
  const { sprite, balloonSize, emotion, side, screen } = placement;
  const onScreen = (x: number, y: number, flipBase = false): BalloonPosition => ({
    x: clamp(Math.floor(x), 0, screen.width - balloonSize),
    y: clamp(Math.floor(y), 0, screen.height - balloonSize),
    flipBase,
  });
  // Puts the balloon's middle level with the top of the sprite.
  const top = sprite.y - balloonSize / 2;
  if (emotion === BalloonEmotion.SLEEPING) {
    return onScreen(sprite.x + sprite.w / 2 - balloonSize + OVERLAP, top);
  }
  if (emotion === BalloonEmotion.CONFUSION) {
    return onScreen(sprite.x + (sprite.w - balloonSize) / 2, sprite.y - balloonSize);
  }
  const places = { left: sprite.x - balloonSize + OVERLAP, right: sprite.x + sprite.w - OVERLAP };
  const fits = { left: places.left >= 0, right: places.right + balloonSize <= screen.width };
  const other = side === "left" ? "right" : "left";
  // The side changes only if the wanted one does not fit and the other does. If neither fits, the
  // wanted side stays and onScreen pushes the balloon back inside.
  const taken = !fits[side] && fits[other] ? other : side;
  return onScreen(places[taken], top, taken === "right");
}

export interface EmotionBalloonDrawing extends BalloonPosition {
  frame: number;
  emotion: number;
  size: number;
}

export function drawEmotionBalloon(
  context: CanvasRenderingContext2D,
  sheet: LoadedImage,
  { frame, emotion, x, y, size, flipBase }: EmotionBalloonDrawing,
): void {
  const target = { x, y, w: size, h: size };
  const cell = (row: number) => ({ x: frame * CELL, y: row * CELL, w: CELL, h: CELL });
  // The outline goes first, because the emotion is drawn over it. Only the outline is flipped, so
  // the picture inside is not mirrored.
  if (!ROWS_WITHOUT_OUTLINE.includes(emotion)) {
    drawPart(context, sheet, cell(BalloonEmotion.EMPTY), target, flipBase);
  }
  // EMPTY is the outline row itself, which is already drawn at this point.
  if (emotion !== BalloonEmotion.EMPTY) drawPart(context, sheet, cell(emotion), target);
}
