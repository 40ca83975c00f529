import type { VPet } from "../core/vpet";
import type { PetScreen, PetSound } from "../data/screens";
import type { LayoutRect } from "../shared/rects";
import type { CanvasRenderer } from "./canvas-renderer";
import type { MenuHitId } from "./hits";
import type { Risk } from "./touch/unread";

/** A point in buffer pixels, with the buffer's size. */
export interface ScreenPoint {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** A press at a point, or a key. */
export type ScreenInput = ScreenPoint | { readonly key: string };

/** What the input layer must do after a tap on a control. */
export interface MenuHitResult {
  handled: boolean;
  shouldSave: boolean;
  /** The new care bar selection; -1 for none. */
  menuIndex?: number;
  /** Defaults to "select". "Cursor" is a light click. */
  sound?: PetSound;
  resetStatusScroll?: boolean;
  economyAction?: "CARE_MISTAKES_CLEAR";
  fieldGuideProfile?: { rosterId: string; name: string };
  clearHover?: boolean;
}

/**
 * One screen of the device: drawing, hit test and actions over a shared layout. Drawing never awaits:
 * `renderer.image(path)` returns null and starts a request if the image is not loaded yet.
 */
export interface DeviceScreen {
  draw(renderer: CanvasRenderer, pet: VPet): void;
  /** The text for screen readers. Leave out values that change constantly. */
  speak?(pet: VPet, renderer: CanvasRenderer): string;
  /**
   * Identifies what the player is asked, if the answer can destroy or spend something: the device ignores presses for a
   * moment after it appears. A popup counts as one question unless it tells several apart here.
   */
  question?(pet: VPet): unknown;
  /** The part that is showing, on a screen whose controls do something else in each. */
  section?(pet: VPet): unknown;
  /**
   * What a control of the question does to the player, or a press beside them all for null. By default, everything but
   * closing costs something.
   */
  risk?(hit: MenuHitId | null, pet: VPet, renderer: CanvasRenderer): Risk | null;
  /** The control that goes up one menu, for screens whose parent is not the home screen. */
  back?: MenuHitId;
  /** Returns the control under the point, or null. */
  hit?(point: ScreenPoint, pet: VPet, renderer: CanvasRenderer): MenuHitId | null;
  /** Handles a control. Returns null for ids that this screen does not own. */
  act?(hit: MenuHitId, pet: VPet, renderer: CanvasRenderer): MenuHitResult | null;
  /** Gets a key before the device's buttons do. Returns a control to trigger, or whether it handled the key. */
  pressKey?(key: string, pet: VPet, renderer: CanvasRenderer): MenuHitId | boolean;
  /**
   * Scrolls the content, upwards when positive. Returns false to let the wheel zoom the device instead. On a
   * scrollable screen a tap fires on release, and only if the pointer did not drag.
   */
  scroll?(pixels: number, pet: VPet, renderer: CanvasRenderer): boolean;
  /** Pixels scrolled per pixel of touch movement. Defaults to 1; mouse drags are not scaled. */
  touchScrollScale?(pet: VPet): number;
  /** A tap outside these bounds closes the menu. Defaults to the whole buffer. */
  bounds?(size: { width: number; height: number }, pet: VPet): LayoutRect;
}

/** Assembled in `app/` and passed to drawing and input. */
export type DeviceScreens = Partial<Record<PetScreen, DeviceScreen>>;
