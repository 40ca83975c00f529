import "./settings-dialog.css";
import type { Confirmations } from "../../render/page/dialog";
import { createModal } from "../../render/page/modal";
import type { BackgroundTheme } from "../../render/scene/background-themes";
import { normalizeViewMode } from "../../render/view-modes";
import { html } from "../../shared/markup";
import type { PageState } from "../state";
import { normalizeEvolutionMode, type Settings } from "./settings";

export interface SettingsDialogDeps {
  host: HTMLElement;
  state: Readonly<PageState>;
  settings: Settings;
  themes(): { catalog: readonly BackgroundTheme[]; selected: BackgroundTheme };
  /** Keeps how evolutions begin also with the account. */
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
      <span class="settings-volume">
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
      <label for="evolution-mode-select">Evolutions begin</label>
      <select id="evolution-mode-select">
        <option value="automatic">By themselves</option>
        <option value="manual">When I say so</option>
      </select>
    </div>
  </div>
  <footer class="modal-answers">
    <button id="btn-pause" class="button" type="button"></button>
    <button id="btn-reset" class="button" type="button">Restart partner</button>
    <button id="btn-settings-close" class="button button-main" type="button">Done</button>
  </footer>`;

/** The player's settings as a dialog of the page; answers with what opens it. */
export function createSettingsDialog(deps: SettingsDialogDeps): () => void {
  const { settings, state, playSound } = deps;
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

  function showView(): void {
    view.disabled = settings.isFrameRequired();
    view.value = view.disabled ? "frame" : settings.viewMode;
    view.title = view.disabled ? "This roster requires its exclusive frame." : "";
  }

  function showPartner(): void {
    const isPaused = state.pet?.isPaused === true;
    pause.textContent = isPaused ? "Resume game" : "Pause game";
    pause.setAttribute("aria-pressed", String(isPaused));
    for (const button of [pause, restart]) button.hidden = !state.pet;
  }

  function showBackgrounds(): void {
    const { catalog, selected } = deps.themes();
    const options = catalog.map(({ id, label }) => html`<option value="${id}">${label}</option>`);
    background.innerHTML = String(html`${options}`);
    background.value = selected.id;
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
    settings.selectBackgroundTheme(background.value);
    playSound("Cursor");
  });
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
        message: "The server could not be reached. Evolutions begin as before.",
        tone: "warning",
      });
    }
  });
  pause.addEventListener("click", () => {
    if (state.pet) state.pet.isPaused = !state.pet.isPaused;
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
    showBackgrounds();
    evolution.value = settings.evolutionMode;
    playSound("Decision");
    modal.open();
  };
}
