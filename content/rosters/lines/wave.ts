/*
 * Builds the roster records of the Quavel Z line, one for each entry of `EDITIONS`. For each
 * edition the table is read from the species book, `entriesOf` turns its species into source rows
 * with computed power, bedtime and library number, and `buildWaveRoster` drafts the species,
 * applies the routes and fills in the defaults. `buildWaveRoster` needs no book, so it can also be
 * called with a source written by hand. The order of the table's species matters, because library
 * numbers are counted from it.
 */
import type { RosterRecord, SpeciesEntry } from "../../../src/data/rosters";
import { speciesKey } from "../../../src/shared/names";
import type { BookSpecies, SpeciesBook } from "../../species/book";
import { alternativesOf } from "../reachability";
import { draftSpecies } from "../rebuild";
import { applySpeciesDefaults, buildLegacySettings, DEFAULT_BACKGROUND, QUAZ_TIMERS } from "../records";
import { type RosterTable, readRosterTable } from "../roster-table";
import { applyEvolutionRules, buildDefaultQuestAreas } from "../stages";
import type { EvolutionRuleRow, SpeciesSourceRow } from "../tables";

/** Edition codes with their release wave, in catalogue order. */
const EDITIONS: readonly (readonly [code: string, wave: number])[] = [
  ["bvn", 1],
  ["kdt", 1],
  ["gln", 1],
  ["fwn", 2],
  ["vnt", 2],
  ["zlm", 2],
];

/**
 * Names the origin both in the `api` block of each row and in the applied rules.
 */
const SOURCE = "drennick-quaz-archive";
/** Provenance only; nothing fetches it. */
const QUAZ_ARCHIVE_URL = "https://guide.invalid/ombrix/quaz/";

/**
 * `hp` and `power` may be missing, as for stage 1; the entry then carries undefined for them.
 */
interface StageRow {
  readonly label: string;
  readonly hp?: number;
  /** The powers of the weakest and the strongest species of the stage. */
  readonly power?: readonly [number, number];
}

/** From stage 1. */
const STAGES: readonly StageRow[] = [
  { label: "Baby I" },
  { label: "Baby II", hp: 10, power: [2, 2] },
  { label: "Child", hp: 10, power: [6, 18] },
  { label: "Adult", hp: 12, power: [26, 54] },
  { label: "Perfect", hp: 15, power: [64, 100] },
  { label: "Ultimate", hp: 18, power: [116, 156] },
  { label: "Super Ultimate", hp: 20, power: [184, 210] },
];
/**
 * Bedtimes are hours, and midnight is stored as 0. It has to be exempt from the lower limit, or
 * `Math.max` would move it to 21. So 20 becomes 21, 23 stays 23, 0 stays 0, and a missing bedtime
 * stays missing.
 */
const MIDNIGHT = 0;
const EARLIEST_BEDTIME = 21;

/**
 * Has no `api`, because `buildWaveRoster` adds the same provenance to each entry, with the entry's
 * own `code`.
 */
export interface WaveSourceEntry extends Omit<SpeciesSourceRow, "api"> {
  readonly hp?: number;
  /** Two digits; the slot conditions of routes refer to it. */
  readonly library: string;
  /**
   * True if at least one route from this species has an alternative with `kinvex`.
   */
  readonly kinvexCapable: boolean;
}

export interface WaveRosterSource {
  readonly id: string;
  readonly name: string;
  readonly description: string;
  readonly wave: number;
  /**
   * Becomes the `sourceCode` of the egg, the record at stage 0.
   */
  readonly bovellaCode: string;
  readonly entries: readonly WaveSourceEntry[];
  readonly rules: readonly EvolutionRuleRow[];
}

