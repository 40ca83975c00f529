import { shouldSaveAfterInput } from "../core/saving/save-after-input";
import type { VPet } from "../core/vpet";
import { insideRect, insideRectClosed } from "../shared/rects";
import type { CanvasRenderer } from "./canvas-renderer";
import type { DeviceScreens, MenuHitResult, ScreenPoint } from "./device-screen";
import type { MenuHitId } from "./hits";

/** Handled, with nothing to save. */
export const DONE: MenuHitResult = { handled: true, shouldSave: false };

/** Like `DONE`, with a light click. */
export const CLICKED: MenuHitResult = { ...DONE, sound: "Cursor" };

/** Returns the current screen's control under a point. Used for both taps and hovering. */
export function hitTestScreen(
  screens: DeviceScreens,
  point: ScreenPoint,
  pet: VPet,
  renderer: CanvasRenderer,
): MenuHitId | null {
  const { x, y, width, height } = point;
  if (!insideRect({ x: 0, y: 0, w: width, h: height }, x, y)) return null;
  return screens[pet.screen]?.hit?.(point, pet, renderer) ?? null;
}

/** Lets the current screen handle a control, falling back to the controls common to all screens. */
export function handleMenuHit(
  screens: DeviceScreens,
  hit: MenuHitId,
  pet: VPet,
  renderer: CanvasRenderer,
): MenuHitResult {
  return screens[pet.screen]?.act?.(hit, pet, renderer) ?? performCommonControl(hit, pet);
}

/** Closes the open menu if a tap that hit no control is outside its panel. */
export function closeMenuOnOutsideTap(
  screens: DeviceScreens,
  point: ScreenPoint,
  pet: VPet,
  renderer: CanvasRenderer,
): MenuHitResult {
  const panel = screens[pet.screen]?.bounds?.(point, pet);
  if (!panel || insideRectClosed(panel, point.x, point.y)) return { handled: false, shouldSave: false };
  return { ...handleMenuHit(screens, "CLOSE", pet, renderer), clearHover: true };
}

function performCommonControl(hit: MenuHitId, pet: VPet): MenuHitResult {
  switch (hit) {
    case "A":
      return pressed(pet, () => pet.handleButtonA());
    case "B":
      return pressed(pet, () => pet.handleButtonB());
    case "PREV":
      return pressed(pet, () => pet.handleButtonBack());
    case "CLOSE":
      return closeMenu(pet);
    case "LOCKED_BATTLE":
    case "NO_ENERGY":
    case "STAGE III":
      pet.showMenuFeedback(hit);
      return CLICKED;
    default:
      return { handled: false, shouldSave: false };
  }
}

/** Returns to the home screen. */
export function closeMenu(pet: VPet): MenuHitResult {
  pet.screen = "GAME";
  return { ...DONE, menuIndex: -1 };
}

/** Runs a button action and decides from the screen change whether to save. */
export function pressed(pet: VPet, press: () => boolean): MenuHitResult {
  const beforeScreen = pet.screen;
  const handled = press();
  return { handled, shouldSave: shouldSaveAfterInput({ beforeScreen, afterScreen: pet.screen, handled }) };
}

/** Returns the number at the end of a control's id: 2 for "ONLINE_ROW_2". */
export function hitIndex(hit: string): number {
  return Number(/\d+$/.exec(hit)?.[0] ?? 0);
}
