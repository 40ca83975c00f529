import {
  clearPanelDataset,
  clearRosterDataset,
  mirrorPanelDataset,
  mirrorRosterSelectionDataset,
  type PanelAttributes,
  writeAttributes,
} from "../../panels/page-attributes";
import type { RosterSelectState } from "../../panels/roster-selection/roster-selection";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { PageState } from "../state";
import { canvasState } from "./canvas-state";

export interface PublishedParts {
  state: Readonly<PageState>;
  renderer: CanvasRenderer;
  openPanel(): { attributes(): PanelAttributes } | null;
  rosterSelection(): RosterSelectState | null;
}

/** Keeps the game canvas's data attributes in step with what it shows. */
export function createStatePublisher({ state, renderer, openPanel, rosterSelection }: PublishedParts) {
  const { dataset } = renderer.gameCanvas;
  let hadCover = false;

  return (): void => {
    const selection = rosterSelection();
    if (selection) {
      mirrorRosterSelectionDataset(dataset, selection);
      hadCover = true;
      return;
    }
    const panel = openPanel();
    if (state.pet) {
      const { screen, ...values } = canvasState(state.pet, renderer, Date.now());
      // An open panel tells its own screen.
      writeAttributes(dataset, panel ? values : { ...values, screen: screen ?? "" });
    }
    if (panel) mirrorPanelDataset(dataset, panel.attributes());
    else if (hadCover) {
      clearPanelDataset(dataset);
      clearRosterDataset(dataset);
    }
    hadCover = panel !== null;
  };
}
