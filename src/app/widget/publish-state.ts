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
import { createWidgetViews } from "./widget-views";

export interface StatePublisherDeps {
  state: Readonly<PageState>;
  renderer: CanvasRenderer;
  openPanel(): { attributes(): PanelAttributes } | null;
  isFusing(): boolean;
  rosterSelection(): RosterSelectState | null;
  /** The views that only the widget shows are costly, so a browser skips them. */
  hasWidgetBridge(): boolean;
}

/** Returns a function that syncs the game canvas's data attributes with what it shows. */
export function createStatePublisher(deps: StatePublisherDeps) {
  const { state, renderer, openPanel, rosterSelection, isFusing, hasWidgetBridge } = deps;
  const widgetViews = createWidgetViews();
  const canvas = createCanvasAttributes(renderer.gameCanvas.dataset);

  return (): void => {
    const selection = rosterSelection();
    if (selection) {
      mirrorRosterSelection(canvas, selection);
      return;
    }
    const panel = openPanel();
    if (state.pet) {
      const now = Date.now();
      const { screen, ...values } = canvasState(state.pet, renderer, now);
      if (hasWidgetBridge()) Object.assign(values, widgetViews(state.pet, now));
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
