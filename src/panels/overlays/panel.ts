import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { ScreenInput, ScreenPoint } from "../../render/device-screen";
import type { HeldPress } from "../../render/touch/held-press";
import type { Risk } from "../../render/touch/unread";
import type { PanelAttributes } from "../page-attributes";

/** A full-screen overlay. */
export interface Panel {
  /** Whether the pet's screen is drawn under the panel. */
  readonly isSeeThrough?: boolean | undefined;
  draw(renderer: CanvasRenderer): void;
  /** Updates the hover state (null when the pointer leaves). Returns whether the point is on a control. */
  hover(point: ScreenPoint | null): boolean;
  /** Acts at once, or returns a held press where the point is on something that scrolls. */
  // biome-ignore lint/suspicious/noConfusingVoidType: most panels return nothing
  press(point: ScreenPoint): HeldPress | void;
  /** Enter, Space, Escape, Backspace and the arrows. */
  key(key: string): void;
  /** Down is positive. `wheelStep` converts the delta to pixels. */
  wheel?(deltaY: number): void;
  /** The part that is showing, for the navigation key and `Layer.placeAt`. */
  section?(): string;
  /** Identifies the open sheet, question or shop: anything that can destroy or spend. See `Layer.question`. */
  question(): unknown;
  /** See `Layer.risk`. */
  risk?(input: ScreenInput): Risk | null;
  /** The text for screen readers. */
  speak(): string;
  /** The data attributes to mirror onto the canvas. */
  attributes(): PanelAttributes;
}

/** Direction of each key that moves a selection. */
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
