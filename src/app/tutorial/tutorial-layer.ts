import type { VPet } from "../../core/vpet";
import type { PetSound } from "../../data/screens";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { DeviceScreens, ScreenPoint } from "../../render/device-screen";
import { hitTestScreen } from "../../render/menu-actions";
import { petStatusHit } from "../../render/touch/pet-taps";
import { getIconAt, MENU_ICON_NAMES } from "../../render/widgets/care-bar";
import type { Layer } from "../device/layers";
import { spokenPet } from "../pet/spoken-pet";
import { type PageState, playedPet } from "../state";
import type { TutorialController } from "./controller";
import { drawTutorialOverlay } from "./draw-overlay";
import type { Guide } from "./guides";
import { hitTutorialOverlay, targetIcon, tutorialOverlayLayout, tutorialTargetRect } from "./overlay-layout";

export interface TutorialLayerDeps {
  state: PageState;
  controller: TutorialController;
  renderer: CanvasRenderer;
  screens: DeviceScreens;
  /** Whether a panel, a popup or a prompt has the player's attention. */
  isCovered(pet: VPet): boolean;
  playSound(sound: PetSound): void;
}

const KEY_HELP = "Enter follows the guide, Escape pauses the tutorial, S skips it.";

/** Shows the due guide over the pet's screen, and lets only presses on its target through. */
export function createTutorialLayer(deps: TutorialLayerDeps): Layer & { guide(): Guide | null } {
  const { state, controller, renderer, screens, playSound } = deps;
  /** The guide that was showing at the last key press. */
  let keyedGuide: Guide | null = null;

  /** A guide whose target is not on the screen counts as none, so that it blocks nothing. */
  function current() {
    const pet = playedPet(state);
    const guide = pet && controller.getGuide(pet);
    if (!pet || !guide || !renderer.hasFonts || deps.isCovered(pet)) return null;
    const target = tutorialTargetRect(guide.target, pet, renderer.bufferCanvas, renderer.iconLayoutSize);
    return target && { pet, guide, target };
  }

  function layoutOf({ guide, target }: NonNullable<ReturnType<typeof current>>) {
    const wrap = (width: number) => renderer.font.getWrappedTextLines(guide.message, width);
    return tutorialOverlayLayout(target, wrap, renderer.bufferCanvas);
  }

  /** Names the control that the pet's layer would press. */
  function pressKeyAt(pet: VPet, point: ScreenPoint): string {
    if (pet.screen !== "GAME") return `menu:${hitTestScreen(screens, point, pet, renderer)}`;
    const icon = MENU_ICON_NAMES[getIconAt(renderer, point.x, point.y)];
    return icon ? `icon:${icon}` : petStatusHit(point, pet) ? "pet" : "";
  }

  function leave(button: "back" | "skip"): true {
    if (button === "back") controller.pause();
    else controller.skip();
    playSound("Decision");
    return true;
  }

  /** Selects the guide's control, unless the player has selected an icon. */
  function confirmOnHome(guide: Guide): void {
    if (state.careMenuIndex < 0) {
      state.careMenuIndex = targetIcon(guide.target === "pet" ? "icon:status" : guide.target);
    }
    controller.notifyTarget(`icon:${MENU_ICON_NAMES[state.careMenuIndex]}`, guide);
  }

  return {
    guide: () => current()?.guide ?? null,
    isOpen: () => current() !== null,

    draw() {
      const shown = current();
      if (shown) drawTutorialOverlay(renderer, layoutOf(shown));
    },

    speak() {
      const shown = current();
      if (!shown) return "";
      const screen = spokenPet(shown.pet, state.careMenuIndex, screens, renderer);
      const help = shown.pet.screen === "GAME" && state.careMenuIndex < 0 ? ` ${KEY_HELP}` : "";
      return `${screen}. Tutorial: ${shown.guide.message.toLowerCase()}${help}`;
    },

    placeAt({ x, y }) {
      const shown = current();
      const hit = shown && hitTutorialOverlay(layoutOf(shown), x, y);
      return hit === "back" || hit === "skip" ? hit : undefined;
    },

    press(point) {
      const shown = current();
      if (!shown) return false;
      const hit = hitTutorialOverlay(layoutOf(shown), point.x, point.y);
      if (hit === "back" || hit === "skip") return leave(hit);
      if (hit === "target" && controller.notifyTarget(pressKeyAt(shown.pet, point), shown.guide))
        return false;
      playSound("Cursor");
      return true;
    },

    hover({ x, y }) {
      const shown = current();
      const hit = shown ? hitTutorialOverlay(layoutOf(shown), x, y) : "target";
      return hit === "target" ? undefined : hit !== "blocked";
    },

    /** Never withholds a key that the pet's screen would use. */
    key({ key }) {
      const shown = current();
      if (!shown) return false;
      if (key.toLowerCase() === "s") return leave("skip");
      const isNewGuide = shown.guide !== keyedGuide;
      keyedGuide = shown.guide;
      if (shown.pet.screen !== "GAME") return false;
      // An icon that is still selected from the previous step would lead away from this one.
      if (isNewGuide) state.careMenuIndex = -1;
      if (key === "Escape" && state.careMenuIndex < 0) return leave("back");
      if (key === "Enter" || key === " ") confirmOnHome(shown.guide);
      return false;
    },
  };
}
