import {
  clearPanel,
  clearRosterSelection,
  createCanvasAttributes,
  mirrorPanel,
  mirrorRosterSelection,
  type PanelAttributes,
} from "../../panels/page-attributes";
import type { RosterSelectState } from "../../panels/roster-selection/roster-selection";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { PageState } from "../state";
import { canvasState } from "./canvas-state";

export interface StatePublisherDeps {
  state: Readonly<PageState>;
  renderer: CanvasRenderer;
  openPanel(): { attributes(): PanelAttributes } | null;
  isFusing(): boolean;
  rosterSelection(): RosterSelectState | null;
}

/** Returns a function that syncs the game canvas's data attributes with what it shows. */
export function createStatePublisher({
  state,
  renderer,
  openPanel,
  rosterSelection,
  isFusing,
}: StatePublisherDeps) {
  const canvas = createCanvasAttributes(renderer.gameCanvas.dataset);

  return (): void => {
    const selection = rosterSelection();
    if (selection) {
      mirrorRosterSelection(canvas, selection);
      return;
    }
    const panel = openPanel();
    if (state.pet) {
      const { screen, ...values } = canvasState(state.pet, renderer, Date.now());
      // An open panel writes its own `screen` attribute.
      canvas.write(panel ? values : { ...values, screen: isFusing() ? "STORAGE_KINVEX" : (screen ?? "") });
    }
    if (panel) mirrorPanel(canvas, panel.attributes());
    else {
      clearPanel(canvas);
      clearRosterSelection(canvas);
    }
  };
}
