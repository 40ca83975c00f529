/*
 * Tests the catalogue build from source selection to the lookups that a saved pet depends on.
 * Small made-up rosters cover the choice of source, the mix of adventures and the dusk
 * backgrounds, while the built-in data is used to compare both sources and to restore pets. Each
 * build also replaces the current catalogue, which findRoster and findRosterEntry read, so the
 * saved-pet tests build the catalogue before they load any state.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import { canonicalRosters } from "../../data/built-in/canonical-rosters";
import { LEGACY_ROSTER_CATALOG } from "../../data/built-in/legacy-rosters";
import type { RosterRecord } from "../../data/rosters";
import { copyData } from "../../shared/records";
import { ensureQuestState } from "../quests/quest-state";
import { normalizeLoadedState } from "../saving/loaded-state";
import { testEnvironment } from "../testing";
import { VPet } from "../vpet";
import { findRoster } from "./current-catalogue";
import { findRosterEntry } from "./find-species";
import { buildRosterCatalog, loadRosterCatalogue } from "./roster-catalogue";

const SOURCES = { canonicalRosters, legacyRosters: LEGACY_ROSTER_CATALOG };
const idsOf = (rosters: readonly RosterRecord[]) => rosters.map(({ id }) => id);

/**
 * The smallest roster that the build accepts; the changes come last, so they can even remove the
 * id.
 */
const roster = (id: string, changes: Partial<RosterRecord> = {}): RosterRecord => ({
  id,
  startOmbrix: "Egg",
  ombrixData: [{ name: "Egg", stage: 0 }],
  ...changes,
});

describe("the catalogue source", () => {
  // Mixes ids with and without a historical rank, and lists v2 before v1, so that the sort has
  // something to do.
  const meadow = [roster("meadow"), roster("bazok-v2"), roster("brook"), roster("bazok-v1")];
  // The ids differ only by a trailing space, which validation trims, so they count as duplicates.
  const duplicated = [roster("meadow"), roster("meadow ")];
  const withoutId = [roster("meadow"), roster("brook", { id: undefined })];
  const legacy = [roster("quac-kdt"), roster("bazok-v3")];
  // The ranked ids come first, and the unranked ones follow in their original order.
  const inOrder = ["bazok-v1", "bazok-v2", "meadow", "brook"];

  it.each<[string, RosterRecord[], RosterRecord[], string | undefined, string, string[]]>([
    ["canonical by default, in historical order", meadow, legacy, undefined, "canonical", inOrder],
    ["legacy on request, in its own order", meadow, legacy, " LEGACY ", "legacy", ["quac-kdt", "bazok-v3"]],
    ["canonical when the legacy list is empty", meadow, [], "LEGACY", "canonical", inOrder],
    ["legacy after a duplicate id", duplicated, legacy, "", "legacy-fallback", ["quac-kdt", "bazok-v3"]],
    ["legacy after a missing id", withoutId, legacy, "", "legacy-fallback", ["quac-kdt", "bazok-v3"]],
    ["unavailable when both lists are invalid", duplicated, [roster(" ")], undefined, "unavailable", []],
  ])("is %s", (_, compiled, legacyRosters, requestedSource, source, ids) => {
    const catalogue = buildRosterCatalog({ canonicalRosters: compiled, legacyRosters, requestedSource });
    expect(catalogue.rosterDataSource).toBe(source);
    // The build adds the authored custom rosters to any non-empty selection, so "bivvel" is left
    // out to compare only the ids from the given lists.
    expect(idsOf(catalogue.rosters).filter((id) => id !== "bivvel")).toEqual(ids);
  });

  // A mock made with doMock stays registered after its test, so it is removed here before other
  // tests can import the module.
  afterEach(() => vi.doUnmock("../../data/built-in/legacy-rosters"));

  it("is canonical when the legacy list fails to load", async () => {
    // The factory throws when the module is imported, which makes the dynamic import in
    // loadRosterCatalogue reject.
    vi.doMock("../../data/built-in/legacy-rosters", () => {
      throw new Error("gone");
    });
    const { logged, logger } = testEnvironment();
    const catalogue = await loadRosterCatalogue({ logger, requestedSource: "legacy" });
    // The failed load yields an empty list, which is not a valid source, so the request for
    // "legacy" falls through to the canonical rosters.
    expect(catalogue.rosterDataSource).toBe("canonical");
    expect(logged).toHaveLength(1);
  });
});

