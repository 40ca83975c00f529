import type { VPet } from "../../core/vpet";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { MenuHitId } from "../../render/hits";
import type { Risk } from "../../render/touch/unread";
import type { CanvasSize } from "../../render/view-modes";
import type { LayoutRect } from "../../shared/rects";

interface Control {
  hit: MenuHitId;
  rect: LayoutRect;
}

export interface MemoryButton extends Control {
  label: string;
  disabled?: boolean;
  /** Defaults to "cost". */
  risk?: Risk;
}

/** Describes one popup. Drawing, pointer, keyboard and screen readers all work from the same buttons. */
export type MemoryView = (
  size: CanvasSize,
  pet: VPet,
) => {
  /** What Escape presses. */
  back: Control;
  /** In keyboard order. */
  buttons: MemoryButton[];
  speech: string;
  /** The buttons scroll with the viewport's content. */
  scrolling?: { viewport: LayoutRect; maxScroll: number };
  /** Draws everything but the buttons. */
  draw(renderer: CanvasRenderer): void;
};
