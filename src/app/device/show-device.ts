import type { PanelController } from "../../panels/overlays/panel-controller";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { PageState } from "../state";

export interface ShowDeviceDeps {
  state: PageState;
  renderer: CanvasRenderer;
  panels: Pick<PanelController, "close">;
  render(): unknown;
}

/** Returns a function that closes whatever covers the pet's screen and gives that screen the keyboard focus. */
export function createShowDevice({ state, renderer, panels, render }: ShowDeviceDeps): () => void {
  return () => {
    panels.close({ immediate: true });
    state.careMenuIndex = -1;
    Object.assign(renderer, { hoverIndex: -1, hoverMenuHint: null, evolveScrollY: 0 });
    void render();
    renderer.gameCanvas.focus({ preventScroll: true });
  };
}
