import "./settings-dialog.css";
import type { Frames, StyleOption } from "../../panels/frames/frames";
import type { Confirmations } from "../../render/page/dialog";
import { createModal } from "../../render/page/modal";
import type { BackgroundTheme } from "../../render/scene/background-themes";
import { normalizeViewMode } from "../../render/view-modes";
import { html } from "../../shared/markup";
import { type PageState, playedPet } from "../state";
import { normalizeEvolutionMode, type Settings } from "./settings";

export interface SettingsDialogDeps {
  host: HTMLElement;
  state: Readonly<PageState>;
  settings: Settings;
  frames: Frames;
  themes(): { catalog: readonly BackgroundTheme[]; selected: BackgroundTheme };
  /** Saves the evolution mode to the account. */
  persistEvolutionMode(mode: Settings["evolutionMode"]): Promise<unknown>;
  restartPartner(): unknown;
  dialog: Confirmations;
  playSound(sound: "Decision" | "Cursor"): void;
}

const MARKUP = `
  <div class="settings-rows">
    <div class="settings-row">
      <span id="mute-label">Sound</span>
      <button id="btn-mute" class="button" type="button" role="switch" aria-labelledby="mute-label"></button>
    </div>
    <div class="settings-row">
      <label for="custom-volume-slider">Volume</label>
      <span class="settings-range">
        <input id="custom-volume-slider" type="range" min="0" max="100" step="5">
        <output id="volume-value" for="custom-volume-slider"></output>
      </span>
    </div>
    <div class="settings-row">
      <label for="view-mode-select">View</label>
      <select id="view-mode-select">
        <option value="frame">Whole device</option>
        <option value="frameless">Screen only</option>
      </select>
    </div>
    <div class="settings-row">
      <label for="background-select">Background</label>
      <select id="background-select"></select>
    </div>
    <div class="settings-row">
      <label for="frame-style-select">Frame</label>
      <select id="frame-style-select"></select>
    </div>
    <div class="settings-row">
      <label for="backdrop-select">Backdrop</label>
      <select id="backdrop-select"></select>
    </div>
    <div class="settings-row">
      <label for="backdrop-darkness">Backdrop darkness</label>
      <span class="settings-range">
        <input id="backdrop-darkness" type="range" min="0" max="80" step="5">
        <output id="backdrop-darkness-value" for="backdrop-darkness"></output>
      </span>
    </div>
    <div class="settings-row">
      <label for="evolution-mode-select">Evolution</label>
      <select id="evolution-mode-select">
        <option value="automatic">Automatic</option>
        <option value="manual">Manual</option>
      </select>
    </div>
  </div>
  <footer class="modal-actions">
    <button id="btn-pause" class="button" type="button"></button>
    <button id="btn-reset" class="button" type="button">Restart partner</button>
    <button id="btn-settings-close" class="button button-main" type="button">Done</button>
  </footer>`;

