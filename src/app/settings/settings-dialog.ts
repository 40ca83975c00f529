/*
 * Builds the settings modal once from fixed markup, wires its controls, and hands back a function
 * that refreshes them from the current state before opening it. Changes go to `settings`, `frames`
 * or the shared rows as the player makes them, and closing the dialog saves nothing itself. The
 * `show` functions copy state into the page, and handlers call the one that covers what they
 * changed. Push and offline play run through the settings panel's own rows, with `busyRows`
 * marking those whose change is still running.
 */
import "./settings-dialog.css";
import { FRAME_NOT_SAVED, type Frames } from "../../panels/frames/frames";
import { isRowAvailable, type SettingsRows } from "../../panels/settings/categories";
import type { Confirmations } from "../../render/page/dialog";
import { createModal } from "../../render/page/modal";
import { normalizeViewMode } from "../../render/view-modes";
import { errorMessage } from "../../shared/errors";
import { html } from "../../shared/markup";
import { updatePushButton } from "../release/push-status";
import { type PageState, playedPet } from "../state";
import type { Settings } from "./settings";

export interface SettingsDialogDeps {
  host: HTMLElement;
  state: Readonly<PageState>;
  settings: Settings;
  frames: Frames;
  /** The settings panel's rows, some of which the dialog repeats. */
  rows: SettingsRows;
  /**
   * Runs after the dialog has closed, as `logout` does; the results of both are ignored.
   */
  restartPartner(): unknown;
  logout(): unknown;
  setPaused(isPaused: boolean): void;
  dialog: Confirmations;
  playSound(sound: "Decision" | "Cursor"): void;
}

/**
 * Tooltip of both the view mode and the frame select while the roster dictates its frame.
 */
const FRAME_REQUIRED = "This roster requires its exclusive frame.";

/**
 * `key` finds the row in `rows`, while `id`, `valueId` and `prefix` become element ids. The markup
 * and `showSharedRows` both build their ids from here, so a new entry needs no further wiring.
 */
const SHARED_ROWS = [
  {
    key: "push",
    id: "btn-push-notifications",
    valueId: "push-notification-status",
    label: "Notifications",
    prefix: "push",
  },
  {
    key: "offline",
    id: "btn-offline-play",
    valueId: "offline-play-status",
    label: "Offline Play",
    prefix: "offline-play",
  },
] as const;

/**
 * Values, frame options and the pause label are left empty because the `show` functions fill them
 * on each opening. The ids must match the `find` calls below.
 */
const MARKUP = html`
  <div class="settings-rows">
    <div class="settings-row">
      <span>Sound</span>
      <button id="btn-mute" class="button" type="button">MUTE <span id="mute-state"></span></button>
    </div>
    <div class="settings-row">
      <label for="custom-volume-slider">Volume</label>
      <span class="settings-range">
        <input id="custom-volume-slider" type="range" min="0" max="100" step="5">
        <output id="volume-value" for="custom-volume-slider"></output>
      </span>
    </div>
    <div class="settings-row">
      <label for="view-mode-select">View Mode</label>
      <select id="view-mode-select">
        <option value="frame">Frame</option>
        <option value="frameless">Frameless</option>
      </select>
    </div>
    <div class="settings-row">
      <label for="frame-style-select">Frame</label>
      <select id="frame-style-select"></select>
    </div>
    ${SHARED_ROWS.map(
      ({ id, valueId, label, prefix }) => html`
        <div id="${prefix}-setting" class="settings-row">
          <span id="${id}-label">${label}</span>
          <button id="${id}" class="button" type="button" aria-labelledby="${id}-label ${id}"><span id="${valueId}"></span></button>
          <p id="${prefix}-help" class="settings-help"></p>
        </div>`,
    )}
    <div class="settings-row">
      <label for="dev-mode-switch">Developer Mode</label>
      <input id="dev-mode-switch" type="checkbox" role="switch">
    </div>
  </div>
  <footer class="modal-actions">
    <button id="btn-pause" class="button" type="button"></button>
    <button id="btn-reset" class="button" type="button">Restart</button>
    <button id="btn-logout" class="button" type="button">Logout</button>
    <button id="btn-settings-close" class="button button-main" type="button">Save & Close</button>
  </footer>`;

