import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawBox, fillPixelRoundedRect } from "../pixel-shapes";
import { drawInkCenteredText, toPixelFontText } from "../text/text-fitting";
import { wrapTextByWidth } from "../text/text-wrapping";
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

const NOTICE_LINE_HEIGHT = 7;
const NOTICE_PADDING = 3;

/** Draws a message of several lines at the bottom of an area. Lines that do not fit are left out. */
export function drawNotice(renderer: CanvasRenderer, area: LayoutRect, message: string): void {
  const { font } = renderer;
  const maxLines = Math.floor((area.h - 2 * NOTICE_PADDING) / NOTICE_LINE_HEIGHT);
  const width = area.w - 2 * NOTICE_PADDING;
  const lines = wrapTextByWidth(toPixelFontText(message), width, (text) => font.getTextWidth(text)).slice(
    0,
    maxLines,
  );
  const h = lines.length * NOTICE_LINE_HEIGHT + 2 * NOTICE_PADDING;
  const y = area.y + area.h - h;
  drawBox(renderer.ctx, { ...area, y, h }, 2, "#4a3200", "#f1c96b");
  for (const [row, line] of lines.entries()) {
    const top = y + NOTICE_PADDING + row * NOTICE_LINE_HEIGHT;
    drawInkCenteredText(renderer, line, area.x, top, area.w, NOTICE_LINE_HEIGHT, "#ffffff");
  }
}
