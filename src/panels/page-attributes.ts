import {
  type RosterSelectState,
  selectedEggOption,
  selectedRoster,
} from "./roster-selection/roster-selection";

/** What the canvas tells of an open panel, with the value of whatever a panel does not name. */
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

/** `screen` is the name under which the home-screen widget knows a panel. */
export type PanelAttributes = { screen: string; canvasPanel: string } & {
  [Key in keyof typeof PANEL_ATTRIBUTES]?: string | number | boolean;
};

/** Writes the canvas's attributes that have changed. */
export function writeAttributes(
  dataset: DOMStringMap,
  values: Readonly<Record<string, string | number | boolean>>,
): void {
  for (const [key, value] of Object.entries(values)) {
    const text = String(value);
    if (dataset[key] !== text) dataset[key] = text;
  }
}

export function mirrorPanelDataset(dataset: DOMStringMap, attributes: PanelAttributes): void {
  clearRosterDataset(dataset);
  writeAttributes(dataset, { widgetReady: true, ...PANEL_ATTRIBUTES, ...attributes });
}

export function mirrorRosterSelectionDataset(dataset: DOMStringMap, state: RosterSelectState): void {
  clearPanelDataset(dataset);
  writeAttributes(dataset, {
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

export function clearPanelDataset(dataset: DOMStringMap): void {
  for (const key of Object.keys(PANEL_ATTRIBUTES)) delete dataset[key];
}

export function clearRosterDataset(dataset: DOMStringMap): void {
  for (const key of ROSTER_ATTRIBUTES) delete dataset[key];
}