/** The dialog behind the settings panel's MORE row. Returns a function that opens it. */
export function createSettingsDialog(deps: SettingsDialogDeps): () => void {
  const { settings, frames, rows, state, dialog, playSound } = deps;
  const modal = createModal({
    host: deps.host,
    id: "settings",
    title: "Settings",
    markup: String(MARKUP),
    onDismiss: close,
  });
  const { find } = modal;
  const mute = find("#btn-mute");
  const slider = find<HTMLInputElement>("#custom-volume-slider");
  const view = find<HTMLSelectElement>("#view-mode-select");
  const frame = find<HTMLSelectElement>("#frame-style-select");
  const devMode = find<HTMLInputElement>("#dev-mode-switch");
  const pause = find<HTMLButtonElement>("#btn-pause");
  const restart = find<HTMLButtonElement>("#btn-reset");
  // Keys of the shared rows whose `choose` has not settled yet.
  const busyRows = new Set<string>();

  // Serves the close button as well as the modal's own dismissal. It can be passed to
  // `createModal` above because function declarations are hoisted, and it reads `modal` only when
  // it runs.
  function close(): void {
    playSound("Decision");
    modal.close();
  }

  function showSound(): void {
    // The text states whether muting is on, so "MUTE ON" means silence.
    find("#mute-state").textContent = settings.muted ? "ON" : "OFF";
    mute.setAttribute("aria-pressed", String(settings.muted));
    // Rounding hides floating-point noise: 0.29 * 100 is 28.999999999999996 and shows as 29%. The
    // slider snaps to its step of 5, so a volume of 0.23 puts it at 25 while the label still reads
    // 23%.
    const percent = Math.round(settings.volume * 100);
    slider.value = String(percent);
    find("#volume-value").textContent = `${percent}%`;
  }

  function showView(): void {
    const required = frames.requiredFrame();
    // `settings.viewMode` is the player's preference, which survives a required frame. The select
    // must show the mode in effect instead.
    view.value = required ? "frame" : settings.viewMode;
    view.disabled = required !== null;
    view.title = required ? FRAME_REQUIRED : "";

    const options = required ? [required] : frames.ownedFrames();
    const entries = options.map(({ id, label }) => html`<option value="${id}">${label}</option>`);
    // The options must exist before the value is set below, since a select cannot take a value
    // that none of its options has.
    frame.innerHTML = String(html`${entries}`);
    frame.value = frames.effectiveFrame().id;
    // With a required frame there is exactly one option, so this locks the select in that case
    // too.
    frame.disabled = options.length <= 1;
    // The roster's reason wins over the one about missing frames.
    frame.title = view.title || (frame.disabled ? "No additional frames unlocked yet." : "");
  }

  function showSharedRows(): void {
    for (const { key, id, valueId, prefix } of SHARED_ROWS) {
      const button = find<HTMLButtonElement>(`#${id}`);
      const row = rows[key];
      // The parent is the whole settings row, so the label and the help text disappear with the
      // button.
      button.parentElement?.toggleAttribute("hidden", !isRowAvailable(row));
      if (!isRowAvailable(row)) continue;
      const isBusy = busyRows.has(key);
      // A busy row stays disabled even if a redraw happens meanwhile, for example when the
      // connection changes.
      button.disabled = isBusy || row.isDisabled?.() === true;
      button.ariaPressed = String(row.value() === "ON");
      find(`#${valueId}`).textContent = isBusy ? "WAIT" : row.value();
      find(`#${prefix}-help`).textContent = row.help?.() ?? "";
    }
    updatePushButton(window);
  }

  function showPartner(): void {
    // Null without a pet to play here, which hides both buttons.
    const pet = playedPet(state);
    pause.textContent = pet?.isPaused ? "Resume" : "Pause";
    for (const button of [pause, restart]) button.hidden = !pet;
  }

  mute.addEventListener("click", () => {
    // `toggleMuted` returns the new state, so the sound plays only when the player has just
    // unmuted.
    if (!settings.toggleMuted()) playSound("Decision");
    showSound();
  });
  // Fires throughout a drag: the volume follows at once, with 35 becoming 0.35, but nothing is
  // stored yet.
  slider.addEventListener("input", () => {
    settings.setVolume(slider.valueAsNumber / 100);
    showSound();
  });
  // Fires once the value is settled, so a drag causes one write and one sound.
  slider.addEventListener("change", () => {
    settings.save();
    playSound("Cursor");
  });
  view.addEventListener("change", () => {
    settings.setViewMode(normalizeViewMode(view.value));
    playSound("Cursor");
  });
  frame.addEventListener("change", async () => {
    playSound("Decision");
    if (!(await frames.selectFrame(frame.value, { animate: true }))) await dialog.alert(FRAME_NOT_SAVED);
  });
  devMode.addEventListener("change", () => {
    settings.setDevMode(devMode.checked);
    playSound("Cursor");
  });
  for (const { key, id, label } of SHARED_ROWS) {
    const button = find<HTMLButtonElement>(`#${id}`);
    button.addEventListener("click", async () => {
      playSound("Decision");
      // Marking the row before the redraw shows WAIT and disables the button at once, so a second
      // click cannot start another change.
      busyRows.add(key);
      showSharedRows();
      try {
        // These rows are switched rather than stepped, but `choose` still takes a direction.
        await rows[key]?.choose?.(1);
      } catch (error) {
        // Errors end here instead of being rethrown, so the lines after the block still release
        // the row. It keeps showing WAIT until the alert is answered.
        const message = errorMessage(error) || `${label} could not be changed.`;
        await dialog.alert({ title: label, message, tone: "warning" });
      }
      busyRows.delete(key);
      showSharedRows();
    });
  }
  pause.addEventListener("click", () => {
    playSound("Decision");
    deps.setPaused(!state.pet?.isPaused);
    // Reads the pet again, so the label follows what `setPaused` did rather than what was asked
    // for.
    showPartner();
  });
  restart.addEventListener("click", () => {
    close();
    deps.restartPartner();
  });
  find("#btn-logout").addEventListener("click", () => {
    close();
    deps.logout();
  });
  find("#btn-settings-close").addEventListener("click", close);
  // Going online or offline can change these rows while the dialog is open. The listeners are
  // never removed, which suits a dialog that is built once.
  for (const type of ["online", "offline"]) window.addEventListener(type, showSharedRows);

  // Everything is read afresh because the panel, the roster or the pet may have changed since the
  // last opening.
  return () => {
    showSound();
    showView();
    showSharedRows();
    showPartner();
    devMode.checked = settings.devMode;
    modal.open();
  };
}
