/*
 * Checks how background themes are gathered, labelled and chosen. Rosters and quest unlocks go
 * into the catalogue builder, and the tests look at what it lists after the default theme, above
 * all when two sources share images. A built catalogue then serves to follow a theme id from
 * request to selection.
 */
import { describe, expect, it } from "vitest";
import type { BackgroundUnlock } from "../../data/quests";
import {
  BackgroundThemeChoice,
  backgroundLabelFromPath,
  buildBackgroundThemeCatalog,
} from "./background-themes";

function roster(id: string, folder = id) {
  return {
    id,
    name: `Line ${id}`,
    assetsPath: `assets/rosters/${folder}/`,
    settings: { backgrounds: { day: "background.png", night: "background-night.png" } },
  };
}

/**
 * All rosters name the same two files, so only the folder tells their images apart: twin shares
 * those of b.
 */
const ROSTERS = [roster("a"), roster("b"), roster("twin", "b"), roster("c")];

function unlock(changes: Partial<BackgroundUnlock>): BackgroundUnlock {
  return {
    id: "old-harbour",
    adventureId: "north-coast",
    sourceRosterId: "",
    areaName: "",
    areaIndex: 0,
    encounterId: "",
    fallbackBackground: "",
    ...changes,
  };
}

const OPENED = { a: ["background:old-harbour"] };

describe("buildBackgroundThemeCatalog", () => {
  it("lists the active roster's theme and those of activated rosters, merging duplicates", () => {
    const catalog = buildBackgroundThemeCatalog(ROSTERS, {
      activeRosterId: "a",
      activatedRosterIds: ["twin"],
    });
    // Only twin is activated, yet the merged theme takes its id from b and lists both names; c
    // stays out.
    expect(catalog.map(({ id, description }) => [id, description])).toEqual([
      ["roster-default", "LINE A"],
      ["roster:b", "LINE B / LINE TWIN"],
    ]);
    expect(catalog[1]).toMatchObject({
      rosterIds: ["b", "twin"],
      backgrounds: { day: "rosters/b/background.png", night: "rosters/b/background-night.png" },
    });
    expect(buildBackgroundThemeCatalog()).toMatchObject([{ id: "roster-default", backgrounds: null }]);
  });

  it("adds quest unlocks, inferring the time of day from the area name", () => {
    const questBackgrounds = [
      unlock({ areaName: "Sunset Pier", fallbackBackground: "adventures/pier.png" }),
      unlock({ id: "still-closed", fallbackBackground: "adventures/cave.png" }),
    ];
    const sources = { activeRosterId: "a", questBackgrounds, questStoryUnlocks: OPENED };
    // "Sunset" in the area name turns the single fallback picture into the dusk one.
    expect(buildBackgroundThemeCatalog(ROSTERS, sources)[1]).toMatchObject({
      id: "quest:old-harbour",
      label: "PIER",
      description: "SUNSET PIER",
      questAdventureIds: ["north-coast"],
      backgrounds: { dusk: "adventures/pier.png" },
    });
  });

  it("merges a quest theme with a roster theme that has the same images", () => {
    // The unlock names c as its source, so these bare file names lead to the same images as the
    // theme of c.
    const backgrounds = ROSTERS[3]?.settings.backgrounds;
    const questBackgrounds = [unlock({ sourceRosterId: "c", backgrounds, label: "Harbour" })];
    const sources = { activatedRosterIds: ["c"], questBackgrounds, questStoryUnlocks: OPENED };
    const catalog = buildBackgroundThemeCatalog(ROSTERS, sources);
    expect(catalog).toHaveLength(2);
    expect(catalog[1]).toMatchObject({ sourceType: "mixed", description: "LINE C / HARBOUR" });
  });
});

// The time of day is dropped from the file name. What is left of bg_2 gives no label, so the
// adventure's id steps in.
it.each([
  ["x/bg_2-night.png", "forest-path", "FOREST-PATH"],
  ["Lakeside-night.png", "forest-path", "LAKESIDE"],
  ["darkForest_day.png", "", "DARK FOREST"],
  ["map.png", "", "MAP"],
])("labels %s of %j as %s", (path, adventure, label) => {
  expect(backgroundLabelFromPath(path, adventure)).toBe(label);
});

describe("BackgroundThemeChoice", () => {
  const catalog = buildBackgroundThemeCatalog(ROSTERS, { activatedRosterIds: ["a", "b"] });

  it("remembers a saved theme until the catalogue has it", () => {
    const choice = new BackgroundThemeChoice();
    // Without a catalogue the selection cannot change yet, but the id is kept for setCatalog to
    // apply.
    expect(choice.select("roster:b")).toBe(false);
    expect(choice.requestedId).toBe("roster:b");
    choice.setCatalog(catalog);
    expect(choice.selected.id).toBe("roster:b");
  });

  it("falls back to the default for an unknown theme", () => {
    const choice = new BackgroundThemeChoice();
    choice.setCatalog(catalog);
    // Without this first choice the default would already be selected and the fallback would not
    // show.
    choice.select("roster:b");
    // True does not mean that the theme was found: the selection moved from roster:b back to the
    // default.
    expect([choice.select("roster:none"), choice.selected.id]).toEqual([true, "roster-default"]);
  });
});
