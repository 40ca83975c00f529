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
const OLD_STORAGE_KEY = "kebbro_settings";

/** What this device remembers of its player's wishes. */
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
  /** The device is shown in another way. */
  onViewModeChange(mode: ViewMode): void;
  onEvolutionModeChange(mode: EvolutionMode): void;
}

export type Settings = ReturnType<typeof createSettings>;

export function normalizeEvolutionMode(mode: unknown): EvolutionMode {
  return mode === "manual" ? "manual" : "automatic";
}

/** The player's settings: kept on this device, and in force at once. */
export function createSettings(deps: SettingsDeps) {
  const { renderer, sounds, storage } = deps;
  const themes = renderer.backgroundThemes;
  /** Holds also while a roster is shown in its own device. */
  let preferredView: ViewMode = VIEW_MODE_FRAME;
  let evolutionMode: EvolutionMode = "automatic";
  let devMode = false;

  function save(): void {
    const settings: StoredSettings = {
      volume: sounds.volume,
      muted: sounds.muted,
      viewMode: preferredView,
      // What was asked for, not what is shown until the player has earned it again.
      backgroundThemeId: themes.requestedId,
      evolutionMode,
      devMode,
    };
    storage.setJson(STORAGE_KEY, settings);
  }

  const isFrameRequired = () => rosterRequiresFrame(renderer.activeRosterSettings);

  /** Shows the device as the player wants it, unless its roster comes with a device of its own. */
  function applyViewMode(): ViewMode {
    const mode = renderer.setViewMode(preferredView);
    deps.onViewModeChange(mode);
    return mode;
  }

  function setEvolutionMode(mode: EvolutionMode): void {
    evolutionMode = mode;
    deps.onEvolutionModeChange(mode);
  }

  return {
    load(): void {
      const stored = readStored(storage);
      sounds.volume = finiteOr(stored.volume, sounds.volume);
      sounds.setMuted(stored.muted);
      themes.select(stored.backgroundThemeId);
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
    /** For what changes many times before it is settled. */
    save,

    get muted(): boolean {
      return sounds.muted;
    },
    toggleMuted(): boolean {
      sounds.setMuted(!sounds.muted);
      save();
      return sounds.muted;
    },

    get viewMode(): ViewMode {
      return preferredView;
    },
    /** Answers what is shown. */
    setViewMode(mode: ViewMode): ViewMode {
      if (!isFrameRequired()) preferredView = mode;
      save();
      return applyViewMode();
    },
    applyViewMode,
    isFrameRequired,

    get evolutionMode(): EvolutionMode {
      return evolutionMode;
    },
    setEvolutionMode(mode: EvolutionMode): void {
      setEvolutionMode(mode);
      save();
    },

    /** Answers whether another background is shown now. */
    selectBackgroundTheme(id: string): boolean {
      const isChanged = themes.select(id);
      save();
      return isChanged;
    },
  };
}

type LoadedSettings = Omit<StoredSettings, "volume" | "devMode"> & { volume?: unknown; devMode?: unknown };

/** Reads what was stored, also by older versions of the game, and brings that up to date. */
function readStored(storage: KeyValueStore): LoadedSettings {
  const present = storage.getJson(STORAGE_KEY);
  const old = isRecord(present) ? null : storage.getJson(OLD_STORAGE_KEY);
  const stored = [present, old].find(isRecord);
  const mended = {
    muted: stored?.muted === true,
    viewMode: normalizeViewMode(stored?.viewMode),
    backgroundThemeId: trimmedText(stored?.backgroundThemeId) || DEFAULT_BACKGROUND_THEME_ID,
    evolutionMode: normalizeEvolutionMode(stored?.evolutionMode),
  };
  const settings = { ...stored, ...mended };
  if (!stored) return settings;
  const isMended = Object.entries(mended).some(([name, value]) => stored[name] !== value);
  if ((stored === old || isMended) && storage.setJson(STORAGE_KEY, settings) && stored === old) {
    storage.remove(OLD_STORAGE_KEY);
  }
  return settings;
}
