/*
 * Builds a roster for each egg of the two anniversary editions. The edition supplies timers and
 * device names, the route says how the egg is unlocked, and a chart table, found by the id made of
 * both, supplies the species and their evolutions. The table is read first; the egg and the
 * species records are made from it, and the quest areas from those records. A grown species
 * without a power stops the build.
 */
import type { EggUnlockRule, EvolutionRoute, RosterRecord, SpeciesEntry } from "../../../src/data/rosters";
import { alphanumericKey } from "../../../src/shared/names";
import type { BookSpecies, SpeciesBook } from "../../species/book";
import {
  BAZOK_TIMERS,
  buildLegacySettings,
  namesFromStage,
  type StageTimers,
  sheetPath,
  stageTimer,
} from "../records";
import { type RosterTable, readRosterTable } from "../roster-table";
import { type EggRouteDefinition, FANDU20_EGG_ROUTES, QUA20_EGG_ROUTES } from "./anniversary-routes";

interface Edition {
  /**
   * Also the family and device type of its rosters, and the first part of the chart name, as in
   * fandu20-fula.
   */
  readonly id: string;
  readonly name: string;
  readonly deviceName: string;
  /**
   * Also the device whose progress the egg unlock rule refers to, through its deviceId.
   */
  readonly deviceGroup: string;
  /** The roster whose backgrounds the edition borrows. */
  readonly home: string;
  /**
   * In minutes, by stage. A stage 6 species that can still evolve does not use them.
   */
  readonly timers: StageTimers;
  /**
   * Recorded for grown species; babies get html-page.
   */
  readonly responseType: string;
  readonly routes: readonly EggRouteDefinition[];
}

const EDITIONS: readonly Edition[] = [
  {
    id: "fandu20",
    name: "Ombrix 20th",
    deviceName: "Ombrix Ver.20th",
    deviceGroup: "ombrix",
    home: "bazok-v1",
    timers: BAZOK_TIMERS,
    responseType: "html-detail-card",
    routes: FANDU20_EGG_ROUTES,
  },
  {
    id: "qua20",
    name: "Quavel 20th",
    deviceName: "Ombrix Quavel Ver.20th",
    deviceGroup: "quavel",
    home: "quac-bvn",
    timers: { ...BAZOK_TIMERS, stage4: 2400 },
    responseType: "embedded-json",
    routes: QUA20_EGG_ROUTES,
  },
];

/**
 * Replaces the regular stage 6 timer when a further form exists.
 */
const STAGE_SIX_BRANCH_MINUTES = 2880;
const LAST_BABY_STAGE = 2;
/**
 * Babies take all their values from here, so an attribute or power in the book has no effect on
 * them.
 */
const BABY = { attribute: "Free", basePower: 0, sleepTime: null, stomachCapacity: 8, lifeExpectancy: 24 };
const GROWN = { sleepTime: 22, stomachCapacity: 24, lifeExpectancy: 96 };
/**
 * The minimum weight grows with the stage: 15 at stage 3, 30 at stage 6.
 */
const WEIGHT_PER_STAGE = 5;
/** The guide words it "12-15 Victories*", which would lock out a pet with more wins. */
const BATTLES_TEXT = "15 Battles, 12+ Victories*";

/** Provenance only; nothing fetches it. */
const guidePage = ({ id }: Edition) => `https://guide.invalid/ombrix/${id}/`;

/** The power and attribute of a grown species are its row in the species book. */
function findCanonicalProfile(edition: Edition, { name, stage, attribute, power }: BookSpecies) {
  // Without a profile, buildSpecies falls back to the baby values and the chart as source.
  if (stage <= LAST_BABY_STAGE) return undefined;
  // Stops the build, because a power of 0 or none would otherwise reach the roster as the base
  // power.
  if (!power) throw new Error(`Missing canonical ${edition.id} profile for ${name}`);
  return { attribute, basePower: power };
}

/**
 * Picks the routes of the table that start at this species and adds where they came from. The
 * added fields are spread last, so they replace fields of the same name in the requirements.
 */
function selectRouteEvolutions(edition: Edition, { routes }: RosterTable, name: string): EvolutionRoute[] {
  const source = `drennick-${edition.id}-chart`;
  const { responseType } = edition;
  const sourceApi = { source, url: guidePage(edition), responseType, sourceCode: alphanumericKey(name) };
  return routes
    .filter(({ from }) => from === name)
    .map(({ to, requirements }) => {
      // The text "15+ Battles, 12+ Victories" becomes "15 Battles, 12+ Victories*"; a text without
      // that phrase stays as it is.
      const sourceText = String(requirements.sourceText).replace("15+ Battles, 12+ Victories", BATTLES_TEXT);
      // Restores the guide's wording for the record. The line above gives "12+ Victories*", which
      // turns into "12-15 Victories*" here.
      const sourceRequirementText = sourceText.replace("12+", "12-15");
      // The guide's wording is kept only for routes that count battles of the current stage.
      const api = requirements.currentStageBattles ? { ...sourceApi, sourceRequirementText } : sourceApi;
      return { name: to, requirements: { ...requirements, source, sourceText, sourceApi: api } };
    });
}

