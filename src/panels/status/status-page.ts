import type { VPet } from "../../core/vpet";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { DeviceScreen } from "../../render/device-screen";
import type { MenuHitId } from "../../render/hits";
import type { LayoutRect } from "../../shared/rects";

/** A page's viewport, which clips drawing. `top` is where the content starts: above the viewport when scrolled. */
export interface PageView extends LayoutRect {
  top: number;
}

/** Slow touch scrolling so that cards stay readable. */
export const TOUCH_SCROLL_SCALE = 0.45;

/** A panel over the whole window, which takes its input and its scroll offset. */
export interface PageCover extends DeviceScreen {
  /** The scroll offset of the page below. */
  pageScrollY: number;
}

/** Pages that features add. Each returns null until its code has loaded. */
export type FeaturePages = Partial<Record<"fieldGuide", () => StatusPage | null>>;

/** One tab of the status window. */
export interface StatusPage extends Pick<DeviceScreen, "act"> {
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
  /** Returns a control to trigger, or whether it handled the key. */
  pressKey?(key: string, pet: VPet, renderer: CanvasRenderer, view: PageView): MenuHitId | boolean;
  cover?(): PageCover | null;
}
