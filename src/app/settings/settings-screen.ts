import type { Panel } from "../../panels/overlays/panel";
import type { PanelController } from "../../panels/overlays/panel-controller";
import type { SettingsPanel } from "../../panels/settings/settings-panel";
import type { PageState } from "../state";

export interface SettingsScreenDeps {
  state: Readonly<Pick<PageState, "pet">>;
  panels: Pick<PanelController, "current" | "open" | "close">;
  rosterSelection: { state(): { loading: boolean } | null; close(): void };
  createPanel(): SettingsPanel;
}

/** Opens and closes the settings panel. A player without a pet returns to the panel that it replaced. */
export function createSettingsScreen(deps: SettingsScreenDeps) {
  const { state, panels, rosterSelection } = deps;
  let panel: SettingsPanel | null = null;
  let replaced: Panel | null = null;

  /** The settings panel, while it is the open one. */
  const current = () => (panels.current() === panel ? panel : null);

  return {
    current,

    /** Returns null while an egg is being hatched. */
    open(): SettingsPanel | null {
      if (rosterSelection.state()?.loading) return null;
      rosterSelection.close();
      if (!current()) replaced = panels.current();
      panel = deps.createPanel();
      panels.open(panel);
      return panel;
    },

    close({ immediate = false } = {}): void {
      if (!current()) return;
      if (!state.pet && replaced) panels.open(replaced);
      else panels.close({ immediate });
    },
  };
}
