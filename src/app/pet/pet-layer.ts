import type { VPet } from "../../core/vpet";
import type { PetScreen } from "../../data/screens";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { MenuHitResult, ScreenPoint } from "../../render/device-screen";
import { type DeviceContent, type DevicePopup, drawOmbrix } from "../../render/draw-device";
import type { MenuHitId } from "../../render/hits";
import { closeMenuOnOutsideTap, handleMenuHit, hitTestScreen } from "../../render/menu-actions";
import {
  canTriggerManualEvolution,
  deathScreenHit,
  isButtonBAvailable,
  petStatusHit,
} from "../../render/touch/creature-taps";
import { classifyPointerEvent } from "../../render/touch/tap-guard";
import { getIconAt } from "../../render/widgets/care-bar";
import type { HeldPress, Layer, ScreenPress } from "../device/layers";
import type { CanvasSearch } from "../input/canvas-search";
import { type WheelPace, wheelStep } from "../input/wheel-step";
import { playedPet } from "../state";
import { runCareIcon } from "./care-menu";
import { createDeviceButtons, type DeviceButtonsDeps } from "./device-buttons";
import { createOnlineLists } from "./online-lists";
import { pressPaid } from "./press-energy";
import { spokenPet } from "./spoken-pet";

export interface DeviceLayerDeps extends DeviceButtonsDeps {
  renderer: CanvasRenderer;
  content: DeviceContent;
  search: CanvasSearch;
  /** What a dead creature offers besides its rebirth; answers whether the control was one of these. */
  pressGrave(pet: VPet, hit: MenuHitId): boolean;
  /** Sells what clears care mistakes. */
  openCareShop(): unknown;
  /** Shows what is known of a species that the player has tapped. */
  openSpeciesProfile(profile: { rosterId: string; name: string }): void;
}

const WHEEL: WheelPace = { share: 0.22, least: 4, most: 24 };
/** How far a key moves a page: about half of what is seen of it. */
const KEY_STEP = 28;
/** Menus of so many rows in which no button leads up: one up is all others down. */
const ROUND_MENUS: Partial<Record<PetScreen, number>> = {
  FOOD_SELECT: 2,
  BATTLE_MODE_SELECT: 3,
  TRAINING_SELECT: 3,
};

/** Maps that lie side by side: the wheel goes to the next one. */
const MAP_SCREENS: ReadonlySet<PetScreen> = new Set<PetScreen>(["QUEST_MAP_SELECT", "QUEST_STAGE_SELECT"]);