/** Returns a function that opens the dialog. */
export function createSettingsDialog(deps: SettingsDialogDeps): () => void {
  const { settings, frames, state, playSound } = deps;
  const modal = createModal({
    host: deps.host,
    id: "settings",
    title: "Settings",
    markup: MARKUP,
    onDismiss: close,
  });
  const { find } = modal;
  const mute = find("#btn-mute");
  const slider = find<HTMLInputElement>("#custom-volume-slider");
  const view = find<HTMLSelectElement>("#view-mode-select");
  const background = find<HTMLSelectElement>("#background-select");
  const frame = find<HTMLSelectElement>("#frame-style-select");
  const backdrop = find<HTMLSelectElement>("#backdrop-select");
  const darkness = find<HTMLInputElement>("#backdrop-darkness");
  const evolution = find<HTMLSelectElement>("#evolution-mode-select");
  const pause = find<HTMLButtonElement>("#btn-pause");
  const restart = find<HTMLButtonElement>("#btn-reset");

  function close(): void {
    playSound("Decision");
    modal.close();
  }

  function showSound(): void {
    mute.textContent = settings.muted ? "Off" : "On";
    mute.setAttribute("aria-checked", String(!settings.muted));
    const percent = Math.round(settings.volume * 100);
    slider.value = String(percent);
    find("#volume-value").textContent = `${percent}%`;
  }

  /** A roster with an exclusive frame disables the view, frame and backdrop choices. */
  function showView(): void {
    const isRequired = settings.isFrameRequired();
    for (const select of [view, frame, backdrop]) {
      select.disabled = isRequired;
      select.title = isRequired ? "This roster requires its exclusive frame." : "";
    }
    view.value = isRequired ? "frame" : settings.viewMode;
    const { selectedFrameId, selectedBackdropId } = frames.account;
    showOptions(frame, frames.frameOptions(), selectedFrameId);
    showOptions(backdrop, frames.backdropOptions(), selectedBackdropId);
    showDarkness(frames.darkness);
  }

  function showDarkness(percent: number): void {
    darkness.value = String(percent);
    find("#backdrop-darkness-value").textContent = `${percent}%`;
  }

  function showPartner(): void {
    const pet = playedPet(state);
    const isPaused = pet?.isPaused === true;
    pause.textContent = isPaused ? "Resume game" : "Pause game";
    pause.setAttribute("aria-pressed", String(isPaused));
    for (const button of [pause, restart]) button.hidden = !pet;
  }

  const selectedBackdrop = () => ({ backdropId: backdrop.value, darkness: darkness.valueAsNumber });

  async function saveStyle(saved: Promise<boolean>): Promise<void> {
    playSound("Decision");
    if (await saved) return;
    await deps.dialog.alert({
      title: "Not Saved",
      message: "The server could not be reached. Your choice will last only until you close the game.",
      tone: "warning",
    });
  }

  mute.addEventListener("click", () => {
    if (!settings.toggleMuted()) playSound("Decision");
    showSound();
  });
  slider.addEventListener("input", () => {
    settings.setVolume(slider.valueAsNumber / 100);
    showSound();
  });
  slider.addEventListener("change", () => {
    settings.save();
    playSound("Cursor");
  });
  view.addEventListener("change", () => {
    settings.setViewMode(normalizeViewMode(view.value));
    playSound("Cursor");
  });
  background.addEventListener("change", () => {
    settings.setSelectedBackgroundTheme(background.value);
    playSound("Cursor");
  });
  frame.addEventListener("change", () => void saveStyle(frames.selectFrame(frame.value)));
  darkness.addEventListener("input", () => {
    showDarkness(darkness.valueAsNumber);
    void frames.preview(selectedBackdrop());
  });
  for (const control of [backdrop, darkness]) {
    control.addEventListener("change", () => void saveStyle(frames.selectBackdrop(selectedBackdrop())));
  }
  evolution.addEventListener("change", async () => {
    const [before, chosen] = [settings.evolutionMode, normalizeEvolutionMode(evolution.value)];
    settings.setEvolutionMode(chosen);
    playSound("Cursor");
    try {
      await deps.persistEvolutionMode(chosen);
    } catch {
      settings.setEvolutionMode(before);
      evolution.value = before;
      await deps.dialog.alert({
        title: "Not Saved",
        message: "The server could not be reached. The evolution mode was not changed.",
        tone: "warning",
      });
    }
  });
  pause.addEventListener("click", () => {
    const pet = playedPet(state);
    if (pet) pet.isPaused = !pet.isPaused;
    playSound("Decision");
    showPartner();
  });
  restart.addEventListener("click", () => {
    close();
    deps.restartPartner();
  });
  find("#btn-settings-close").addEventListener("click", close);

  return () => {
    showSound();
    showView();
    showPartner();
    const { catalog, selected } = deps.themes();
    showOptions(background, catalog, selected.id);
    evolution.value = settings.evolutionMode;
    playSound("Decision");
    modal.open();
  };
}

function showOptions(select: HTMLSelectElement, options: readonly StyleOption[], selected: string): void {
  const rows = options.map(({ id, label }) => html`<option value="${id}">${label}</option>`);
  select.innerHTML = String(html`${rows}`);
  select.value = selected;
}
