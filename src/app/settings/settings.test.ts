/*
 * Runs the controller against in-memory storage with hand-made sound and renderer objects. `visit`
 * plays one page load: it builds a controller, loads the settings and keeps what the callbacks
 * last reported in `seen`. `next` repeats this with the same storage but fresh objects, so a value
 * that survives must have been stored.
 */
import { beforeEach, expect, test } from "vitest";
import { memoryStorage } from "../../cloud/testing";
import type { RosterRecord } from "../../data/rosters";
import { BackgroundThemeChoice, buildBackgroundThemeCatalog } from "../../render/scene/background-themes";
import type { ViewMode } from "../../render/view-modes";
import { createSettingsController } from "./settings";

/**
 * Its `required` flag is what makes the controller treat the frame as exclusive.
 */
const WITH_OWN_DEVICE: RosterRecord = {
  id: "vaddorin",
  startOmbrix: "",
  ombrixData: [],
  settings: { frame: { required: true } },
};

/** Loads the page with the given storage; `next` reloads it with the same storage. */
function visit(stored: Record<string, string> = {}, storage = memoryStorage(stored)) {
  // Both start empty, so a default value found here proves that the callback ran.
  const seen = { view: "" as ViewMode | "", evolution: "" };
  const sounds = {
    volume: 0.25,
    muted: false,
    setMuted(muted: boolean) {
      sounds.muted = muted;
    },
  };
  const renderer = {
    backgroundThemes: new BackgroundThemeChoice(),
    activeRosterSettings: null as RosterRecord | null,
    // Simplified: any active roster forces the frame, and only "frameless" without a roster gives
    // the other mode.
    setViewMode: (mode: unknown): ViewMode =>
      renderer.activeRosterSettings || mode !== "frameless" ? "frame" : "frameless",
  };
  const settings = createSettingsController({
    renderer,
    sounds,
    storage,
    onViewModeChange: (mode) => {
      seen.view = mode;
    },
    onEvolutionModeChange: (mode) => {
      seen.evolution = mode;
    },
  });
  settings.loadSettings();
  // The storage is passed on explicitly, so the empty record is not used to create a new one.
  return { settings, sounds, renderer, seen, storage, next: () => visit({}, storage) };
}

const read = ({ storage }: ReturnType<typeof visit>) => storage.getJson("zelvo_settings");

let page: ReturnType<typeof visit>;
beforeEach(() => {
  page = visit();
});

test("a first visit stores nothing until a setting changes", () => {
  // Defaults are applied on loading but not written.
  expect(read(page)).toBeNull();
  expect(page.seen).toEqual({ view: "frame", evolution: "automatic" });
  // One change writes the complete record, including the settings that were not touched.
  page.settings.toggleMuted();
  expect(read(page)).toEqual({
    volume: 0.25,
    muted: true,
    viewMode: "frame",
    backgroundThemeId: "roster-default",
    evolutionMode: "automatic",
    devMode: false,
  });
});

test("restores the settings on the next visit", () => {
  // This does not save by itself; the setters below write the whole record, volume included.
  page.settings.setVolume(0.6);
  page.settings.setViewMode("frameless");
  page.settings.setEvolutionMode("manual");
  const { settings, seen } = page.next();
  expect([settings.volume, settings.viewMode, seen]).toEqual([
    0.6,
    "frameless",
    { view: "frameless", evolution: "manual" },
  ]);
});

test("keeps a selected background that is not in the catalogue yet", () => {
  page.settings.setSelectedBackgroundTheme("quest:beach");
  const { settings, renderer, storage } = page.next();
  // Saving while the theme is missing must write the requested id, not that of the fallback on
  // display.
  settings.toggleMuted();
  expect(storage.getJson("zelvo_settings")).toMatchObject({ backgroundThemeId: "quest:beach" });
  const beach = { ...buildBackgroundThemeCatalog()[0]!, id: "quest:beach" };
  // Once the catalogue has the theme, the remembered id takes effect without another selection.
  renderer.backgroundThemes.setCatalog([...renderer.backgroundThemes.catalog, beach]);
  expect(renderer.backgroundThemes.selected).toBe(beach);
});

test("a roster with an exclusive frame overrides the view mode but keeps the preference", () => {
  page.settings.setViewMode("frameless");
  // Set directly, as the controller asks the renderer for the active roster whenever it needs it.
  page.renderer.activeRosterSettings = WITH_OWN_DEVICE;
  expect(page.settings.applyViewMode()).toBe("frame");
  // Returns the mode in effect without recording "frame" as the preference, which the last
  // expectation proves.
  expect(page.settings.setViewMode("frame")).toBe("frame");
  page.renderer.activeRosterSettings = null;
  expect(page.settings.applyViewMode()).toBe("frameless");
});

test.each<[string, Record<string, unknown>, boolean]>([
  ["a legacy view mode", { viewMode: "mode-frame2", muted: false, evolutionMode: "automatic" }, true],
  [
    "only the volume missing",
    {
      viewMode: "frame",
      backgroundThemeId: "roster-default",
      muted: false,
      evolutionMode: "manual",
      later: 1,
    },
    false,
  ],
])("a record with %s is rewritten only if needed", (_, stored, needsRepair) => {
  // The raw text is compared, so even a rewrite with equal values but another field order would
  // show.
  const text = JSON.stringify(stored);
  const { storage, seen, sounds } = visit({ zelvo_settings: text });
  // Neither record has a volume, so the sound player's own 0.25 stays.
  expect([seen.view, sounds.volume]).toEqual(["frame", 0.25]);
  expect(storage.get("zelvo_settings") !== text).toBe(needsRepair);
});

test("migrates the legacy settings key once", () => {
  const old = JSON.stringify({ volume: 0.5, muted: true });
  const moved = visit({ kebbro_settings: old });
  expect(moved.storage.get("kebbro_settings")).toBeNull();
  expect(read(moved)).toMatchObject({ volume: 0.5, muted: true, viewMode: "frame" });

  // A record under the current key wins, and the legacy one is then neither merged nor removed.
  const both = visit({ kebbro_settings: old, zelvo_settings: '{"volume":0.1}' });
  expect([both.sounds.volume, both.storage.get("kebbro_settings")]).toEqual([0.1, old]);
});

test("falls back to the defaults on invalid JSON", () => {
  // A broken record is treated like a missing one, so loading still finishes.
  expect(visit({ zelvo_settings: "{" }).seen.view).toBe("frame");
});
