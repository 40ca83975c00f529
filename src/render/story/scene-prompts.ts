/*
 * Lays out and draws a scene's two prompts, a list of choices and a number input, near the bottom
 * of the canvas. The layouts depend only on the canvas size and the number of options, so the
 * scene screen calls the same functions to find what a tap hits. A change to a layout therefore
 * moves the picture and the touch areas together. The label and number texts are shared with the
 * screen's spoken text in the same way.
 */
import type { SceneChoice, SceneNumberInput } from "../../data/quest-fields";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import type { CanvasRenderer } from "../canvas-renderer";
import { toPixelFontText } from "../text/text-fitting";
import type { CanvasSize } from "../view-modes";
import { drawTextPanel, SPEAKER_COLOUR } from "./dialogue-box";

const ROW_HEIGHT = 11;
const PANEL_ALPHA = 0.94;
const WHITE = "#ffffff";

export function sceneChoiceLayout({ width, height }: CanvasSize, optionCount: number) {
  // Two options need 11 × 2 + 5 = 27 pixels, which puts the panel at y = 67 on a 96-pixel canvas.
  // The minimum of 16 is the height for one option.
  const h = Math.min(height - 4, Math.max(16, ROW_HEIGHT * optionCount + 5));
  const panel = { x: 3, y: height - h - 2, w: width - 6, h };
  const rows = Array.from({ length: optionCount }, (_, index) => ({
    index,
    x: 5,
    y: panel.y + 3 + ROW_HEIGHT * index,
    w: width - 10,
    h: ROW_HEIGHT,
  }));
  return { panel, rows };
}

export function numberInputLayout({ width, height }: CanvasSize): {
  panel: LayoutRect;
  decrement: LayoutRect;
  confirm: LayoutRect;
  increment: LayoutRect;
} {
  // On a 96 × 96 canvas the panel is 76 wide at x = 10. The controls then span x = 14 to 28, 30 to
  // 66 and 68 to 82, with 2 pixels between them.
  const w = clamp(width - 12, 48, 76);
  const [x, y] = [Math.floor((width - w) / 2), Math.max(2, height - 29)];
  const control = { y: y + 11, h: 10 };
  return {
    panel: { x, y, w, h: 25 },
    decrement: { x: x + 4, w: 14, ...control },
    confirm: { x: x + 20, w: w - 40, ...control },
    increment: { x: x + w - 18, w: 14, ...control },
  };
}

export function choiceLabel(option: SceneChoice["options"][number] | undefined): string {
  // Only null and undefined fall through, so a value of 0 is shown as "0" and an empty label stays
  // empty.
  return String(option?.label ?? option?.["text"] ?? option?.value ?? option?.id ?? "");
}

export function drawChoiceList({ ctx, font }: CanvasRenderer, { options, selectedIndex }: SceneChoice): void {
  const { panel, rows } = sceneChoiceLayout(ctx.canvas, options.length);
  drawTextPanel(ctx, panel, PANEL_ALPHA);
  for (const { index, x, y } of rows) {
    const isSelected = index === selectedIndex;
    const label = toPixelFontText(choiceLabel(options[index]));
    font.drawText(ctx, `${isSelected ? ">" : " "} ${label}`, x, y + 1, isSelected ? SPEAKER_COLOUR : WHITE);
  }
}

export function drawNumberInput({ ctx, font }: CanvasRenderer, input: SceneNumberInput): void {
  const { panel, decrement, confirm, increment } = numberInputLayout(ctx.canvas);
  drawTextPanel(ctx, panel, PANEL_ALPHA);
  font.drawText(ctx, toPixelFontText(input.label ?? "NUMBER"), panel.x + 4, panel.y + 3, WHITE);
  font.drawText(ctx, "-", decrement.x + 4, decrement.y + 1, SPEAKER_COLOUR);
  font.drawText(ctx, "+", increment.x + 3, increment.y + 1, SPEAKER_COLOUR);
  font.drawText(ctx, numberText(input), confirm.x + 2, confirm.y + 1, WHITE);
}

/** Zero-padded, by default to the length of `max`. */
export function numberText({ value, max, digits = String(max).length }: SceneNumberInput): string {
  // 7 with a `max` of 50 gives "07". A negative value shows as zero, and a value longer than
  // `digits` is not cut.
  return String(Math.max(0, value)).padStart(digits, "0");
}
