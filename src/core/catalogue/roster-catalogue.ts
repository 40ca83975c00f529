/*
 * Builds the catalogue of rosters, species and quests that the rest of the game looks things up
 * in. A source is selected first, then each roster is composed on its own into fresh objects, and
 * only then do the steps run that need all rosters: the species index, the sprite candidates and
 * the quests. These later steps write into the composed copies, which is why the source data stays
 * intact. The finished catalogue is stored together with its index as the current one, so a second
 * build replaces the first for all lookups.
 */
import { customRosterList } from "../../data/built-in/authored-rosters";
import { canonicalRosters } from "../../data/built-in/canonical-rosters";
import { questAdventureCatalog } from "../../data/built-in/quest-adventures";
import { rosterAssetCoverage } from "../../data/built-in/roster-tables";
import type { QuestAdventure } from "../../data/quests";
import type { RosterRecord } from "../../data/rosters";
import { errorMessage } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import { type RosterCatalogue, setCurrentCatalogue } from "./current-catalogue";
import { applySpriteBinding, bindRequestedVariants } from "./entry-sprites";
import { normalizeQuestAdventures } from "./quest-content";
import { rosterAdventures } from "./roster-adventures";
import { defaultAssetsPath } from "./roster-assets";
import { rosterCategoryOf } from "./roster-category";
import { needsLegacyRosters, type RosterSources, selectRosterSource } from "./roster-source";
import { fixVictoryRanges, routeRules } from "./route-requirements";
import { canonicalIdOf, identifySpecies } from "./species-identity";
import { buildSpeciesIndex } from "./species-index";
import { spriteCandidatesOf } from "./sprite-candidates";

/** Device lines that have a dusk variant next to each day background. */
const DUSK_DEVICES: ReadonlySet<string | undefined> = new Set([
  "bazok",
  "fandu20",
  "quac",
  "qua20",
  "quaz",
  "wendal",
  "zurgo",
  "xckd",
  "xczf",
]);
const DAY_IMAGE = /background\.png$/i;

export interface CatalogueOptions {
  logger: Logger;
  /** "legacy" selects the legacy rosters; the page can request this before the game starts. */
  requestedSource?: string;
}

/**
 * Builds the catalogue and makes it current for all lookups. The page and the server each call this once,
 * before anything reads rosters or quests.
 */
export async function loadRosterCatalogue({
  logger,
  requestedSource = pageSource(),
}: CatalogueOptions): Promise<RosterCatalogue> {
  const choice = { canonicalRosters, requestedSource };
  // The legacy data is imported only if it was requested or the canonical list is invalid, which
  // spares the usual start that load.
  const legacyRosters = needsLegacyRosters(choice) ? await loadLegacyRosters(logger) : [];
  return buildRosterCatalog({ ...choice, legacyRosters });
}

/**
 * Runs only when the caller passes no requestedSource. Reflect.get reads the global without a type
 * declaration for it.
 */
function pageSource(): string {
  return String(Reflect.get(globalThis, "__ZELVO_ROSTER_SOURCE__") ?? "");
}

async function loadLegacyRosters(logger: Logger): Promise<readonly RosterRecord[]> {
  try {
    return (await import("../../data/built-in/legacy-rosters")).LEGACY_ROSTER_CATALOG;
  } catch (error) {
    logger.warn("Failed to load the legacy rosters:", errorMessage(error));
    // An empty list never passes validation, so a failed load leads to another source instead of
    // stopping the start.
    return [];
  }
}

