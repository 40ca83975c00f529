import type { ScreenPoint } from "../../render/device-screen";

/** A press on the device's screen. */
export interface ScreenPress extends ScreenPoint {
  event: Event;
}

/** A press on something that scrolls: only its release tells whether it was a tap. */
export interface HeldPress {
  tap?(): void;
  /** Moves what lies under the pointer by so many pixels of the screen; up is positive. */
  drag(step: number): void;
}

/**
 * One thing that the device shows: the creature's screen, a panel over it, a list in its place. Layers are drawn
 * from the first to the last. Presses, keys and the wheel begin at the last one that is open and go down until one
 * takes them.
 */
export interface Layer {
  isOpen(): boolean;
  /** Nothing below it is to be seen. */
  isOpaque?: boolean;
  /** Draws into the renderer's buffer. */
  draw(): void;
  /** What a screen reader says when it changes: what is shown and what is chosen. */
  speak?(): string;
  /** Answers false when the press is not for this layer. */
  press?(press: ScreenPress): HeldPress | boolean;
  /** Answers whether a control lies under the pointer; nothing when the pointer is not over this layer. */
  hover?(point: ScreenPoint): boolean | undefined;
  /** The pointer has left the screen. */
  leave?(): void;
  /** Answers whether the layer took the key. */
  key?(event: KeyboardEvent): boolean;
  /** Answers whether the page must stay where it is; down is positive. */
  wheel?(deltaY: number): boolean;
}

/** The open layers that can be seen, the lowest first. */
export function visibleLayers(layers: readonly Layer[]): Layer[] {
  const open = layers.filter((layer) => layer.isOpen());
  const lowest = open.findLastIndex((layer) => layer.isOpaque);
  return open.slice(Math.max(0, lowest));
}

/** What the uppermost layer that has something to say tells a screen reader. */
export function spokenText(layers: readonly Layer[]): string {
  return layers.findLast((layer) => layer.isOpen() && layer.speak)?.speak?.() ?? "";
}
