import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { ScreenInput } from "../../render/device-screen";
import { drawBox, fillPixelRoundedRect } from "../../render/pixel-shapes";
import { drawCenteredFittedText } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import type { Risk } from "../../render/touch/unread";
import { HEADER_HEIGHT } from "../../render/widgets/menu-layouts";
import { clamp } from "../../shared/numbers";
import { insideRect, type LayoutRect } from "../../shared/rects";
import { drawPanelButton } from "../panel-widgets";
import { isBackKey, isConfirmKey } from "./panel";

export type ConfirmAnswer = "confirm-no" | "confirm-yes";

export interface ConfirmLayout {
  panel: LayoutRect;
  no: LayoutRect;
  yes: LayoutRect;
}

export interface Question {
  title: string;
  titleColour?: string;
  /** What the question is about, such as a pet's name. */
  subject?: string;
  /** A dimmed line below the subject. */
  detail?: string;
  outline?: string;
  /** What YES does. */
  risk?: Risk;
}

const SLIDE_MS = 180;
const SLIDE_PIXELS = 20;

export function hitConfirmation(
  { no, yes }: Omit<ConfirmLayout, "panel">,
  { x, y }: { x: number; y: number },
): ConfirmAnswer | null {
  if (insideRect(no, x, y)) return "confirm-no";
  return insideRect(yes, x, y) ? "confirm-yes" : null;
}

export function confirmationKey(key: string): ConfirmAnswer | null {
  if (isConfirmKey(key)) return "confirm-yes";
  return isBackKey(key) ? "confirm-no" : null;
}

/** The risk of answering a question whose YES has the given one. */
export function answerRisk(
  layout: Omit<ConfirmLayout, "panel">,
  input: ScreenInput,
  risk: Risk,
): Risk | null {
  const answer = "key" in input ? confirmationKey(input.key) : hitConfirmation(layout, input);
  return answer === "confirm-yes" ? risk : null;
}

/** How many pixels below its place a sheet is drawn, `elapsedMs` after it opened. */
export function slideOffset(elapsedMs: number): number {
  return Math.round((1 - clamp(elapsedMs / SLIDE_MS, 0, 1)) ** 3 * SLIDE_PIXELS);
}

/** Dims the panel below its header and draws a sheet over it. `drawContent` is shifted with the sheet. */
export function drawSheet(
  { ctx }: CanvasRenderer,
  box: LayoutRect,
  { outline = THEME.accent, offset = 0 }: { outline?: string | undefined; offset?: number },
  drawContent: () => void,
): void {
  const { x, y, w, h } = box;
  ctx.fillStyle = "rgba(0, 0, 0, 0.14)";
  ctx.fillRect(0, HEADER_HEIGHT, ctx.canvas.width, ctx.canvas.height - HEADER_HEIGHT);
  ctx.save();
  ctx.translate(0, offset);
  fillPixelRoundedRect(ctx, x + 2, y + 2, w, h, 2, "rgba(0, 0, 0, 0.16)");
  drawBox(ctx, box, 2, "#fcfcfc", outline);
  ctx.fillStyle = "#ffffff";
  ctx.fillRect(x + 2, y + 2, w - 4, 1);
  drawContent();
  ctx.restore();
}

/** Draws a question with NO and YES. `hovered` is the type of the hit under the pointer. */
export function drawConfirmation(
  renderer: CanvasRenderer,
  { panel, no, yes }: ConfirmLayout,
  { title, titleColour = THEME.text, subject = "", detail = "", outline, risk }: Question,
  { hovered, offset = 0 }: { hovered?: string | null | undefined; offset?: number } = {},
): void {
  const { x, y, w } = panel;
  drawSheet(renderer, panel, { outline, offset }, () => {
    drawCenteredFittedText(renderer, title, x + 2, y + (subject ? 8 : 10), w - 4, titleColour);
    drawCenteredFittedText(renderer, subject, x + 4, y + (detail ? 17 : 20), w - 8);
    drawCenteredFittedText(renderer, detail, x + 2, y + 26, w - 4, THEME.textDim);
    drawPanelButton(renderer, no, "NO", { hovered: hovered === "confirm-no" });
    drawPanelButton(renderer, yes, "YES", {
      hovered: hovered === "confirm-yes",
      disabled: risk === "loss" && renderer.unread !== null,
    });
  });
}
