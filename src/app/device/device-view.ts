import { isTrainingGame } from "../../core/training/screens";
import type { PanelController } from "../../panels/overlays/panel-controller";
import { ALBUM_PAGE } from "../../panels/status/status-window";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { type PageState, playedPet } from "../state";

export interface DeviceViewDeps {
  state: PageState;
  renderer: CanvasRenderer;
  panels: Pick<PanelController, "close">;
  /** Shows the field guide to a player without a creature. */
  openGuideWithoutPet(): unknown;
  playSound(sound: "Decision"): void;
  render(): unknown;
}

/** Leads from elsewhere on the page to the creature's own screen. */
export function createDeviceView(deps: DeviceViewDeps) {
  const { state, renderer, panels } = deps;

  /** Closes what lies over the creature's screen, and takes the keys. */
  function showDevice(): void {
    panels.close({ immediate: true });
    state.careMenuIndex = -1;
    Object.assign(renderer, { hoverIndex: -1, hoverMenuHint: null, evolveScrollY: 0 });
    void deps.render();
    renderer.gameCanvas.focus({ preventScroll: true });
  }

  return {
    showDevice,

    openFieldGuide(): void {
      const pet = playedPet(state);
      if (!pet) return void deps.openGuideWithoutPet();
      // An evolution is seen only once, and a training that is left is never ended.
      if (pet.isEvolving || isTrainingGame(pet.screen)) return;
      Object.assign(pet, { screen: "STATUS", menuPage: ALBUM_PAGE });
      deps.playSound("Decision");
      showDevice();
    },
  };
}
