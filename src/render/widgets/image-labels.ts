import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawBox, fillPixelRoundedRect } from "../pixel-shapes";
import { drawInkCenteredText } from "../text/text-fitting";
import { HEADER_HEIGHT } from "./menu-layouts";

/** The image area of a full-screen menu. */
export function belowHeader({ bufferCanvas: { width, height } }: CanvasRenderer): LayoutRect {
  return { x: 0, y: HEADER_HEIGHT, w: width, h: height - HEADER_HEIGHT };
}

const BADGE_HEIGHT = 10;

/** Draws a short label centred in a box. */
export function drawCenterBadge(renderer: CanvasRenderer, box: LayoutRect, text: string): void {
  const w = Math.min(box.w - 8, Math.max(28, renderer.font.getTextWidth(text) + 8));
  const x = box.x + Math.floor((box.w - w) / 2);
  const y = box.y + Math.floor((box.h - BADGE_HEIGHT) / 2);
  fillPixelRoundedRect(renderer.ctx, x, y, w, BADGE_HEIGHT, 2, "rgba(8, 17, 24, 0.78)");
  drawInkCenteredText(renderer, text, x + 2, y, w - 4, BADGE_HEIGHT, "#c6ced3");
}

export interface LabelState {
  isLocked?: boolean;
  /** Highlights the label while the menu shows why its action is blocked. */
  warns?: boolean;
}

/** Draws a dark box that keeps light text readable over an image. */
export function drawLabelBox(
  { ctx }: CanvasRenderer,
  box: LayoutRect,
  { warns = false }: LabelState = {},
): void {
  const fill = warns ? "rgba(123, 82, 0, 0.84)" : "rgba(8, 17, 24, 0.72)";
  drawBox(ctx, box, 2, fill, warns ? "#f1c96b" : "rgba(255, 255, 255, 0.64)");
}

/** Draws one line of text inside a label box. */
export function drawLabelLine(
  renderer: CanvasRenderer,
  text: string,
  { x, y, w, h }: LayoutRect,
  { isLocked = false }: LabelState = {},
): void {
  drawInkCenteredText(renderer, text, x + 2, y, w - 4, h, isLocked ? "#b9c2c9" : "#ffffff");
}
