import { shouldSaveAfterInput } from "../core/saving/save-after-input";
import type { VPet } from "../core/vpet";
import { insideRect, insideRectClosed } from "../shared/rects";
import type { CanvasRenderer } from "./canvas-renderer";
import type { DeviceScreens, MenuHitResult, ScreenPoint } from "./device-screen";
import type { MenuHitId } from "./hits";

/** A control did its work, and nothing worth saving has changed. */
export const DONE: MenuHitResult = { handled: true, shouldSave: false };

/** The control of the present screen under a point; also tells what the pointer rests on. */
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

/** Performs a control of the present screen: what the screen itself does with it, else what it does everywhere. */
export function handleMenuHit(
  screens: DeviceScreens,
  hit: MenuHitId,
  pet: VPet,
  renderer: CanvasRenderer,
): MenuHitResult {
  return screens[pet.screen]?.act?.(hit, pet, renderer) ?? performCommonControl(hit, pet);
}

/** Closes an open menu after a tap that hit no control and lies beside the menu's panel. */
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
      return { ...DONE, sound: "Cursor" };
    default:
      return { handled: false, shouldSave: false };
  }
}

/** Leaves a menu for the creature's home. */
export function closeMenu(pet: VPet): MenuHitResult {
  pet.screen = "GAME";
  return { ...DONE, menuIndex: -1 };
}

/** Performs what a control does; the screens before and after tell whether the creature is saved. */
export function pressed(pet: VPet, press: () => boolean): MenuHitResult {
  const beforeScreen = pet.screen;
  const handled = press();
  return { handled, shouldSave: shouldSaveAfterInput({ beforeScreen, afterScreen: pet.screen, handled }) };
}

/** The figures at the end of a control's id: 2 for "ONLINE_ROW_2". */
export function hitIndex(hit: string): number {
  return Number(/\d+$/.exec(hit)?.[0] ?? 0);
}
