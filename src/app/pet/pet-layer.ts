/*
 * Turns presses, keys, wheel turns and pointer moves into actions on the pet, and draws and speaks
 * its current screen. Input first needs a playable pet, then goes to an open popup, and only
 * without one reaches the pet's menu, home view or grave. Menu handlers change the pet and return
 * a result, from which the sound, care bar selection, saving and outside panels follow. Hover and
 * scroll positions live on the renderer, so they have to be reset here when the screen changes.
 */
import type { VPet } from "../../core/vpet";
import type { PetScreen } from "../../data/screens";
import { isConfirmKey } from "../../panels/overlays/panel";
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
} from "../../render/touch/pet-taps";
import { classifyPointerEvent } from "../../render/touch/tap-guard";
import { type WheelScale, wheelStep } from "../../render/touch/wheel-step";
import { getIconAt } from "../../render/widgets/care-bar";
import { drawScrimLabel } from "../../render/widgets/scrim";
import type { HeldPress, Layer, ScreenPress } from "../device/layers";
import type { CanvasSearch } from "../input/canvas-search";
import { playedPet } from "../state";
import { pressCareMenuIcon } from "./care-menu";
import { createDeviceButtons, type DeviceButtonsDeps } from "./device-buttons";
import { createOnlineLists } from "./online-lists";
import { pressPaid } from "./press-energy";
import { spokenPet } from "./spoken-pet";

/**
 * Extends the dependencies of the device buttons, because the whole object is passed on to them.
 */
export interface PetLayerDeps extends DeviceButtonsDeps {
  renderer: CanvasRenderer;
  content: DeviceContent;
  search: CanvasSearch;
  reviveFromBackup(): unknown;
  openCareShop(): unknown;
  openSpeciesProfile(profile: { rosterId: string; name: string }): void;
}

/** Between the care bar and the pet. */
const NOTICE_TOP = 19;
/**
 * Applies to screens, and to popups that bring no wheel scale of their own.
 */
const WHEEL: WheelScale = { scale: 0.22, min: 4, max: 24 };
/** Scroll distance per key press: about half of the visible page. */
const KEY_STEP = 28;
/** Row counts of wrapping menus that have no "up" button: moving up is done by moving down rows - 1 times. */
const WRAPPING_MENUS: Partial<Record<PetScreen, number>> = {
  FOOD_SELECT: 2,
  BATTLE_MODE_SELECT: 3,
  TRAINING_SELECT: 3,
};

/** On these screens the wheel switches maps instead of scrolling. */
const MAP_SCREENS: ReadonlySet<PetScreen> = new Set<PetScreen>(["QUEST_MAP_SELECT", "QUEST_STAGE_SELECT"]);