describe("the built-in catalogue", () => {
  it("is the same from both sources", () => {
    const readable = (requestedSource: string) => {
      const { rosters, questAdventures } = buildRosterCatalog({ ...SOURCES, requestedSource });
      // Keeps just the fields that must agree between the sources. For species at stage 0,
      // timeToEvolve becomes false on both sides, so a difference there does not count.
      const listed = rosters.map(
        ({ id, canonicalRosterId, assetsPath, settings, ombrixData, ...others }) => ({
          id,
          canonicalRosterId,
          assetsPath,
          settings,
          adventures: others.questAdventures?.map((adventure) => adventure.id),
          species: ombrixData.map((species) => ({
            name: species.name,
            speciesId: species.speciesId,
            entryId: species.entryId,
            spriteCandidates: species.spriteCandidates,
            spriteProfile: species.spriteProfile,
            timeToEvolve: species.stage > 0 && species.timeToEvolve,
            routes: species.nextEvolutions,
          })),
        }),
      );
      return copyData({ rosters: listed, questAdventures });
    };
    expect(readable("legacy")).toEqual(readable("canonical"));
  });

  it("does not mutate its sources", () => {
    // A separate copy is needed, as comparing the list with itself would pass even after a
    // mutation.
    const before = copyData(canonicalRosters);
    buildRosterCatalog(SOURCES);
    expect(canonicalRosters).toEqual(before);
  });

  it("combines a roster's own adventures with the shared ones", () => {
    // The same adventure is given to four rosters, so any difference in the result comes from the
    // category and the mode.
    const own = { questAdventures: [{ id: "own", areas: [{ enemies: ["Egg"] }] }] };
    const { rosters, questAdventures } = buildRosterCatalog({
      canonicalRosters: [
        roster("official", own),
        roster("none", { questAdventures: [] }),
        roster("original", { ...own, isOriginal: true }),
        roster("exclusive", { ...own, isOriginal: true, questAdventureMode: "exclusive" }),
        roster("bare", { isOriginal: true, questAdventureMode: "exclusive" }),
        roster("custom", { ...own, isCustom: true }),
      ],
      legacyRosters: [],
    });
    const common = questAdventures.map(({ id }) => id);
    const offered = rosters.map(({ id, questAdventures: list = [] }) => [id, list.map((quest) => quest.id)]);
    // Matches loosely because the result also holds the authored custom rosters. "bare" shows that
    // exclusive mode has no effect without own adventures: the roster then still gets the shared
    // ones.
    expect(Object.fromEntries(offered)).toMatchObject({
      official: [...common, "own"],
      none: common,
      original: [...common, "own"],
      exclusive: ["own"],
      bare: common,
      custom: ["own"],
    });
  });

  // The rows cover a derived image, an explicit image that must be kept, and a device line that
  // has no dusk images.
  it.each([
    ["quac", undefined, "rosters/x/background-dusk.png"],
    ["quac", "own.png", "own.png"],
    ["gilov", undefined, undefined],
  ])("derives the dusk background for %s", (deviceType, dusk, expected) => {
    const settings = { backgrounds: { day: "rosters/x/background.png", dusk } };
    // The roster under test comes first because official rosters precede the other categories.
    const [first] = buildRosterCatalog({
      canonicalRosters: [roster("x", { deviceType, settings })],
      legacyRosters: [],
    }).rosters;
    expect(first?.settings?.backgrounds?.dusk).toBe(expected);
    expect(first?.assetsPath).toBe("assets/rosters/x/");
  });
});

describe("a saved pet", () => {
  const catalogue = { findRoster, findRosterEntry };

  it("resolves its roster, species and sheet from its name alone", () => {
    for (const savedRoster of buildRosterCatalog(SOURCES).rosters) {
      for (const species of savedRoster.ombrixData) {
        const { name, entryId, spriteCandidates = [] } = species;
        const loaded = normalizeLoadedState({ rosterId: savedRoster.id, name }, catalogue);
        // Checks identity, not equality: the lookup must return the very object that the latest
        // build put in the catalogue.
        expect(findRosterEntry(savedRoster, loaded)).toBe(species);
        expect([loaded.entryId, loaded.asset]).toEqual([entryId, spriteCandidates[0]]);
      }
    }
  });

  it("resumes its quest in every roster", () => {
    for (const savedRoster of buildRosterCatalog(SOURCES).rosters) {
      const [species] = savedRoster.ombrixData;
      // Own adventures are placed after the shared ones, so the last entry is the roster's own
      // quest if it has one.
      const quest = savedRoster.questAdventures?.at(-1)?.id;
      // Throws instead of skipping, so that a roster without species or quests cannot pass
      // unnoticed.
      if (!species || !quest) throw new Error(`${savedRoster.id} has no species or no quest.`);
      const pet = new VPet(
        species,
        savedRoster.ombrixData,
        savedRoster.questsData,
        savedRoster,
        testEnvironment(),
      );
      // The round trip through JSON gives the state the form it has after storage, for example
      // without undefined fields.
      const saved = JSON.parse(JSON.stringify({ ...pet.toState(), questAdventureId: quest }));
      pet.fromState(normalizeLoadedState(saved, catalogue));
      expect(ensureQuestState(pet).id).toBe(quest);
    }
  });

  it("loads under a legacy roster id", () => {
    // Called for its side effect of making the catalogue current; the result is not needed.
    buildRosterCatalog(SOURCES);
    const loaded = normalizeLoadedState({ name: "Pyrrel", rosterId: "bazok-v01" }, catalogue);
    expect(loaded).toMatchObject({ rosterId: "bazok-v1", speciesId: "pyrrel", entryId: "pyrrel" });
  });
});
