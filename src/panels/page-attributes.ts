/*
 * Mirrors the state of the open panel or of the roster selection onto the canvas's data
 * attributes. Both mirror functions first clear the other's group of attributes, then write their
 * own through a shared writer that remembers what it last wrote. `screen` belongs to neither
 * group, so it stays until the next write replaces it.
 */
import {
  type RosterSelectState,
  selectedEggOption,
  selectedRoster,
} from "./roster-selection/roster-selection";

/** The canvas's panel attributes and their defaults. */
const PANEL_ATTRIBUTES = {
  canvasPanel: "",
  canvasPanelLoading: "false",
  canvasPanelError: "",
  canvasPanelSelection: "0",
  canvasPanelScrollY: "0",
  canvasPanelConfirm: "",
  canvasPanelRequiresWake: "false",
  canvasSettingsCategory: "",
  canvasSettingsVersion: "",
  canvasPanelView: "",
  canvasFrameId: "",
  canvasFrameFilter: "",
  canvasFrameLocked: "false",
  canvasBackgroundTheme: "",
  canvasBackgroundDescription: "",
  canvasBackgroundPeriod: "",
  canvasBackgroundVariantCount: "",
  eggUnlockedId: "",
  eggUnlockedLabel: "",
};

const ROSTER_ATTRIBUTES = [
  "rosterFilter",
  "rosterCategory",
  "rosterMode",
  "rosterSearch",
  "rosterSelected",
  "eggSelected",
] as const;

/** `screen` identifies the panel to the home-screen widget. */
export type PanelAttributes = { screen: string; canvasPanel: string } & {
  /**
   * Leave a key out to get its default. An explicit undefined would replace the default when
   * `mirrorPanel` spreads the objects.
   */
  [Key in keyof typeof PANEL_ATTRIBUTES]?: string | number | boolean;
};

/** Keyed by dataset name. */
export type AttributeValues = Readonly<Record<string, string | number | boolean>>;

export type CanvasAttributes = ReturnType<typeof createCanvasAttributes>;

/** Writes only changed attributes. Values are cached because reading the dataset is slow. */
export function createCanvasAttributes(dataset: DOMStringMap) {
  // This cache stands in for the dataset, so these attributes must be changed through this object
  // alone. After a change made elsewhere, `write` would still skip a value it believes is showing.
  const shown = new Map<string, unknown>();
  return {
    write(values: AttributeValues): void {
      for (const key in values) {
        const value = values[key];
        if (shown.get(key) === value) continue;
        shown.set(key, value);
        dataset[key] = String(value);
      }
    },
    clear(keys: readonly string[]): void {
      // Only keys written through this object are removed, as `delete` on the map returns false
      // for the others.
      for (const key of keys) if (shown.delete(key)) delete dataset[key];
    },
  };
}

export function mirrorPanel(canvas: CanvasAttributes, attributes: PanelAttributes): void {
  clearRosterSelection(canvas);
  // Later spreads win, so the panel's values override the defaults. Writing the defaults each time
  // also resets what the previous panel set: a scroll position of 40 returns to "0" when the next
  // panel gives none.
  canvas.write({ widgetReady: true, ...PANEL_ATTRIBUTES, ...attributes });
}

export function mirrorRosterSelection(canvas: CanvasAttributes, state: RosterSelectState): void {
  clearPanel(canvas);
  // A missing category, roster or egg is written as an empty string, so its attribute exists
  // throughout the selection.
  canvas.write({
    screen: "ROSTER_SELECT",
    menuPage: 0,
    rosterFilter: "all",
    rosterCategory: state.category ?? "",
    rosterMode: state.mode,
    rosterSearch: state.searchQuery,
    rosterSelected: selectedRoster(state)?.id ?? "",
    eggSelected: selectedEggOption(state)?.id ?? "",
  });
}

export function clearPanel(canvas: CanvasAttributes): void {
  canvas.clear(Object.keys(PANEL_ATTRIBUTES));
}

export function clearRosterSelection(canvas: CanvasAttributes): void {
  canvas.clear(ROSTER_ATTRIBUTES);
}
