import { beforeEach, expect, test } from "vitest";
import { memoryStorage } from "../../cloud/testing";
import type { RosterRecord } from "../../data/rosters";
import { BackgroundThemeChoice, buildBackgroundThemeCatalog } from "../../render/scene/background-themes";
import type { ViewMode } from "../../render/view-modes";
import { createSettings } from "./settings";

const WITH_OWN_DEVICE: RosterRecord = {
  id: "vaddorin",
  startOmbrix: "",
  ombrixData: [],
  settings: { frame: { required: true } },
};

/** A page with what an earlier visit has stored; `next` is the visit after this one. */
function visit(stored: Record<string, string> = {}, storage = memoryStorage(stored)) {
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
    setViewMode: (mode: unknown): ViewMode =>
      renderer.activeRosterSettings || mode !== "frameless" ? "frame" : "frameless",
  };
  const settings = createSettings({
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
  settings.load();
  return { settings, sounds, renderer, seen, storage, next: () => visit({}, storage) };
}

const read = ({ storage }: ReturnType<typeof visit>) => storage.getJson("zelvo_settings");

let page: ReturnType<typeof visit>;
beforeEach(() => {
  page = visit();
});

test("a first visit stores nothing until a setting changes", () => {
  expect(read(page)).toBeNull();
  expect(page.seen).toEqual({ view: "frame", evolution: "automatic" });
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

test("the next visit finds everything as it was left", () => {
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

test("a background that is not known yet at the start is still the chosen one", () => {
  page.settings.selectBackgroundTheme("quest:beach");
  const { settings, renderer, storage } = page.next();
  settings.toggleMuted();
  expect(storage.getJson("zelvo_settings")).toMatchObject({ backgroundThemeId: "quest:beach" });
  const beach = { ...buildBackgroundThemeCatalog()[0]!, id: "quest:beach" };
  renderer.backgroundThemes.setCatalog([...renderer.backgroundThemes.catalog, beach]);
  expect(renderer.backgroundThemes.selected).toBe(beach);
});

test("a roster with a device of its own is shown in it, and the next one as the player likes", () => {
  page.settings.setViewMode("frameless");
  page.renderer.activeRosterSettings = WITH_OWN_DEVICE;
  expect(page.settings.applyViewMode()).toBe("frame");
  expect(page.settings.setViewMode("frame")).toBe("frame");
  page.renderer.activeRosterSettings = null;
  expect(page.settings.applyViewMode()).toBe("frameless");
});

test.each<[string, Record<string, unknown>, boolean]>([
  ["an older view", { viewMode: "mode-frame2", muted: false, evolutionMode: "automatic" }, true],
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
])("a record with %s is mended only where it must be", (_, stored, isMended) => {
  const text = JSON.stringify(stored);
  const { storage, seen, sounds } = visit({ zelvo_settings: text });
  expect([seen.view, sounds.volume]).toEqual(["frame", 0.25]);
  expect(storage.get("zelvo_settings") !== text).toBe(isMended);
});

test("settings of the older game are taken over once", () => {
  const old = JSON.stringify({ volume: 0.5, muted: true });
  const moved = visit({ kebbro_settings: old });
  expect(moved.storage.get("kebbro_settings")).toBeNull();
  expect(read(moved)).toMatchObject({ volume: 0.5, muted: true, viewMode: "frame" });

  const both = visit({ kebbro_settings: old, zelvo_settings: '{"volume":0.1}' });
  expect([both.sounds.volume, both.storage.get("kebbro_settings")]).toEqual([0.1, old]);
});

test("a text that cannot be read counts as none", () => {
  expect(visit({ zelvo_settings: "{" }).seen.view).toBe("frame");
});
