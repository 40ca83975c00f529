import type { VPet } from "../../core/vpet";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { MenuHitId } from "../../render/hits";
import type { LayoutRect } from "../../shared/rects";

/** A page's viewport, which clips drawing. `top` is where the content starts: above the viewport when scrolled. */
export interface PageView extends LayoutRect {
  top: number;
}

/** Slow touch scrolling so that cards stay readable. */
export const TOUCH_SCROLL_SCALE = 0.45;

/** One tab of the status window. */
export interface StatusPage {
  /** Defaults to 1. */
  touchScrollScale?: number;
  /** The full content height. */
  height(renderer: CanvasRenderer, pet: VPet, view: LayoutRect): number;
  draw(renderer: CanvasRenderer, pet: VPet, view: PageView): void;
  /** The text for screen readers. Leave out values that change constantly. */
  speak(pet: VPet, renderer: CanvasRenderer): string;
  /** Returns the control under a point of the viewport. */
  hit?(
    point: { x: number; y: number },
    pet: VPet,
    renderer: CanvasRenderer,
    view: PageView,
  ): MenuHitId | null;
}