/** The pet's screen, with its menus, popups and care bar. */
export function createPetLayer(deps: PetLayerDeps): Layer {
  const { state, renderer, content, energy, playSound, saveGame } = deps;
  const { screens, popups } = content;
  const buttons = createDeviceButtons(deps);
  const onlineLists = createOnlineLists(playSound);

  /** The pet, or null while it is evolving, stopped for a change or controlled by another device. */
  const playable = () => {
    const pet = playedPet(state);
    return pet?.isEvolving || state.isSwitchingPet ? null : pet;
  };
  // When several popups are open, the last in the list wins. The check for evolving matters to
  // speech, which asks with the page's pet directly and not through playable.
  const openPopup = (pet: VPet): DevicePopup | undefined =>
    pet.isEvolving ? undefined : popups.findLast((popup) => popup.isOpen(pet));

  function clearHover(): void {
    renderer.hoverIndex = -1;
    renderer.hoverMenuHint = null;
  }

  /** Runs the action, and clears the hover state if it changed the screen. */
  function act<Result>(pet: VPet, action: () => Result): Result {
    // The name is kept beforehand because the action changes the pet in place.
    const { screen } = pet;
    const result = action();
    if (pet.screen !== screen) {
      clearHover();
      if (pet.screen === "STATUS") renderer.evolveScrollY = 0;
    }
    return result;
  }

  // Carries out what a handler's result asks for. An unhandled result has no effect and gives
  // false. Without a menuIndex the care bar keeps its selection, while an explicit -1 would clear
  // it.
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
    // Asked before the hit runs, since the hit can change the pet's state on which the answer
    // depends. The offer follows only if the hit was handled.
    const lacksEnergy = energy.lacksEnergy(pet, hit);
    const isHandled = finishHit(act(pet, () => handleMenuHit(screens, hit, pet, renderer)));
    if (isHandled && lacksEnergy) energy.offer();
    return isHandled;
  }

  // On a scrolling screen the tap is handed back to the caller, so that a drag can scroll instead.
  // Other screens act at once.
  function pressMenu(pet: VPet, point: ScreenPress): HeldPress | boolean {
    const screen = screens[pet.screen];
    const hit = hitTestScreen(screens, point, pet, renderer);
    if (hit === "ONLINE_SEARCH") {
      playSound("Cursor");
      deps.search.begin(onlineLists.searchBox(pet), point.event);
      return true;
    }
    // This check sees each remaining hit, and one that it refuses is swallowed before any energy
    // is paid.
    if (hit && !canTriggerManualEvolution(pet, hit)) return true;
    const tap = () => {
      // The hit was found when the press began, so scrolling in between does not change what the
      // tap runs. A press that needs payment may run later still, and pressPaid drops it if the
      // pet or screen has changed by then.
      if (hit) pressPaid(deps, pet, hit, () => performHit(pet, hit));
      else
        finishHit({
          ...act(pet, () => closeMenuOnOutsideTap(screens, point, pet, renderer)),
          sound: "Decision",
        });
    };
    if (screen?.scroll) {
      const isFinger = classifyPointerEvent(point.event).touchLike;
      // A scale of 0.45 would turn a finger's 20 pixels into 9. A mouse, or a screen without a
      // scale, gets a pace of 1.
      const pace = (isFinger && screen.touchScrollScale?.(pet)) || 1;
      return { tap, drag: (step) => void screen.scroll?.(step * pace, pet, renderer) };
    }
    tap();
    return true;
  }

  // A press beside the popup's buttons does nothing but is still taken, so it cannot reach the
  // screen behind. Popup hits go to the popup's own handler, without the prepayment that menu hits
  // pass through.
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
    // Icons are tested first, so an icon wins where it overlaps the pet.
    const icon = getIconAt(renderer, x, y);
    if (icon >= 0) {
      playSound("select");
      act(pet, () => pressCareMenuIcon(pet, icon, deps));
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
    if (hit === "REVIVE_BACKUP") deps.reviveFromBackup();
    else if (hit) deps.pressGrave(pet);
  }

  /** Escape goes up one menu or closes it. It cannot just press C, which only moves the selection in some menus. */
  function leave(pet: VPet): boolean {
    // A screen with bounds but no back target of its own is left through CLOSE. With neither, the
    // key acts as button C.
    const { bounds, back = bounds && "CLOSE" } = screens[pet.screen] ?? {};
    if (!back) return buttons.c(pet);
    return finishHit({ ...handleMenuHit(screens, back, pet, renderer), sound: "Decision" });
  }

  /** Scrolls a page, moves through a list, or aims the shot in the shoot training. */
  function pressUpOrDown(pet: VPet, isUp: boolean): boolean {
    const { screen } = pet;
    if (screen === "GAME") return false;
    if (screen === "STATUS")
      return screens[screen]?.scroll?.(isUp ? -KEY_STEP : KEY_STEP, pet, renderer) ?? false;
    if (screen === "TRAINING_MEDIUM") return isUp ? buttons.a(pet) : buttons.b(pet);
    if (!isUp) return buttons.a(pet);
    // Starts at 2 because the last step goes through buttons.a below. With three rows the loop
    // runs once, so two moves down take row 0 to row 2. With two rows it does not run, and the
    // single step is enough.
    for (let row = 2; row < (WRAPPING_MENUS[screen] ?? 0); row += 1) pet.handleButtonA();
    return screen in WRAPPING_MENUS ? buttons.a(pet) : buttons.back(pet);
  }

  function pressKey(pet: VPet, key: string): boolean {
    // The player lists come first, because letters and spaces typed there belong to the search and
    // a space would otherwise press B. Next comes the screen's own handler, which returns true
    // when it is done or a hit to perform. Only then do the general keys apply.
    if (onlineLists.key(pet, key)) return true;
    const own = screens[pet.screen]?.pressKey?.(key, pet, renderer);
    if (own) return own === true || performHit(pet, own);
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

    // Uses the page's pet and not the playable one, so a pet that is evolving or played elsewhere
    // is still drawn.
    draw() {
      if (!state.pet) return;
      drawOmbrix(renderer, state.pet, content, { menuIndex: state.careMenuIndex, present: false });
      if (state.isPlayedElsewhere) drawScrimLabel(renderer, "IN ANOTHER DEVICE", NOTICE_TOP);
      else if (state.pet.isPaused) drawScrimLabel(renderer, "PAUSED", NOTICE_TOP);
    },

    speak() {
      const { pet } = state;
      if (!pet) return "";
      return openPopup(pet)?.speak?.(pet, renderer) ?? spokenPet(pet, state.careMenuIndex, screens, renderer);
    },

    // A popup without a question of its own stands for one itself. A screen without one gives no
    // question.
    question() {
      const pet = playable();
      const popup = pet && openPopup(pet);
      return pet && ((popup ?? screens[pet.screen])?.question?.(pet) || popup);
    },

    // An open popup counts as one place wherever the point is. Otherwise the place is BACK, the
    // current section or the screen's name.
    placeAt(point) {
      const pet = playable();
      if (!pet) return null;
      const popup = openPopup(pet);
      if (popup) return popup.question?.(pet) ?? popup;
      const { back, section } = screens[pet.screen] ?? {};
      const hit = hitTestScreen(screens, point, pet, renderer);
      // BACK stays in its place from menu to menu, and the X from section to section.
      if (hit && hit === back) return "BACK";
      return (hit !== "CLOSE" && section?.(pet)) || pet.screen;
    },

    risk(input) {
      const pet = playable();
      if (!pet) return null;
      const popup = openPopup(pet);
      const shown = popup ?? screens[pet.screen];
      // What Enter would press. Popups with several answers let the keys select one first.
      const keyHit = popup?.risk ? renderer.hoverMenuHint : "B";
      const hit = "key" in input ? isConfirmKey(input.key) && keyHit : shown?.hit?.(input, pet, renderer);
      // Without a risk rule of its own, a popup or screen counts a hit as a cost unless the id
      // ends in CLOSE. A key that confirms nothing, or a point that hits nothing, has no risk.
      if (shown?.risk) return shown.risk(hit || null, pet, renderer);
      return hit && !hit.endsWith("CLOSE") ? "cost" : null;
    },

    press(press) {
      const pet = playable();
      // Comes before the checks, so that a press ends the search even when the pet cannot be
      // played. A press on the search box starts it again in pressMenu.
      deps.search.end();
      if (!pet) return true;
      const popup = openPopup(pet);
      if (popup) return pressPopup(pet, popup, press);
      // Stands after the popup, which therefore still takes presses when this check stops those on
      // the screen.
      if (!isButtonBAvailable(pet)) return true;
      // An open menu comes before the dead pet, so its album can be closed without pressing the
      // grave.
      if (pet.screen !== "GAME") return pressMenu(pet, press);
      if (pet.isDead) pressDead(pet, press);
      else pressHome(pet, press);
      return true;
    },

    hover(point) {
      const pet = playable();
      // Cleared before the early returns, so that none of them leaves an old highlight behind.
      clearHover();
      if (!pet) return false;
      const popup = openPopup(pet);
      if (popup) renderer.hoverMenuHint = (popup.hover ?? popup.hit)?.(point, pet, renderer) ?? null;
      else if (pet.isPaused) return false;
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
      // The pause blocks keys only when no popup is open.
      if (!popup) return !pet.isPaused && act(pet, () => pressKey(pet, key));
      popup.key?.(key, pet, renderer);
      // Tab still moves the focus out of the device.
      return key !== "Tab";
    },

    wheel(deltaY) {
      const pet = playable();
      if (!pet || deltaY === 0) return false;
      const popup = openPopup(pet);
      if (!popup && pet.isPaused) return false;
      if (!popup && MAP_SCREENS.has(pet.screen)) {
        // Down is button A and up is button C. The sound plays only if the button had an effect,
        // but the turn is taken in both cases.
        if (deltaY > 0 ? pet.handleButtonA() : pet.handleButtonC()) playSound("Cursor");
        return true;
      }
      if (!popup && onlineLists.wheel(pet, deltaY)) return true;
      const scroll = (popup ?? screens[pet.screen])?.scroll;
      // A popup takes the turn even if it cannot scroll, so nothing behind it moves.
      return scroll?.(wheelStep(deltaY, popup?.wheel ?? WHEEL), pet, renderer) || popup !== undefined;
    },
  };
}
