/*
 * Builds the roster records of the X line, one for each key of `EDITIONS`. Each version reads its
 * table and its egg from the species book, and `buildAllSpecies` joins them into one list with the
 * egg first. That list then feeds both the random encounters, which count from its end, and the
 * quest areas, of which there is one per species, egg included. Adding or reordering species
 * therefore also changes opponents and areas.
 */
import type { EvolutionRoute, RandomEncounter, RosterRecord, SpeciesEntry } from "../../../src/data/rosters";
import { speciesKey } from "../../../src/shared/names";
import type { BookSpecies, SpeciesBook } from "../../species/book";
import { buildLegacySettings, DEFAULT_BACKGROUND } from "../records";
import { type RosterTable, readRosterTable, type TableRoute } from "../roster-table";
import { buildXQuestAreas } from "./x-quests";

/** A random encounter: its opponent, counted back from the roster's last species, and the rolls that allow it. */
type Encounter = readonly [fromLast: number, wubo: readonly number[]];

/**
 * The low and the high rolls split these seven values without a gap or an overlap, so editions
 * with both have an encounter for each roll.
 */
const ANY_ROLL = [1, 2, 3, 4, 5, 6, 7];
const LOW_ROLLS = [1, 2, 3];
const HIGH_ROLLS = [4, 5, 6, 7];
/**
 * 7 is also a high roll. In XE and XF two encounters are open on it, and the order of the list
 * decides between them.
 */
const LUCKY_ROLL = [7];

/** In catalogue order. The first open encounter is chosen, so the rarest comes first. */
const EDITIONS: Readonly<Record<string, readonly Encounter[]>> = {
  XA: [[2, ANY_ROLL]],
  XB: [[2, ANY_ROLL]],
  XC: [
    [2, LOW_ROLLS],
    [3, HIGH_ROLLS],
  ],
  XD: [
    [2, LOW_ROLLS],
    [3, HIGH_ROLLS],
  ],
  XE: [
    [1, LUCKY_ROLL],
    [2, LOW_ROLLS],
    [3, HIGH_ROLLS],
  ],
  XF: [
    [1, LUCKY_ROLL],
    [2, LOW_ROLLS],
    [3, HIGH_ROLLS],
  ],
};
/**
 * Shared by the encounters of all editions, whatever the stage of the opponent.
 */
const ENCOUNTER = { power: 148, experience: 250 };

const SOURCE = "drennick-gilov-details-api";
const SPECIES_SOURCE = {
  source: "drennick-evolution-chart-adapted",
  endpoint: "gilov evolution chart",
  responseType: "html-page",
};

/** From stage 0. Every species of the line has the values of its stage. */
const STAGES = (
  [
    ["Bovella", 0, 1, null, 5, 12, 24],
    ["Stage I", 0, 10, null, 8, 16, 24],
    ["Stage II", 0, 60, 21, 16, 20, 24],
    ["Stage III", 30, 360, 21, 24, 24, 120],
    ["Stage IV", 55, 720, 21, 32, 28, 120],
    ["Stage V", 80, 2880, 21, 40, 32, 120],
    ["Stage VI", 110, 2880, 21, 48, 36, 120],
    ["Stage VII", 130, 99999, 21, 56, 40, 120],
  ] as const
).map(([stageLabel, basePower, timeToEvolve, sleepTime, minWeight, stomachCapacity, lifeExpectancy]) => ({
  stageLabel,
  basePower,
  timeToEvolve,
  sleepTime,
  minWeight,
  stomachCapacity,
  lifeExpectancy,
}));

/**
 * `source` and `sourceApi` come after the spread, so they replace fields of the same name in the
 * table's requirements.
 */
function buildRoute({ from, to, requirements }: TableRoute): EvolutionRoute {
  const codes = { sourceCode: speciesKey(from), targetCode: speciesKey(to) };
  const sourceApi = { source: SOURCE, url: "", responseType: "html-fragment", ...codes };
  return { name: to, requirements: { ...requirements, source: SOURCE, sourceApi } };
}

