/*
 * Builds the settings row that asks the Android shell to add the widget and shows whether there is
 * one already.
 */
import type { SettingsRow } from "../../panels/settings/settings-row";
import type { Logger } from "../../shared/logger";
import type { AndroidShell } from "./android-shell";

/** Adds the game's widget to the Android home screen. Hidden in a browser. */
export function widgetRow(bridge: AndroidShell["AndroidWidget"], logger: Logger): SettingsRow {
  function hasWidget(): boolean {
    // A bridge that throws counts as having no widget, so the row reads "ADD" and the settings
    // still render.
    try {
      return bridge?.hasWidget?.() === true;
    } catch {
      return false;
    }
  }

  return {
    isAvailable: () => typeof bridge?.requestAddWidget === "function",
    value: () => (hasWidget() ? "ADDED" : "ADD"),
    choose() {
      try {
        bridge?.requestAddWidget?.();
      } catch (error) {
        logger.warn("Android widget picker could not be opened:", error);
      }
    },
  };
}
