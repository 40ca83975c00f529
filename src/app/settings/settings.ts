/*
 * Holds the player's settings, applies them to the sound player and the renderer, and stores them
 * as one JSON record. Volume, mute and background live in those two objects and are read from
 * there, while the preferred view, evolution mode and developer mode are kept here. `loadSettings`
 * has to run before anything saves: `save` writes the whole record from the current state, and
 * would replace the stored values with defaults.
 */
import type { EvolutionMode } from "../../data/pet-fields";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { rosterRequiresFrame } from "../../render/device-frame";
import { DEFAULT_BACKGROUND_THEME_ID } from "../../render/scene/background-themes";
import type { SoundPlayer } from "../../render/sounds/sounds";
import { normalizeViewMode, VIEW_MODE_FRAME, type ViewMode } from "../../render/view-modes";
import { finiteOr } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";
import { trimmedText } from "../../shared/stored-values";

const STORAGE_KEY = "zelvo_settings";
/**
 * Read only while the current key holds no record, and removed once its content has been copied.
 */
const LEGACY_STORAGE_KEY = "kebbro_settings";

/**
 * The field names are the keys of the stored JSON, so renaming one loses the value that players
 * have saved.
 */
interface StoredSettings {
  volume: number;
  muted: boolean;
  viewMode: ViewMode;
  backgroundThemeId: string;
  evolutionMode: EvolutionMode;
  devMode: boolean;
}

export interface SettingsDeps {
  renderer: Pick<CanvasRenderer, "setViewMode" | "backgroundThemes" | "activeRosterSettings">;
  sounds: Pick<SoundPlayer, "volume" | "muted" | "setMuted">;
  storage: KeyValueStore;
  onViewModeChange(mode: ViewMode): void;
  onEvolutionModeChange(mode: EvolutionMode): void;
}

export type Settings = ReturnType<typeof createSettingsController>;

/**
 * Missing and unknown values count as "automatic".
 */
function normalizeEvolutionMode(mode: unknown): EvolutionMode {
  return mode === "manual" ? "manual" : "automatic";
}

/** The player's settings. They are stored on this device and applied immediately. */
export function createSettingsController(deps: SettingsDeps) {
  const { renderer, sounds, storage } = deps;
  const themes = renderer.backgroundThemes;
  /** Kept even while a roster's exclusive frame overrides it. */
  let preferredView: ViewMode = VIEW_MODE_FRAME;
  let evolutionMode: EvolutionMode = "automatic";
  let devMode = false;

  function save(): void {
    const settings: StoredSettings = {
      volume: sounds.volume,
      muted: sounds.muted,
      viewMode: preferredView,
      // Store the requested theme, not the fallback shown while it is unavailable.
      backgroundThemeId: themes.requestedId,
      evolutionMode,
      devMode,
    };
    storage.setJson(STORAGE_KEY, settings);
  }

  // Evaluated on each call because the active roster can change while the page is open.
  const isFrameRequired = () => rosterRequiresFrame(renderer.activeRosterSettings);

  /** Applies the preferred view mode, unless the roster requires its own frame. */
  function applyViewMode(): ViewMode {
    // The renderer decides, so `mode` can differ from the preference; listeners are told the mode
    // in effect.
    const mode = renderer.setViewMode(preferredView);
    deps.onViewModeChange(mode);
    return mode;
  }

  // Does not save, so loading can use it without writing. The public method of the same name adds
  // the save.
  function setEvolutionMode(mode: EvolutionMode): void {
    evolutionMode = mode;
    deps.onEvolutionModeChange(mode);
  }

  return {
    loadSettings(): void {
      const stored = readStored(storage);
      // Without a finite stored number the sound player keeps the volume it has.
      sounds.volume = finiteOr(stored.volume, sounds.volume);
      sounds.setMuted(stored.muted);
      themes.select(stored.backgroundThemeId);
      // Must come before `applyViewMode`, which reads it.
      preferredView = stored.viewMode;
      devMode = Boolean(stored.devMode);
      applyViewMode();
      setEvolutionMode(stored.evolutionMode);
    },

    get volume(): number {
      return sounds.volume;
    },
    setVolume(volume: number): void {
      sounds.volume = volume;
    },
    /** `setVolume` does not save, because it runs throughout a slider drag: call this afterwards. */
    save,

    get muted(): boolean {
      return sounds.muted;
    },
    // Returns the new state: true means that the sound is now off.
    toggleMuted(): boolean {
      sounds.setMuted(!sounds.muted);
      save();
      return sounds.muted;
    },

    get viewMode(): ViewMode {
      return preferredView;
    },
    /** Returns the mode in effect, which the roster may override. */
    setViewMode(mode: ViewMode): ViewMode {
      // With "frameless" preferred, a call with "frame" under an exclusive frame leaves
      // "frameless" in place for the next roster.
      if (!isFrameRequired()) preferredView = mode;
      save();
      return applyViewMode();
    },
    applyViewMode,

    get evolutionMode(): EvolutionMode {
      return evolutionMode;
    },
    setEvolutionMode(mode: EvolutionMode): void {
      // Resolves to the function above, not to this method, so it does not call itself.
      setEvolutionMode(mode);
      save();
    },

    get devMode(): boolean {
      return devMode;
    },
    setDevMode(isOn: boolean): void {
      devMode = isOn;
      save();
    },

    /** Returns whether the displayed background changed. */
    setSelectedBackgroundTheme(id: string): boolean {
      const isChanged = themes.select(id);
      save();
      return isChanged;
    },
  };
}

/**
 * `volume` and `devMode` stay unchecked here because `loadSettings` converts them. Their absence
 * therefore does not cause a rewrite.
 */
type LoadedSettings = Omit<StoredSettings, "volume" | "devMode"> & { volume?: unknown; devMode?: unknown };

/** Reads the stored settings, migrating the legacy key and repairing invalid values. */
function readStored(storage: KeyValueStore): LoadedSettings {
  const present = storage.getJson(STORAGE_KEY);
  const old = isRecord(present) ? null : storage.getJson(LEGACY_STORAGE_KEY);
  // The current record comes first. The result is undefined if neither key holds a record.
  const stored = [present, old].find(isRecord);
  const normalized = {
    muted: stored?.muted === true,
    viewMode: normalizeViewMode(stored?.viewMode),
    backgroundThemeId: trimmedText(stored?.backgroundThemeId) || DEFAULT_BACKGROUND_THEME_ID,
    evolutionMode: normalizeEvolutionMode(stored?.evolutionMode),
  };
  // The order matters: checked values replace the stored ones, while the volume and unknown fields
  // are carried over.
  const settings = { ...stored, ...normalized };
  // On a first visit the defaults are returned without being written.
  if (!stored) return settings;
  // A missing field is undefined and differs from its default, so it counts too. A stored
  // "mode-frame2" differs from the normalized "frame" and is rewritten.
  const needsRepair = Object.entries(normalized).some(([name, value]) => stored[name] !== value);
  // The write comes before the last condition, so the legacy key is removed only after its copy
  // was stored. If storing fails, the old record remains for the next visit.
  if ((stored === old || needsRepair) && storage.setJson(STORAGE_KEY, settings) && stored === old) {
    storage.remove(LEGACY_STORAGE_KEY);
  }
  return settings;
}
