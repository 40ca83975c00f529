/*
 * Turns presses of the device's buttons into actions on the pet, its screen or the care bar. The
 * pet's current screen gets a press first; on the GAME screen, a press it does not handle can go
 * to the care bar. The selected icon lives in state.careMenuIndex, shared with the page, where a
 * negative value means none. False tells the caller that the press was not used.
 */
import { shouldSaveAfterInput } from "../../core/saving/save-after-input";
import type { VPet } from "../../core/vpet";
import type { PetSound } from "../../data/screens";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { canUseButtonB, isButtonBAvailable, pressButtonBIfAvailable } from "../../render/touch/pet-taps";
import type { PageState } from "../state";
import { type CareMenuDeps, nextMenuIndex, pressCareMenuIcon } from "./care-menu";
import { type PressEnergy, pressPaid } from "./press-energy";

export interface DeviceButtonsDeps extends CareMenuDeps {
  state: PageState;
  renderer: Pick<CanvasRenderer, "evolveScrollY">;
  energy: PressEnergy;
  playSound(sound: PetSound): void;
  pressGrave(pet: VPet): unknown;
}

/** Each button returns whether it handled the press. */
export type DeviceButtons = Record<"a" | "b" | "c" | "back", (pet: VPet) => boolean>;

export function createDeviceButtons(deps: DeviceButtonsDeps): DeviceButtons {
  const { state, renderer, energy, playSound, saveGame } = deps;

  /** Passes the press to the pet's current screen, and saves if needed. */
  function pressScreen(pet: VPet, press: () => boolean, sound: PetSound): boolean {
    // Read before the press, which may change the screen; the save rule compares both. An
    // unhandled press makes no sound and saves nothing.
    const beforeScreen = pet.screen;
    if (!press()) return false;
    playSound(sound);
    if (shouldSaveAfterInput({ beforeScreen, afterScreen: pet.screen, handled: true })) saveGame();
    return true;
  }

  function turnPage(pet: VPet, press: () => boolean): boolean {
    const isHandled = pressScreen(pet, press, "Option_click");
    // A handled A, C or back press returns the evolution view to the top, while B leaves its
    // scroll position alone.
    if (isHandled) renderer.evolveScrollY = 0;
    return isHandled;
  }

  function confirm(pet: VPet): boolean {
    // Asked before the press, because handling it may change the pet. The offer follows only if
    // the screen took the press.
    const lacksEnergy = energy.lacksEnergy(pet, "B");
    if (pressScreen(pet, () => pressButtonBIfAvailable(pet), "select")) {
      if (lacksEnergy) energy.offer();
      return true;
    }
    if (pet.screen !== "GAME" || state.careMenuIndex < 0 || !canUseButtonB(pet)) return false;
    playSound("select");
    // A false result means that the icon does not stay selected. Menu icons such as food return
    // true, so the next B press reopens them.
    if (!pressCareMenuIcon(pet, state.careMenuIndex, deps)) state.careMenuIndex = -1;
    return true;
  }

  return {
    a(pet) {
      if (!petButtonsEnabled(pet)) return false;
      if (turnPage(pet, () => pet.handleButtonA())) return true;
      if (pet.screen !== "GAME") return false;
      // From no selection, -1, the first press selects icon 0.
      state.careMenuIndex = nextMenuIndex(state.careMenuIndex);
      playSound("Option_click");
      return true;
    },

    b(pet) {
      if (pet.isPaused) return false;
      // Death is handled before the usual button check, so B can still reach the grave. During a
      // rebirth the press is refused.
      if (pet.isDead) {
        if (pet.isRebirthing) return false;
        deps.pressGrave(pet);
        return true;
      }
      if (!canUseButtonB(pet)) return false;
      return pressPaid(deps, pet, "B", () => confirm(pet));
    },

    c(pet) {
      if (!petButtonsEnabled(pet)) return false;
      // Noted before the press, since C clears the selection on success. If the screen ignores C,
      // the press still counts on GAME when it had an icon to deselect.
      const wasSelected = state.careMenuIndex >= 0;
      if (!turnPage(pet, () => pet.handleButtonC())) {
        if (pet.screen !== "GAME" || !wasSelected) return false;
        playSound("Decision");
      }
      state.careMenuIndex = -1;
      return true;
    },

    back: (pet) => petButtonsEnabled(pet) && turnPage(pet, () => pet.handleButtonBack()),
  };
}

/** An egg's buttons work only during scenes and on its status screen. */
function petButtonsEnabled(pet: VPet): boolean {
  return !pet.isDead && isButtonBAvailable(pet);
}
