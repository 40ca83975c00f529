import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { ScreenPoint } from "../../render/device-screen";
import type { PanelAttributes } from "../page-attributes";

/** One thing that covers the whole screen. */
export interface Panel {
  draw(renderer: CanvasRenderer): void;
  /** Takes note of what the pointer rests on, null once it has left; answers whether that is a control. */
  hover(point: ScreenPoint | null): boolean;
  press(point: ScreenPoint): void;
  /** Enter, Space, Escape, Backspace and the arrows. */
  key(key: string): void;
  /** Moves the selection, down when positive. */
  step?(direction: number): void;
  /** What a screen reader says of it. */
  speak(): string;
  /** What the page's attributes tell of it. */
  attributes(): PanelAttributes;
}

/** Keys that move a selection, and which way. */
export const STEP_KEYS: ReadonlyMap<string, 1 | -1> = new Map([
  ["ArrowDown", 1],
  ["ArrowRight", 1],
  ["ArrowUp", -1],
  ["ArrowLeft", -1],
]);

export function isConfirmKey(key: string): boolean {
  return key === "Enter" || key === " ";
}

export function isBackKey(key: string): boolean {
  return key === "Escape" || key === "Backspace";
}