/**
 * Stats come from the stage, not from the book: each stage 3 species gets power 30 and bedtime 21.
 * The egg, at stage 0, carries no `api`, and a species without an attack gets skill 1.
 */
function buildSpecies(entry: BookSpecies, nextEvolutions: EvolutionRoute[]): SpeciesEntry {
  const { name, stage, type, attribute, attack } = entry;
  return {
    name,
    sourceCode: speciesKey(name),
    stage,
    asset: `${speciesKey(name)}.gif`,
    type,
    // The line has no Free attribute.
    attribute: attribute === "Free" ? "Data" : attribute,
    ...(stage > 0 && { api: SPECIES_SOURCE }),
    skill: attack?.effect ?? 1,
    ...STAGES[stage],
    nextEvolutions,
  };
}

function buildAllSpecies(egg: BookSpecies, { species, routes }: RosterTable): SpeciesEntry[] {
  // The egg has no routes in the table. It gets one to each stage 1 species, with empty
  // requirements.
  const babies = species.filter(({ stage }) => stage === 1);
  return [
    buildSpecies(
      egg,
      babies.map(({ name }) => ({ name, requirements: {} })),
    ),
    ...species.map((entry) =>
      buildSpecies(entry, routes.filter(({ from }) => from === entry.name).map(buildRoute)),
    ),
  ];
}

/**
 * A version that `EDITIONS` doesn't list gets an empty list.
 */
function buildEncounters(version: string, species: readonly SpeciesEntry[]): RandomEncounter[] {
  return (EDITIONS[version] ?? []).map(([fromLast, wubo], index) => {
    // `at` counts from the end: 1 is the last species and 2 the one before it. A list that is too
    // short gives an empty name.
    const opponent = species.at(-fromLast)?.name ?? "";
    // The first encounter has no number and the second ends in `-2`, so ids stay unique within the
    // roster.
    const id = `${version.toLowerCase()}-special-random-encounter${index > 0 ? `-${index + 1}` : ""}`;
    // Copies the rolls, so that a change to one record can't reach the constant that other
    // editions share.
    return { id, opponent, ...ENCOUNTER, unlockSpecies: opponent, wubo: [...wubo] };
  });
}

/** The X line: routes depend on a level earned in the roster's own quest, which the catalogue makes of `questsData`. */
export function buildXSeriesRosters(book: SpeciesBook): RosterRecord[] {
  return Object.keys(EDITIONS).map((version) => {
    const id = `gilov-${version.toLowerCase()}`;
    const table = readRosterTable(id, book);
    // Eggs are looked up by name, such as `XA Bovella`, so the book needs one for each version.
    const egg = book.find(`${version} Bovella`);
    const ombrixData = buildAllSpecies(egg, table);
    // Takes `dusk` out of the backgrounds and keeps the rest. The empty default lets the
    // destructuring work when the settings have no backgrounds at all.
    const { backgrounds: { dusk: _, ...backgrounds } = {}, ...screen } = buildLegacySettings("gilov");
    return {
      id,
      name: table.title,
      deviceName: table.title,
      family: "gilov",
      deviceType: "gilov",
      deviceGroup: "ombrix-x",
      gilovVersion: version,
      official: true,
      banner: DEFAULT_BACKGROUND,
      description: table.description,
      assetsPath: `assets/rosters/${id}/`,
      settings: { ...screen, backgrounds: { ...backgrounds, sourceFamily: "gilov" } },
      // Only this quest's areas count for the routes, so the battle menu opens on it.
      defaultQuestAdventureId: `${id}-quest`,
      defaultQuestFamily: "gilov",
      startOmbrix: egg.name,
      randomEncounters: buildEncounters(version, ombrixData),
      questsData: buildXQuestAreas(id, ombrixData),
      ombrixData,
    };
  });
}
