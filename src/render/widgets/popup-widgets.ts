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
  const lines = (typeof text === "string" ? [text] : text).filter((line) => line !== "");
  const pitch = renderer.font.height + 1;
  const top = rect.y + Math.max(0, Math.floor((rect.h - lines.length * pitch + 1) / 2));
  lines.forEach((line, index) => {
    drawCenteredFittedText(renderer, line.toUpperCase(), rect.x, top + index * pitch, rect.w, colour);
  });
}

const LIST_LOOKS = {
  disabled: { fill: "#eef0f2", border: "#bbc2c7" },
  hovered: { fill: "#dff7ff", border: THEME.accent },
  normal: { fill: "#f6f7f8", border: THEME.border },
} as const;

/** The ground of a row that can be pressed. */
export function drawListButton(
  { ctx }: CanvasRenderer,
  box: LayoutRect,
  { hovered = false, disabled = false } = {},
): void {
  const look = LIST_LOOKS[disabled ? "disabled" : hovered ? "hovered" : "normal"];
  drawBox(ctx, box, 2, look.fill, look.border);
}

const ACTION_LOOKS = {
  disabled: { fill: "#dce3e8", border: "#9aa8b3", label: THEME.textDim },
  hovered: { fill: "#21b86d", border: "#13864d", label: "#ffffff" },
  normal: { fill: "#2ecc71", border: "#1f9d55", label: "#ffffff" },
} as const;

/** The green button that does what a popup is for. */
export function drawActionButton(
  renderer: CanvasRenderer,
  rect: LayoutRect,
  label: string,
  { hovered = false, disabled = false } = {},
): void {
  const { ctx, font } = renderer;
  const { x, y, w, h } = rect;
  const look = ACTION_LOOKS[disabled ? "disabled" : hovered ? "hovered" : "normal"];
  drawBox(ctx, rect, 1, look.fill, look.border);
  const inner = { x: x + 3, y: y + 3, w: w - 6, h: h - 6 };
  if (inner.w <= 0 || inner.h <= 0) return;
  const top = inner.y + Math.max(0, Math.floor((inner.h - font.height) / 2));
  clipped(ctx, inner, () => {
    drawCenteredFittedText(renderer, label.toUpperCase(), inner.x, top, inner.w, look.label);
  });
}

/** One line that tells how an action went. */
export function drawFooterStatus(
  renderer: CanvasRenderer,
  rect: LayoutRect,
  text: string,
  { error = false, dim = false } = {},
): void {
  const colour = error ? THEME.danger : dim ? THEME.textDim : THEME.success;
  drawCenteredFittedText(renderer, text.toUpperCase(), rect.x, rect.y, rect.w, colour);
}
