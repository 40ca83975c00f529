import type { ScreenInput, ScreenPoint } from "../../render/device-screen";
import type { HeldPress } from "../../render/touch/held-press";
import type { Risk } from "../../render/touch/unread";

export interface ScreenPress extends ScreenPoint {
  event: Event;
}

export type { HeldPress };

/**
 * One thing that the device shows, such as the pet's screen or a panel over it. Layers are drawn first to last.
 * Presses, keys and the wheel go to the last open layer first, then down the list until one handles them.
 */
export interface Layer {
  isOpen(): boolean;
  /** The layers below an opaque layer are not drawn. */
  isOpaque?: boolean;
  /** Draws into the renderer's buffer. */
  draw(): void;
  /** Screen reader text for the current content and selection. It is announced when it changes. */
  speak?(): string;
  /**
   * Identifies the popup, sheet or question that is showing, if it can destroy or spend something. For a moment after
   * this changes, or after whatever covered it has closed, the device ignores presses.
   */
  question?(): unknown;
  /** What the input would do to the player while the question is open; null if nothing. Defaults to "cost". */
  risk?(input: ScreenInput): Risk | null;
  /**
   * Identifies the menu, page or question under the point, or returns undefined to let the layer below do so. A quick
   * second tap is ignored if the first one has changed it. Defaults to the layer itself.
   */
  placeAt?(point: ScreenPoint): unknown;
  /** Returns false to pass the press to the layer below. */
  press?(press: ScreenPress): HeldPress | boolean;
  /** Returns whether the pointer is over a control, or undefined if it is not over this layer. */
  hover?(point: ScreenPoint): boolean | undefined;
  /** The pointer has left the screen. */
  leave?(): void;
  /** Returns whether the layer handled the key. */
  key?(event: KeyboardEvent): boolean;
  /** Returns whether the layer consumed the wheel event; down is positive. */
  wheel?(deltaY: number): boolean;
}

/** The layers to draw, bottom first. */
export function visibleLayers(layers: readonly Layer[]): Layer[] {
  const open = layers.filter((layer) => layer.isOpen());
  const lowest = open.findLastIndex((layer) => layer.isOpaque);
  return open.slice(Math.max(0, lowest));
}

/** Identifies what the device shows at this point; see `Layer.placeAt`. */
export function placeAt(layers: readonly Layer[], point: ScreenPoint): unknown {
  for (const layer of layers.toReversed()) {
    const place = layer.isOpen() ? (layer.placeAt ? layer.placeAt(point) : layer) : undefined;
    if (place !== undefined) return place;
  }
  return undefined;
}

/** The screen reader text of the topmost open layer that has one. */
export function spokenText(layers: readonly Layer[]): string {
  return layers.findLast((layer) => layer.isOpen() && layer.speak)?.speak?.() ?? "";
}