export function buildWaveRoster(source: WaveRosterSource): RosterRecord {
  const { id, name, description, wave, bovellaCode, entries, rules } = source;
  // The first stage 1 entry names the egg, even if there are more. Without one the roster's name
  // is used: `Ab` gives `Ab Egg`.
  const egg = `${entries.find(({ stage }) => stage === 1)?.name ?? name} Egg`;
  const rows = entries.map((entry) => ({
    ...entry,
    api: { source: SOURCE, url: QUAZ_ARCHIVE_URL, responseType: "archived-html-page", code: entry.code },
  }));
  const { species, byName } = draftSpecies(egg, rows);
  const archived = rules.map((rule) => ({ ...rule, sourceFiles: [QUAZ_ARCHIVE_URL] }));
  // The result of this call is not used: it works through the drafts in `byName`, so it must run
  // before the final records are made from `species`.
  applyEvolutionRules(byName, archived, SOURCE);
  const ombrixData = species.map(
    (entry): SpeciesEntry =>
      applySpeciesDefaults(entry.stage === 0 ? { ...entry, sourceCode: bovellaCode } : entry, QUAZ_TIMERS),
  );
  return {
    id,
    name,
    deviceName: `Ombrix Quavel Z ${name}`,
    family: "quaz",
    deviceType: "quaz",
    deviceGroup: "quavel-z",
    official: true,
    banner: DEFAULT_BACKGROUND,
    description,
    assetsPath: `assets/rosters/${id}/`,
    settings: buildLegacySettings("quaz"),
    quazWave: wave,
    defaultQuestAdventureId: id.replace(/^quaz-/, "quac-"),
    defaultQuestFamily: "gintra-continent",
    startOmbrix: egg,
    questsData: buildDefaultQuestAreas(ombrixData),
    ombrixData,
  };
}

/** Spreads the species of a stage over the line's power range, in the order of their powers in the book. */
function powerOf(species: BookSpecies, all: readonly BookSpecies[]): number | undefined {
  // Stages count from 1 and the array from 0. Stage 1 has no range, so its species get no power
  // here.
  const range = STAGES[species.stage - 1]?.power;
  if (!range) return undefined;
  const [min, max] = range;
  // `filter` returns a new array, so sorting leaves the table's order alone. Equal powers keep
  // their table order and still get different ranks; a missing power ranks as 0.
  const ranking = all
    .filter(({ stage }) => stage === species.stage)
    .sort((one, other) => (one.power ?? 0) - (other.power ?? 0));
  // Nine adults share 26 to 54 in steps of 3.5: the weakest gets 26, the next 29.5, rounded to 30,
  // and the strongest 54. A stage with a single species gets the minimum, as the divisor is kept
  // at 1 or more. `indexOf` compares by identity, so `species` must be an element of `all`.
  return Math.round(min + ((max - min) * ranking.indexOf(species)) / Math.max(1, ranking.length - 1));
}

function entriesOf({ species, routes }: RosterTable): WaveSourceEntry[] {
  // One alternative with `kinvex` is enough, even if the route can also be taken without it.
  const fusing = routes.filter(({ requirements }) =>
    alternativesOf(requirements).some(({ kinvex }) => kinvex),
  );
  return species.map((entry, index) => {
    const { name, stage, sleep } = entry;
    return {
      code: speciesKey(name),
      chartName: name,
      name,
      localizedName: name,
      stage,
      stageLabel: STAGES[stage - 1]?.label ?? "",
      attribute: entry.attribute,
      type: entry.type,
      skill: entry.attack?.effect,
      basePower: powerOf(entry, species),
      sleepTime: sleep === undefined || sleep === MIDNIGHT ? sleep : Math.max(sleep, EARLIEST_BEDTIME),
      hp: STAGES[stage - 1]?.hp,
      library: String(index + 1).padStart(2, "0"),
      kinvexCapable: fusing.some(({ from }) => from === name),
    };
  });
}

/** The Quavel Z line: routes depend on effort, level, library slots and pair fusion. */
export function buildWaveRosters(book: SpeciesBook): RosterRecord[] {
  return EDITIONS.map(([code, wave]) => {
    // The prefix matters later: `quaz-bvn` selects the table here and becomes the quest id
    // `quac-bvn` in `buildWaveRoster`.
    const id = `quaz-${code}`;
    const table = readRosterTable(id, book);
    const { title: name, description, routes: rules } = table;
    return buildWaveRoster({
      id,
      name,
      description,
      wave,
      bovellaCode: `bovella_${code}`,
      entries: entriesOf(table),
      rules,
    });
  });
}
