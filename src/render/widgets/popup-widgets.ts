/*
 * Draws the pieces popups are made of: titles, row backgrounds, the main button and a status line.
 * Callers pass the rectangle and the hover, disabled or error flags on each call, and nothing is
 * kept between calls. Titles, button labels and status texts are turned into upper case here.
 */
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { drawBox } from "../pixel-shapes";
import { clipped, drawCenteredFittedText } from "../text/text-fitting";
import { THEME } from "../theme";

/** One or more centred lines. */
export function drawPopupTitle(
  renderer: CanvasRenderer,
  text: string | readonly string[],
  rect: LayoutRect,
  colour: string = THEME.text,
): void {
  // Empty lines are removed before measuring, so they leave no blank space and do not shift the
  // centring.
  const lines = (typeof text === "string" ? [text] : text).filter((line) => line !== "");
  const pitch = renderer.font.height + 1;
  // The 1 is added back because the last line needs no gap below it. With a font height of 7, two
  // lines in a height of 20 start at floor(5 / 2) = 2. Text taller than the rectangle starts at
  // its top edge.
  const top = rect.y + Math.max(0, Math.floor((rect.h - lines.length * pitch + 1) / 2));
  lines.forEach((line, index) => {
    drawCenteredFittedText(renderer, line.toUpperCase(), rect.x, top + index * pitch, rect.w, colour);
  });
}

const LIST_STYLES = {
  disabled: { fill: "#eef0f2", border: "#bbc2c7" },
  hovered: { fill: "#dff7ff", border: THEME.accent },
  normal: { fill: "#f6f7f8", border: THEME.border },
} as const;

/** Draws the background of a pressable row. */
export function drawListButton(
  { ctx }: CanvasRenderer,
  box: LayoutRect,
  { hovered = false, disabled = false } = {},
): void {
  // Disabled wins over hovered, so a disabled row does not light up under the pointer.
  const style = LIST_STYLES[disabled ? "disabled" : hovered ? "hovered" : "normal"];
  drawBox(ctx, box, 2, style.fill, style.border);
}

const ACTION_STYLES = {
  disabled: { fill: "#dce3e8", border: "#9aa8b3", label: THEME.textDim },
  hovered: { fill: "#21b86d", border: "#13864d", label: "#ffffff" },
  normal: { fill: "#2ecc71", border: "#1f9d55", label: "#ffffff" },
} as const;

/** Draws a popup's green primary button. */
export function drawActionButton(
  renderer: CanvasRenderer,
  rect: LayoutRect,
  label: string,
  { hovered = false, disabled = false } = {},
): void {
  const { ctx, font } = renderer;
  const { x, y, w, h } = rect;
  const style = ACTION_STYLES[disabled ? "disabled" : hovered ? "hovered" : "normal"];
  drawBox(ctx, rect, 1, style.fill, style.border);
  const inner = { x: x + 3, y: y + 3, w: w - 6, h: h - 6 };
  // A button of 6 pixels or less in either direction keeps its box but gets no label.
  if (inner.w <= 0 || inner.h <= 0) return;
  const top = inner.y + Math.max(0, Math.floor((inner.h - font.height) / 2));
  clipped(ctx, inner, () => {
    drawCenteredFittedText(renderer, label.toUpperCase(), inner.x, top, inner.w, style.label);
  });
}

/** Draws one line with the outcome of an action. */
export function drawFooterStatus(
  renderer: CanvasRenderer,
  rect: LayoutRect,
  text: string,
  { error = false, dim = false } = {},
): void {
  // An error wins over dim, and with neither flag the text takes the success colour.
  const colour = error ? THEME.danger : dim ? THEME.textDim : THEME.success;
  drawCenteredFittedText(renderer, text.toUpperCase(), rect.x, rect.y, rect.w, colour);
}
