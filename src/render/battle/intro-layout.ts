import type { ScreenSide } from "../../data/battle";
import type { PetFields } from "../../data/pet-fields";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import type { CanvasSize } from "../view-modes";
import { type AvatarPainter, drawTamerAvatar, refreshTamerAvatar, tamerDisplayName } from "./tamers";
import { drawMarqueeText } from "./text";

/** The size of the creatures and avatars in an intro. */
export const INTRO_SPRITE_SIZE = 32;
const DIVIDER_HALF = 2;
const TAMER_COLOURS = { PLAYER: "#fff0df", OPPONENT: "#f6eaff" };

/** An intro splits the screen: the opponent above the divider, the player below it. */
export function introHalf({ width, height }: CanvasSize, side: ScreenSide): LayoutRect {
  const half = Math.floor(height / 2);
  return side === "OPPONENT"
    ? { x: 0, y: 0, w: width, h: half - DIVIDER_HALF }
    : { x: 0, y: half + DIVIDER_HALF, w: width, h: height - half - DIVIDER_HALF };
}

/** The top of the figures, which touch the divider. */
export function introFigureY(size: CanvasSize, side: ScreenSide): number {
  const { y, h } = introHalf(size, side);
  return side === "OPPONENT" ? h - INTRO_SPRITE_SIZE : y;
}

export function drawIntroDivider({ ctx }: CanvasRenderer, colour: string): void {
  const { width, height } = ctx.canvas;
  const half = Math.floor(height / 2);
  ctx.fillStyle = colour;
  ctx.fillRect(0, half - DIVIDER_HALF, width, 1);
  ctx.fillRect(0, half + DIVIDER_HALF - 1, width, 1);
}

/** Draws a side's avatar, its tamer's name on the left and `label` on the right. */
export function drawIntroTamer(
  renderer: CanvasRenderer,
  pet: PetFields,
  { side, label, paintAvatar }: { side: ScreenSide; label: string; paintAvatar: AvatarPainter },
): void {
  const screen = renderer.bufferCanvas;
  const isPlayer = side === "PLAYER";
  const size = INTRO_SPRITE_SIZE;
  const square = { x: isPlayer ? 0 : screen.width - size, y: introFigureY(screen, side), size };
  drawTamerAvatar(renderer, refreshTamerAvatar(pet, side, paintAvatar), square, isPlayer);

  const width = Math.floor(screen.width / 2) - 3;
  const line = { y: isPlayer ? screen.height - 9 : 2, width, elapsedMs: 1000 * pet.battleIntroTimer };
  drawMarqueeText(renderer, tamerDisplayName(pet, side), { ...line, x: 2, colour: TAMER_COLOURS[side] });
  drawMarqueeText(renderer, label, { ...line, x: screen.width - width - 2, align: "right" });
}
