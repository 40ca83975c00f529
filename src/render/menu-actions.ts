import { shouldSaveAfterInput } from "../core/save-after-input";
import type { VPet } from "../core/vpet";
import type { MenuHitResult } from "./device-screen";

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
