import { BALLOON_EMOTION } from "../../core/care/emotion-balloon";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { Picture } from "../pictures/assets";
import { drawPart } from "../pictures/sprites";
import type { CanvasSize } from "../view-modes";

const CELL = 16;
/** So far a balloon reaches over the creature. */
const OVERLAP = 4;
/** Rows of the sheet that are whole pictures and need no outline. */
const WHOLE_PICTURES: readonly number[] = [BALLOON_EMOTION.SLEEPING, BALLOON_EMOTION.CONFUSION];

export interface BalloonPlacement {
  sprite: LayoutRect;
  balloonSize: number;
  emotion: number;
  side: "left" | "right";
  screen: CanvasSize;
}

export interface BalloonPlace {
  x: number;
  y: number;
  /** The outline's tail points to the creature. */
  flipBase: boolean;
}

/** Beside the creature's head, on the other side where the screen ends; sleep and confusion have their own place. */
export function placeEmotionBalloon(placement: BalloonPlacement): BalloonPlace {
  const { sprite, balloonSize, emotion, side, screen } = placement;
  const onScreen = (x: number, y: number, flipBase = false): BalloonPlace => ({
    x: clamp(Math.floor(x), 0, screen.width - balloonSize),
    y: clamp(Math.floor(y), 0, screen.height - balloonSize),
    flipBase,
  });
  const top = sprite.y - balloonSize / 2;
  if (emotion === BALLOON_EMOTION.SLEEPING) {
    return onScreen(sprite.x + sprite.w / 2 - balloonSize + OVERLAP, top);
  }
  if (emotion === BALLOON_EMOTION.CONFUSION) {
    return onScreen(sprite.x + (sprite.w - balloonSize) / 2, sprite.y - balloonSize);
  }
  const places = { left: sprite.x - balloonSize + OVERLAP, right: sprite.x + sprite.w - OVERLAP };
  const fits = { left: places.left >= 0, right: places.right + balloonSize <= screen.width };
  const other = side === "left" ? "right" : "left";
  const taken = !fits[side] && fits[other] ? other : side;
  return onScreen(places[taken], top, taken === "right");
}

export interface EmotionBalloonDrawing extends BalloonPlace {
  frame: number;
  emotion: number;
  size: number;
}

export function drawEmotionBalloon(
  context: CanvasRenderingContext2D,
  sheet: Picture,
  { frame, emotion, x, y, size, flipBase }: EmotionBalloonDrawing,
): void {
  const target = { x, y, w: size, h: size };
  const cell = (row: number) => ({ x: frame * CELL, y: row * CELL, w: CELL, h: CELL });
  if (!WHOLE_PICTURES.includes(emotion)) {
    drawPart(context, sheet, cell(BALLOON_EMOTION.EMPTY), target, flipBase);
  }
  if (emotion !== BALLOON_EMOTION.EMPTY) drawPart(context, sheet, cell(emotion), target);
}
