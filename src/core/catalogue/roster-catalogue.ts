import { customRosterList } from "../../data/built-in/authored-rosters";
import { canonicalRosters } from "../../data/built-in/canonical-rosters";
import { questAdventureCatalog } from "../../data/built-in/quest-adventures";
import { rosterAssetCoverage } from "../../data/built-in/roster-tables";
import type { QuestAdventure } from "../../data/quests";
import type { RosterCategory, RosterRecord } from "../../data/rosters";
import { errorMessage } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import { type RosterCatalogue, setCurrentCatalogue } from "./current-catalogue";
import { bindRequestedVariants, bindSprite } from "./entry-sprites";
import { normalizeQuestAdventures } from "./quest-content";
import { rosterAdventures } from "./roster-adventures";
import { defaultAssetsPath } from "./roster-assets";
import { needsLegacyRosters, type RosterSources, selectRosterSource } from "./roster-source";
import { mendVictoryRanges, routeRules } from "./route-requirements";
import { canonicalIdOf, identifySpecies } from "./species-identity";
import { buildSpeciesIndex } from "./species-index";
import { spriteCandidatesOf } from "./sprite-candidates";

/** Device lines whose day pictures have one for dusk beside them. */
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
const DAY_PICTURE = /background\.png$/i;

export interface CatalogueOptions {
  logger: Logger;
  /** "legacy" takes the second source; the page may ask for it before it starts the game. */
  requestedSource?: string;
}

/**
 * Assembles the built-in catalogue and makes it the one that every lookup searches. Page and server call this once,
 * before anything else reads rosters or quests.
 */
export async function loadRosterCatalogue({
  logger,
  requestedSource = pageSource(),
}: CatalogueOptions): Promise<RosterCatalogue> {
  const choice = { canonicalRosters, requestedSource };
  const legacyRosters = needsLegacyRosters(choice) ? await loadLegacyRosters(logger) : [];
  return buildRosterCatalog({ ...choice, legacyRosters });
}

function pageSource(): string {
  return String(Reflect.get(globalThis, "__ZELVO_ROSTER_SOURCE__") ?? "");
}

async function loadLegacyRosters(logger: Logger): Promise<readonly RosterRecord[]> {
  try {
    return (await import("../../data/built-in/legacy-rosters")).LEGACY_ROSTER_CATALOG;
  } catch (error) {
    logger.warn("The second source of rosters could not be loaded:", errorMessage(error));
    return [];
  }
}

/** Puts rosters and quests into the form in which the game reads them. The sources stay as they are. */
export function buildRosterCatalog(sources: RosterSources): RosterCatalogue {
  const { source: rosterDataSource, rosters: selected } = selectRosterSource(sources);
  const mended = rosterDataSource === "canonical" ? selected.map(mendVictoryRanges) : selected;
  const listed = withAuthoredRosters(mended);
  const rosters = (["official", "original", "custom"] as const)
    .flatMap((category) => listed.filter((roster) => categoryOf(roster) === category))
    .map(composeRoster);

  const index = buildSpeciesIndex(rosters);
  bindRequestedVariants(rosters, index);
  for (const roster of rosters) {
    for (const species of roster.ombrixData) {
      species.spriteCandidates = spriteCandidatesOf(roster, species, { index });
    }
  }

  const questAdventures = normalizeQuestAdventures(questAdventureCatalog, index);
  for (const roster of rosters) {
    const own = normalizeQuestAdventures(roster.questAdventures ?? [], index);
    roster.questAdventures = offeredAdventures(roster, questAdventures, own);
  }
  const catalogue = { rosterDataSource, questAdventures, rosters };
  setCurrentCatalogue(catalogue, index);
  return catalogue;
}

/** The roster with species of its own; what depends on other rosters follows. */
function composeRoster(roster: RosterRecord): RosterRecord {
  const isOfficial = categoryOf(roster) === "official";
  const canonicalRosterId = canonicalIdOf(roster);
  const questAdventures = [...rosterAdventures(roster)];
  const routesOf = routeRules(roster, [...questAdventureCatalog, ...questAdventures]);
  const ombrixData = roster.ombrixData.map((stored, place) => {
    const species = { ...stored, ...routesOf(stored), ...identifySpecies(stored, canonicalRosterId) };
    bindSprite(species, roster.id, place);
    return species;
  });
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

function categoryOf({ rosterCategory, isOriginal, isCustom }: RosterRecord): RosterCategory {
  if (rosterCategory === "original" || isOriginal) return "original";
  return rosterCategory === "custom" || isCustom ? "custom" : "official";
}

/** A custom roster that is written by hand counts instead of the compiled one. */
function withAuthoredRosters(rosters: readonly RosterRecord[]): RosterRecord[] {
  if (rosters.length === 0) return [];
  const byId = new Map([...rosters, ...customRosterList].map((roster) => [roster.id, roster]));
  return [...byId.values()];
}

/** A roster made apart from the device lines may have only adventures of its own. */
function offeredAdventures(
  roster: RosterRecord,
  shared: QuestAdventure[],
  own: QuestAdventure[],
): QuestAdventure[] {
  const category = categoryOf(roster);
  const isAlone =
    category === "custom" || (category === "original" && roster.questAdventureMode === "exclusive");
  return isAlone && own.length > 0 ? own : [...shared, ...own];
}

function addDuskBackground(roster: RosterRecord): RosterRecord {
  const { deviceType, settings } = roster;
  const { day, dusk } = settings?.backgrounds ?? {};
  if (dusk || !day || !DUSK_DEVICES.has(deviceType) || !DAY_PICTURE.test(day)) return roster;
  const backgrounds = { ...settings?.backgrounds, dusk: day.replace(DAY_PICTURE, "background-dusk.png") };
  return { ...roster, settings: { ...settings, backgrounds } };
}
