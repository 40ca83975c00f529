import type { StyleKind } from "../../data/built-in/frames";
import type { Confirmations } from "../../render/page/dialog";
import type { SettingsPanel, SettingsView } from "../settings/settings-panel";
import { createFramePicker, type FramePicker, type FramePickerDeps } from "./frame-picker";
import { createFrameSelectorOverlay, type FrameSelector, type FrameSelectorDeps } from "./frame-selector";
import { FRAME_NOT_SAVED } from "./frames";

export interface StylePickerDeps
  extends FrameSelectorDeps,
    Pick<FramePickerDeps, "frames" | "wallet" | "playSound" | "logger"> {
  /** The settings panel, while it is open. */
  currentPanel(): SettingsPanel | null;
  dialog: Pick<Confirmations, "alert">;
}

/** Shows the frame or backdrop picker in the selector, on behalf of the settings panel. */
export function createStylePicker(deps: StylePickerDeps) {
  const { host, stage, isMotionReduced, frames, wallet, currentPanel, dialog, playSound, logger } = deps;
  const selector = createFrameSelectorOverlay({ host, stage, isMotionReduced, logger });
  let shown: { panel: SettingsPanel; picker: FramePicker } | null = null;

  return {
    open(kind: StyleKind, focusId?: string): void {
      shown?.picker.close();
      const panel = currentPanel();
      if (!panel) return;
      const picker = createFramePicker({
        kind,
        focusId,
        frames,
        wallet,
        onChange: selector.render,
        onClose() {
          shown = null;
          selector.hide();
          panel.showView(null);
        },
        onFrameNotSaved: () => dialog.alert(FRAME_NOT_SAVED),
        playSound,
        logger,
      });
      shown = { panel, picker };
      panel.showView(pickerPlaceholder(picker, selector));
      selector.open(picker);
      void picker.preview();
    },

    /** Call after every draw. Also closes the picker if something else has replaced the settings panel. */
    afterDraw(): void {
      if (!shown) return;
      if (currentPanel() === shown.panel) selector.copyScreen();
      else shown.picker.close();
    },
  };
}

/** Stands in for the picker on the device, and lets the pet's screen show through. */
function pickerPlaceholder(picker: FramePicker, selector: FrameSelector): SettingsView {
  return {
    isSeeThrough: true,
    draw() {},
    hover: () => false,
    press() {},
    key: selector.key,
    // The selector is a dialog, so screen readers already announce it.
    speak: () => "",
    section: () => "frames",
    attributes() {
      const { id, locked = false } = picker.view().current;
      return {
        canvasPanelView: "frame-picker",
        canvasFrameId: id,
        canvasFrameFilter: "all",
        canvasFrameLocked: locked,
      };
    },
  };
}