/** The creature's own screen, with its menus, popups and care bar. */
export function createDeviceLayer(deps: DeviceLayerDeps): Layer {
  const { state, renderer, content, energy, playSound, saveGame } = deps;
  const { screens, popups } = content;
  const buttons = createDeviceButtons(deps);
  const onlineLists = createOnlineLists(playSound);

  /** The creature when it may be played with; null while it evolves or is only shown, and has no controls. */
  const playable = () => {
    const pet = playedPet(state);
    return pet?.isEvolving ? null : pet;
  };
  const openPopup = (pet: VPet): DevicePopup | undefined => popups.findLast((popup) => popup.isOpen(pet));

  function clearHover(): void {
    renderer.hoverIndex = -1;
    renderer.hoverMenuHint = null;
  }

  /** Does what was asked, and forgets what the pointer rested on when another screen has come. */
  function act<Result>(pet: VPet, action: () => Result): Result {
    const { screen } = pet;
    const result = action();
    if (pet.screen !== screen) {
      clearHover();
      if (pet.screen === "STATUS") renderer.evolveScrollY = 0;
    }
    return result;
  }

  function finishHit(result: MenuHitResult): boolean {
    if (!result.handled) return false;
    const { sound = "select", menuIndex = state.careMenuIndex } = result;
    playSound(sound === "Cursor" ? "Option_click" : sound);
    state.careMenuIndex = menuIndex;
    if (result.resetStatusScroll) renderer.evolveScrollY = 0;
    if (result.clearHover) clearHover();
    if (result.shouldSave) saveGame();
    if (result.economyAction) deps.openCareShop();
    if (result.fieldGuideProfile) deps.openSpeciesProfile(result.fieldGuideProfile);
    return true;
  }

  function performHit(pet: VPet, hit: MenuHitId): boolean {
    const isShort = energy.isShort(pet, hit);
    const isHandled = finishHit(act(pet, () => handleMenuHit(screens, hit, pet, renderer)));
    if (isHandled && isShort) energy.offer();
    return isHandled;
  }

  function pressMenu(pet: VPet, point: ScreenPress): HeldPress | boolean {
    const screen = screens[pet.screen];
    const hit = hitTestScreen(screens, point, pet, renderer);
    if (hit === "ONLINE_SEARCH") {
      playSound("Cursor");
      deps.search.begin(onlineLists.searchBox(pet), point.event);
      return true;
    }
    if (hit && !canTriggerManualEvolution(pet, hit)) return true;
    const tap = () => {
      if (hit) pressPaid(deps, pet, hit, () => performHit(pet, hit));
      else
        finishHit({
          ...act(pet, () => closeMenuOnOutsideTap(screens, point, pet, renderer)),
          sound: "Decision",
        });
    };
    if (screen?.scroll) {
      const isFinger = classifyPointerEvent(point.event).touchLike;
      const pace = (isFinger && screen.fingerPace?.(pet)) || 1;
      return { tap, drag: (step) => void screen.scroll?.(step * pace, pet, renderer) };
    }
    tap();
    return true;
  }

  function pressPopup(pet: VPet, popup: DevicePopup, point: ScreenPoint): HeldPress | boolean {
    const hit = popup.hit?.(point, pet, renderer) ?? null;
    const tap = () => {
      const result = hit && popup.act?.(hit, pet, renderer);
      if (result) finishHit(result);
    };
    if (popup.scroll) return { tap, drag: (step) => void popup.scroll?.(step, pet, renderer) };
    tap();
    return true;
  }

  function pressHome(pet: VPet, { x, y }: ScreenPoint): void {
    const icon = getIconAt(renderer, x, y);
    if (icon >= 0) {
      playSound("select");
      act(pet, () => runCareIcon(pet, icon, deps));
      state.careMenuIndex = -1;
    } else if (petStatusHit({ x, y }, pet)) {
      playSound("select");
      act(pet, () => {
        pet.screen = "STATUS";
        pet.menuPage = 0;
      });
    }
  }

  function pressDead(pet: VPet, point: ScreenPoint): void {
    const hit = deathScreenHit(point, pet);
    if (!hit || deps.pressGrave(pet, hit) || hit === "REVIVE_BACKUP") return;
    playSound("Decision");
    pet.startRebirth();
  }

  /** In some menus C only moves about, so this key leads one menu up or closes them. */
  function leave(pet: VPet): boolean {
    const { bounds, back = bounds && "CLOSE" } = screens[pet.screen] ?? {};
    if (!back) return buttons.c(pet);
    return finishHit({ ...handleMenuHit(screens, back, pet, renderer), sound: "Decision" });
  }

  /** Pages are scrolled, lists gone through, and a shot flies where the arrow points. */
  function pressUpOrDown(pet: VPet, isUp: boolean): boolean {
    const { screen } = pet;
    if (screen === "GAME") return false;
    if (screen === "STATUS")
      return screens[screen]?.scroll?.(isUp ? -KEY_STEP : KEY_STEP, pet, renderer) ?? false;
    if (screen === "TRAINING_MEDIUM") return isUp ? buttons.a(pet) : buttons.b(pet);
    if (!isUp) return buttons.a(pet);
    for (let row = 2; row < (ROUND_MENUS[screen] ?? 0); row += 1) pet.handleButtonA();
    return screen in ROUND_MENUS ? buttons.a(pet) : buttons.back(pet);
  }

  function pressKey(pet: VPet, key: string): boolean {
    if (onlineLists.key(pet, key)) return true;
    switch (key) {
      case "ArrowRight":
        return buttons.a(pet);
      case "Enter":
      case " ":
        return buttons.b(pet);
      case "ArrowLeft":
      case "Backspace":
        return buttons.c(pet);
      case "Escape":
        return leave(pet);
      case "ArrowDown":
      case "ArrowUp":
        return pressUpOrDown(pet, key === "ArrowUp");
      default:
        return false;
    }
  }

  return {
    isOpen: () => state.pet !== null,

    draw() {
      if (!state.pet) return;
      drawOmbrix(renderer, state.pet, content, { menuIndex: state.careMenuIndex, present: false });
    },

    speak: () => (state.pet ? spokenPet(state.pet, state.careMenuIndex, screens, renderer) : ""),

    press(press) {
      const pet = playable();
      deps.search.end();
      if (!pet) return true;
      const popup = openPopup(pet);
      if (popup) return pressPopup(pet, popup, press);
      if (!isButtonBAvailable(pet)) return true;
      if (pet.screen !== "GAME") return pressMenu(pet, press);
      if (pet.isDead) pressDead(pet, press);
      else pressHome(pet, press);
      return true;
    },

    hover(point) {
      const pet = playable();
      clearHover();
      if (!pet || pet.isPaused) return false;
      const popup = openPopup(pet);
      if (popup) renderer.hoverMenuHint = popup.hit?.(point, pet, renderer) ?? null;
      else if (pet.screen !== "GAME") renderer.hoverMenuHint = hitTestScreen(screens, point, pet, renderer);
      else if (pet.isDead) renderer.hoverMenuHint = deathScreenHit(point, pet);
      else {
        renderer.hoverIndex = pet.stage > 0 ? getIconAt(renderer, point.x, point.y) : -1;
        if (renderer.hoverIndex < 0) renderer.hoverMenuHint = petStatusHit(point, pet);
      }
      return renderer.hoverIndex >= 0 || renderer.hoverMenuHint !== null;
    },

    leave: clearHover,

    key({ key }) {
      const pet = playable();
      if (!pet) return false;
      const popup = openPopup(pet);
      if (!popup) return act(pet, () => pressKey(pet, key));
      popup.key?.(key, pet, renderer);
      return true;
    },

    wheel(deltaY) {
      const pet = playable();
      if (!pet || pet.isPaused || deltaY === 0) return false;
      const popup = openPopup(pet);
      if (!popup && MAP_SCREENS.has(pet.screen)) {
        if (deltaY > 0 ? pet.handleButtonA() : pet.handleButtonC()) playSound("Cursor");
        return true;
      }
      const scroll = (popup ?? screens[pet.screen])?.scroll;
      const isMoved = scroll?.(wheelStep(deltaY, WHEEL), pet, renderer) ?? false;
      // At the end of the quests the wheel would begin to enlarge the device.
      return isMoved || popup !== undefined || pet.screen === "BATTLE_SELECT";
    },
  };
}
