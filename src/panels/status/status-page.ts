import type { VPet } from "../../core/vpet";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { MenuHitId } from "../../render/hits";
import type { LayoutRect } from "../../shared/rects";

/**
 * Where a page is seen, and where its content begins: above the view when it is scrolled. What is drawn outside the
 * view is cut off.
 */
export interface PageView extends LayoutRect {
  top: number;
}

/** Cards are read while they go by: a finger moves them by less than its own way. */
export const CARDS_FINGER_PACE = 0.45;

/** One tab of the status window. */
export interface StatusPage {
  /** 1 when absent. */
  fingerPace?: number;
  /** How high all of it is. */
  height(renderer: CanvasRenderer, pet: VPet, view: LayoutRect): number;
  draw(renderer: CanvasRenderer, pet: VPet, view: PageView): void;
  /** The same for players who do not see it; without what changes by itself all the time. */
  speak(pet: VPet, renderer: CanvasRenderer): string;
  /** The control under a point of the view. */
  hit?(
    point: { x: number; y: number },
    pet: VPet,
    renderer: CanvasRenderer,
    view: PageView,
  ): MenuHitId | null;
}