/** Normalises rosters and quests for use at runtime, without mutating the sources. */
export function buildRosterCatalog(sources: RosterSources): RosterCatalogue {
  const { source: rosterDataSource, rosters: selected } = selectRosterSource(sources);
  // The victory ranges are corrected in canonical data only; legacy rosters pass through as they
  // are.
  const fixed = rosterDataSource === "canonical" ? selected.map(fixVictoryRanges) : selected;
  const listed = withAuthoredRosters(fixed);
  // Groups the rosters by category, official first, and keeps the order within each group.
  const rosters = (["official", "original", "custom"] as const)
    .flatMap((category) => listed.filter((roster) => rosterCategoryOf(roster) === category))
    .map(composeRoster);

  // The index spans all rosters, so it has to wait until every one is composed. Sprites and quests
  // below are both resolved through it.
  const index = buildSpeciesIndex(rosters);
  bindRequestedVariants(rosters, index);
  for (const roster of rosters) {
    for (const species of roster.ombrixData) {
      species.spriteCandidates = spriteCandidatesOf(roster, species, { index });
    }
  }

  const questAdventures = normalizeQuestAdventures(questAdventureCatalog, index);
  // Until this loop a roster holds just its own adventures in stored form; afterwards it holds the
  // normalised list that it offers.
  for (const roster of rosters) {
    const own = normalizeQuestAdventures(roster.questAdventures ?? [], index);
    roster.questAdventures = offeredAdventures(roster, questAdventures, own);
  }
  const catalogue = { rosterDataSource, questAdventures, rosters };
  setCurrentCatalogue(catalogue, index);
  return catalogue;
}

/** Normalises one roster in isolation; steps that need the other rosters run afterwards. */
function composeRoster(roster: RosterRecord): RosterRecord {
  const isOfficial = rosterCategoryOf(roster) === "official";
  const canonicalRosterId = canonicalIdOf(roster);
  // A new array, so that the composed roster does not share its list with the source record.
  const questAdventures = [...rosterAdventures(roster)];
  // The route rules see the shared and the own adventures, since a requirement may refer to a
  // quest area.
  const routesOf = routeRules(roster, [...questAdventureCatalog, ...questAdventures]);
  const ombrixData = roster.ombrixData.map((stored, entryIndex) => {
    // Later spreads win: route rules override stored fields, and the identity overrides both. The
    // new object also lets the sprite steps assign to the species without touching the stored one.
    const species = { ...stored, ...routesOf(stored), ...identifySpecies(stored, canonicalRosterId) };
    applySpriteBinding(species, roster.id, entryIndex);
    return species;
  });
  // The fields after the spread replace those of the record. Spreading false adds nothing, so
  // rosters that are not official keep their own category and status.
  return {
    ...(isOfficial ? addDuskBackground(roster) : roster),
    ...(isOfficial && { rosterCategory: "official", canonStatus: roster.canonStatus ?? "official" }),
    canonicalRosterId,
    assetsPath: roster.assetsPath || defaultAssetsPath(roster.id),
    assetCoverage: (isOfficial && rosterAssetCoverage[roster.id]) || null,
    questAdventures,
    ombrixData,
  };
}

/** An authored custom roster replaces a compiled one with the same id. */
function withAuthoredRosters(rosters: readonly RosterRecord[]): RosterRecord[] {
  // Keeps an unavailable source empty, as the authored rosters alone would otherwise look like a
  // working catalogue.
  if (rosters.length === 0) return [];
  // A Map keeps the position of the first insertion, so a replacement takes the place of the
  // compiled roster instead of moving to the end.
  const byId = new Map([...rosters, ...customRosterList].map((roster) => [roster.id, roster]));
  return [...byId.values()];
}

/** Custom and exclusive original rosters that have their own adventures omit the shared ones. */
function offeredAdventures(
  roster: RosterRecord,
  shared: QuestAdventure[],
  own: QuestAdventure[],
): QuestAdventure[] {
  const category = rosterCategoryOf(roster);
  const isExclusive =
    category === "custom" || (category === "original" && roster.questAdventureMode === "exclusive");
  // Without own adventures even an exclusive roster gets the shared ones, so it is not left
  // without a quest.
  return isExclusive && own.length > 0 ? own : [...shared, ...own];
}

function addDuskBackground(roster: RosterRecord): RosterRecord {
  const { deviceType, settings } = roster;
  const { day, dusk } = settings?.backgrounds ?? {};
  // An explicit dusk image is kept, and a day image with another file name is left alone because
  // no dusk name can be derived from it.
  if (dusk || !day || !DUSK_DEVICES.has(deviceType) || !DAY_IMAGE.test(day)) return roster;
  // For example, "rosters/x/background.png" gives "rosters/x/background-dusk.png".
  const backgrounds = { ...settings?.backgrounds, dusk: day.replace(DAY_IMAGE, "background-dusk.png") };
  // Copies each level that changes, because the roster passed in is still the source record.
  return { ...roster, settings: { ...settings, backgrounds } };
}
