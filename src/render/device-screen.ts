import type { VPet } from "../core/vpet";
import type { PetScreen, PetSound } from "../data/screens";
import type { LayoutRect } from "../shared/rects";
import type { CanvasRenderer } from "./canvas-renderer";
import type { MenuHitId } from "./hits";

/** A point in buffer pixels and the buffer it lies in. */
export interface ScreenPoint {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** What the input layer must do after a tap on a control. */
export interface MenuHitResult {
  handled: boolean;
  shouldSave: boolean;
  /** New selection of the care bar; -1 for none. */
  menuIndex?: number;
  /** "select" when absent; "Cursor" marks a light click. */
  sound?: PetSound;
  resetStatusScroll?: boolean;
  economyAction?: "CARE_MISTAKES_CLEAR";
  fieldGuideProfile?: { rosterId: string; name: string };
  clearHover?: boolean;
}

/**
 * One screen of the device: its drawing, the controls a point can hit, and what they do, all over one layout.
 * Drawing never waits: `renderer.picture(path)` gives a picture that is there and asks once for one that is not.
 */
export interface DeviceScreen {
  draw(renderer: CanvasRenderer, pet: VPet): void;
  /** The same for players who do not see it; without what changes by itself all the time. */
  speak?(pet: VPet, renderer: CanvasRenderer): string;
  /** The control that leads one menu up, where it is not the way home. */
  back?: MenuHitId;
  /** The control under the point, or null. */
  hit?(point: ScreenPoint, pet: VPet, renderer: CanvasRenderer): MenuHitId | null;
  /** Performs a control of this screen; null when the id is none of its own. */
  act?(hit: MenuHitId, pet: VPet, renderer: CanvasRenderer): MenuHitResult | null;
  /**
   * Moves what is longer than its place by so many pixels, up when positive; answers whether it moved. On a screen that
   * can do so, a press counts when it is released where it was.
   */
  scroll?(pixels: number, pet: VPet, renderer: CanvasRenderer): boolean;
  /** How far that goes while a finger, not a mouse, moves by a pixel; as far as the finger when absent. */
  fingerPace?(pet: VPet): number;
  /** The panel; a tap outside it closes a menu. The whole buffer when absent. */
  bounds?(size: { width: number; height: number }, pet: VPet): LayoutRect;
}

/** Put together in `app/` and handed to the renderer and the input. */
export type DeviceScreens = Partial<Record<PetScreen, DeviceScreen>>;