function buildSpecies(edition: Edition, table: RosterTable, entry: BookSpecies): SpeciesEntry {
  const { name, stage, type, attack } = entry;
  const profile = findCanonicalProfile(edition, entry);
  const nextEvolutions = selectRouteEvolutions(edition, table, name);
  // A stage 6 species without routes keeps the edition's timer, since for it nothing follows.
  const isBranching = stage === 6 && nextEvolutions.length > 0;
  // Whether there is a profile decides the source, the response type and the care values together.
  // The profile is spread after the shared grown values and adds attribute and power.
  return {
    name,
    stage,
    type,
    asset: sheetPath(name),
    sourceCode: alphanumericKey(name),
    stageLabel: stage === 7 ? "VI+" : String(stage),
    api: {
      source: profile ? "drennick-anniversary-profile" : "drennick-evolution-chart-adapted",
      endpoint: guidePage(edition),
      responseType: profile ? edition.responseType : "html-page",
    },
    timeToEvolve: isBranching ? STAGE_SIX_BRANCH_MINUTES : stageTimer(edition.timers, stage),
    skill: attack?.effect,
    minWeight: WEIGHT_PER_STAGE * stage,
    ...(profile ? { ...GROWN, ...profile } : BABY),
    nextEvolutions,
  };
}

/** The egg is named after its route and looks like an egg of the species book. */
function buildEgg(
  edition: Edition,
  route: EggRouteDefinition,
  { title, species }: RosterTable,
): SpeciesEntry {
  // All stage 1 species of the table can hatch, without requirements. The first of them names the
  // egg image unless the route sets eggAsset, so their order in the chart matters.
  const babies = species.filter(({ stage }) => stage === 1);
  return {
    name: `${title} Egg`,
    stage: 0,
    asset: sheetPath(route.eggAsset ?? `${babies[0]?.name} Egg`),
    nextEvolutions: babies.map(({ name }) => ({ name, requirements: {} })),
    timeToEvolve: edition.timers.egg,
    minWeight: 5,
    stomachCapacity: 4,
    lifeExpectancy: 1,
  };
}

function buildEggUnlock(
  edition: Edition,
  route: EggRouteDefinition,
  { species }: RosterTable,
): EggUnlockRule {
  // Conditions that the route leaves out add no key to the rule.
  const { albumSpeciesCount, battleWins, questDefeat } = route;
  // The enemy is the first species of the wanted stage in the route's own table: stage 3 in beno
  // means the first stage 3 species of fandu20-beno. A route without questDefeat finds no species,
  // and the member is left out below.
  const enemy = species.find(({ stage }) => stage === questDefeat?.stage)?.name ?? "";
  return {
    deviceId: edition.deviceGroup,
    ...(albumSpeciesCount && { albumSpeciesCount }),
    ...(battleWins && { battleWins }),
    ...(questDefeat && { questDefeat: { adventureId: questDefeat.adventureId, enemy } }),
  };
}

function buildRouteQuestAreas(species: readonly SpeciesEntry[], background: string) {
  const grown = namesFromStage(species, LAST_BABY_STAGE + 1);
  // Four grown species A, B, C and D give the areas A, B, C and B, C, D. With three or fewer, both
  // areas have the same enemies.
  return [grown.slice(0, 3), grown.slice(-3)].map((enemies, index) => ({
    id: index + 1,
    name: `ROUTE ${index + 1}`,
    enemies,
    background,
  }));
}

/**
 * The egg has to come first in the species list, and its name is also the start of the roster. The
 * day background of the home roster serves as banner and in both quest areas.
 */
function buildAnniversaryEggRoster(
  edition: Edition,
  route: EggRouteDefinition,
  book: SpeciesBook,
): RosterRecord {
  const id = `${edition.id}-${route.id}`;
  const table = readRosterTable(id, book);
  const egg = buildEgg(edition, route, table);
  // The species follow in the order of the table, which also decides the enemies of the two areas.
  const ombrixData = [egg, ...table.species.map((entry) => buildSpecies(edition, table, entry))];
  const settings = buildLegacySettings(edition.id, `rosters/${edition.home}/`);
  const day = settings.backgrounds?.day ?? "";
  return {
    id,
    name: `${edition.name} ${table.title}`,
    deviceName: edition.deviceName,
    family: edition.id,
    deviceType: edition.id,
    deviceGroup: edition.deviceGroup,
    eggLabel: table.title,
    official: true,
    banner: day,
    description: `${table.title} anniversary egg route.`,
    assetsPath: "assets/",
    source: "drennick-anniversary-chart-adapted",
    sourcePage: guidePage(edition),
    sourceList: `${guidePage(edition)}list`,
    eggUnlock: buildEggUnlock(edition, route, table),
    settings,
    startOmbrix: egg.name,
    questsData: buildRouteQuestAreas(ombrixData, day),
    ombrixData,
  };
}

/** The two anniversary editions: one short roster per egg, and every egg starts locked. */
export function buildAnniversaryRosters(book: SpeciesBook): RosterRecord[] {
  // Keeps the order of the editions and of their routes.
  return EDITIONS.flatMap((edition) =>
    edition.routes.map((route) => buildAnniversaryEggRoster(edition, route, book)),
  );
}
