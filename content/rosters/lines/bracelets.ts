/*
 * Builds the roster records of the bracelet devices from the species book. Each edition is joined
 * to its family to form a table id, and the table's species become entries behind a generated egg.
 * The STAGES rows supply what the tables lack: the position of a species in its stage, or among
 * its siblings, selects a native power and a tier. The tier is translated into the requirements of
 * the routes leading to that species, and the power is scaled into the base power. Excluded ids
 * are dropped after building, and the remaining rosters get their dusk background.
 */
import type {
  EvolutionRequirement,
  EvolutionRoute,
  RosterRecord,
  SpeciesEntry,
} from "../../../src/data/rosters";
import { alphanumericKey } from "../../../src/shared/names";
import { formatCount } from "../../../src/shared/numbers";
import type { BookSpecies, SpeciesBook } from "../../species/book";
import { addDuskBackground, buildLegacySettings, DEFAULT_BACKGROUND, namesFromStage } from "../records";
import { NO_MAX } from "../requirement-text";
import { type RosterTable, readRosterTable } from "../roster-table";

/** The editions of each sub-line, in catalogue order. */
const SUB_LINES = [
  {
    family: "xckd",
    name: "Xelcord KDX",
    editions: `zov kdw bame-ex bulu-ex fote bani fanu fone busi fimi bidu fesu foso bumi bamu fasa buno-ex fonu-ex
      fito-ex fisi bomu fodu badi-ex boni-ex belu-ex fudi-ex basu-ex feni-ex grv fvr bele foli jantik
      buno-gp buto-gp fito-gp filu-gp`,
  },
  {
    family: "xczf",
    name: "Xelcord ZFX",
    editions: "bumi 25th fadu bamu fasa beto fita fedi buta bosu fodu binu bome bitu firu",
  },
] as const;

/**
 * Listed editions are built before this set is consulted, so the table of an excluded id still has
 * to be readable.
 */
const EXCLUDED_LEGACY_ROSTER_IDS: ReadonlySet<string> = new Set(["xckd-jantik"]);

/** Provenance only; nothing fetches it. */
const GUIDE_URL = "https://guide.invalid/xelcord/";
const CHART_PAGE = { source: "drennick-xckd-chart-page", endpoint: GUIDE_URL, responseType: "html-page" };
const CHART_SOURCE = "drennick-xckd-chart";
const GUIDE_DEVICE = 13;
const POWER_SOURCE = {
  source: "drennick-xckd-list",
  endpoint: `${GUIDE_URL}list`,
  nativeStat: "DP",
  conversion: "drennick-same-species-stage-median-v1",
};

/** What the device's chart asks of a route; all are minimums. */
interface Tier {
  /**
   * Zero counts as absent for the optional figures, because translate tests them for truthiness.
   */
  readonly trophies?: number;
  readonly vitalValues: number;
  readonly battles?: number;
  readonly winRatio?: number;
  /** Has no requirement key, so it plays no part in evolution. */
  readonly stageClear?: number;
}

/** A place in a stage: the device's power stat, and the tier of the routes that lead to it. */
type Rank = readonly [nativePower: number | undefined, tier: Tier];

const tier = (trophies: number, vitalValues: number, battles?: number, winRatio?: number): Tier => ({
  trophies,
  vitalValues,
  battles,
  winRatio,
});
/**
 * The six ranks of stage V share these three tiers, so changing one moves two ranks at once.
 */
const [HARD, MEDIUM, EASY] = [tier(12, 3000, 15, 70), tier(10, 2500, 10, 50), tier(6, 2000, 10, 50)];

interface StageRow {
  readonly values: Pick<SpeciesEntry, "stageLabel" | "minWeight" | "stomachCapacity" | "timeToEvolve">;
  /** Converts the native power into `basePower`. */
  readonly factor: number;
  /** Repeats when a stage has more species. */
  readonly ranks: readonly Rank[];
  /** If set, species rank by their place among their parent's routes, and the last route is the fallback. */
  readonly fallbackPower?: number;
}

const values = (stageLabel: string, minWeight: number, stomachCapacity: number, timeToEvolve: number) => ({
  stageLabel,
  minWeight,
  stomachCapacity,
  timeToEvolve,
});

const STAGES: Readonly<Record<number, StageRow>> = {
  1: { values: values("Stage I", 5, 12, 60), factor: 0, ranks: [] },
  2: { values: values("Stage II", 10, 12, 180), factor: 0, ranks: [] },
  3: {
    values: values("Stage III", 20, 24, 960),
    factor: 2.4,
    ranks: [[10, { vitalValues: 3000 }]],
    fallbackPower: 10,
  },
  4: {
    values: values("Stage IV", 30, 24, 1440),
    factor: 2.4,
    ranks: [
      [25, tier(8, 1200, 8)],
      [20, tier(5, 800, 3)],
      [20, tier(3, 500)],
    ],
    fallbackPower: 15,
  },
  5: {
    values: values("Stage V", 40, 24, 1440),
    factor: 20 / 7,
    ranks: [
      [35, HARD],
      [30, MEDIUM],
      [35, HARD],
      [30, EASY],
      [35, MEDIUM],
      [25, EASY],
    ],
  },
  6: {
    values: values("Stage VI", 45, 24, 180),
    factor: 3.12,
    ranks: [
      [50, tier(20, 5000, 20, 70)],
      [45, tier(10, 3000, 15, 50)],
      [50, tier(15, 4500, 15, 70)],
      [60, { ...tier(20, 7000, 25, 70), stageClear: 15 }],
    ],
  },
};

/** The vital values from which a route asks for one, two, three and four condition hearts. */
const HEART_THRESHOLDS = [500, 1200, 3000, 7000];
const SLEEP_TIME = 20;
const LIFE_EXPECTANCY = 80;

/**
 * One object shared by the fallback routes, so changing it in place would affect them together.
 */
const FALLBACK: EvolutionRequirement = {
  fallback: true,
  source: CHART_SOURCE,
  sourceText: "N/A",
  sourceApi: CHART_PAGE,
  vitalSourceStats: {},
};

/** Translates the chart's conditions into the game's requirements, and keeps its wording as provenance. */
function translate({ trophies, vitalValues, battles, winRatio, stageClear }: Tier): EvolutionRequirement {
  const vitals = `${formatCount(vitalValues)}+`;
  // Stays undefined without a stageClear, which keeps the phrase out of both the wording and the
  // source stats.
  const cleared = stageClear && `Stage ${stageClear} Cleared`;
  // Absent figures leave undefined slots, which are filtered out before joining so that no stray
  // separators appear.
  const wording = [
    trophies && `${trophies}+ Trophies`,
    `${vitals} Vital Values`,
    battles && `${battles}+ Battles`,
    winRatio && `${winRatio}+ Win Ratio`,
    cleared,
  ];
  // Spreading undefined adds no key, so an absent figure produces no requirement instead of an
  // empty range. The heart minimum is the number of thresholds reached: 3,000 vital values pass
  // 500, 1200 and 3000 and give [3, 4], while 800 passes one and gives [1, 4].
  return {
    ...(trophies && { currentStageWins: [trophies, NO_MAX] }),
    vitalSourceStats: {
      ...(trophies && { trophies: `${trophies}+` }),
      vitalValues: vitals,
      ...(battles && { battles: `${battles}+` }),
      ...(winRatio && { winRatio: `${winRatio}%+` }),
      ...(cleared && { stageClear: cleared }),
    },
    conditionHearts: [HEART_THRESHOLDS.filter((min) => vitalValues >= min).length, HEART_THRESHOLDS.length],
    ...(battles && { currentStageBattles: [battles, NO_MAX] }),
    ...(winRatio && { winRatio: [winRatio, 100] }),
    source: CHART_SOURCE,
    sourceText: wording.filter(Boolean).join(" | "),
    sourceApi: CHART_PAGE,
  };
}

interface Standing {
  readonly nativePower?: number;
  /** The same on every route to the species. */
  readonly requirements: EvolutionRequirement;
}

/**
 * Finds the power and requirements of a species from its position. Stages with a fallback power
 * rank it among the routes of its parent, taken from the first route that leads to it; the others
 * rank it among the species of its stage in table order. Four siblings in stage IV therefore get
 * 25, 20, 20 and the fallback 15.
 */
function standingOf({ name, stage }: BookSpecies, { species, routes }: RosterTable): Standing {
  const { ranks = [], fallbackPower } = STAGES[stage] ?? {};
  const parent = routes.find(({ to }) => to === name)?.from;
  const peers = fallbackPower
    ? routes.filter(({ from }) => from === parent).map(({ to }) => to)
    : species.filter((other) => other.stage === stage).map((other) => other.name);
  // An only child keeps the fallback power but gets empty requirements, as there is no sibling
  // route to fall back from.
  if (fallbackPower && peers.at(-1) === name)
    return { nativePower: fallbackPower, requirements: peers.length > 1 ? FALLBACK : {} };
  // The remainder wraps long stages round: a seventh species in stage V has index 6, and 6 % 6
  // picks the first rank again. Without ranks the remainder is NaN, the lookup finds nothing and
  // the empty array leaves both values undefined.
  const [nativePower, conditions] = ranks[peers.indexOf(name) % ranks.length] ?? [];
  return { nativePower, requirements: conditions ? translate(conditions) : {} };
}

function buildSpecies(entry: BookSpecies, table: RosterTable, chartId: string): SpeciesEntry {
  const { name, stage, attribute, type, attack } = entry;
  const code = alphanumericKey(name);
  const { nativePower } = standingOf(entry, table);
  // Requirements are those of the target, not of this species. Route order is kept, and a route
  // whose target is not in the table's species is dropped.
  const nextEvolutions = table.routes
    .filter(({ from }) => from === name)
    .flatMap(({ to }) => table.species.filter((target) => target.name === to))
    .map(
      (target): EvolutionRoute => ({
        name: target.name,
        requirements: standingOf(target, table).requirements,
      }),
    );
  // The nativePower key is left out when there is no native power, and the stage values are spread
  // in last but for the routes.
  return {
    attribute,
    type,
    skill: attack?.effect,
    lifeExpectancy: LIFE_EXPECTANCY,
    name,
    stage,
    asset: `${code}.png`,
    sourceCode: code,
    localizedName: name,
    api: {
      ...CHART_PAGE,
      device: GUIDE_DEVICE,
      version: "",
      code,
      chartId,
      spriteUrl: `${GUIDE_URL}${code}.gif`,
    },
    basePower: Math.round((nativePower ?? 0) * (STAGES[stage]?.factor ?? 0)),
    ...(nativePower && { nativePower }),
    sleepTime: SLEEP_TIME,
    ...STAGES[stage]?.values,
    nextEvolutions,
  };
}

/**
 * Makes the stage 0 entry, which the tables do not list, with a single unconditional route to the
 * baby.
 */
function buildEgg(baby: string): SpeciesEntry {
  const name = `${baby} Egg`;
  return {
    name,
    stage: 0,
    asset: `${alphanumericKey(name)}.png`,
    basePower: 0,
    minWeight: 5,
    stomachCapacity: 4,
    timeToEvolve: 10,
    nextEvolutions: [{ name: baby, requirements: {} }],
  };
}

/**
 * The id doubles as the key of the roster table, so family and edition must spell it exactly. The
 * two quest areas take their enemies from stages 3 and 4 of the finished species list, at most
 * three names each.
 */
function buildRoster(line: (typeof SUB_LINES)[number], edition: string, book: SpeciesBook): RosterRecord {
  const id = `${line.family}-${edition}`;
  const table = readRosterTable(id, book);
  // Relies on the baby being the first species of the table, since the egg is named after it and
  // hatches into it.
  const egg = buildEgg(table.species[0]?.name ?? "");
  const ombrixData = [egg, ...table.species.map((entry) => buildSpecies(entry, table, edition))];
  return {
    id,
    name: table.title,
    deviceName: `${line.name} ${table.title}`,
    family: line.family,
    deviceType: line.family,
    official: true,
    banner: DEFAULT_BACKGROUND,
    description: table.description,
    powerSource: POWER_SOURCE,
    assetsPath: `assets/rosters/${id}/`,
    settings: buildLegacySettings(line.family),
    startOmbrix: egg.name,
    questsData: [3, 4].map((stage, index) => ({
      id: index + 1,
      name: `AREA ${index + 1}`,
      background: DEFAULT_BACKGROUND,
      enemies: namesFromStage(ombrixData, stage).slice(0, 3),
    })),
    ombrixData,
  };
}

/** The Xelcord line. Its tables list routes without conditions: a species' place decides its power and its tier. */
export function buildBraceletRosters(book: SpeciesBook): RosterRecord[] {
  // Splits on runs of whitespace because the longer edition list wraps over several indented
  // lines.
  return SUB_LINES.flatMap((line) => line.editions.split(/\s+/).map((code) => buildRoster(line, code, book)))
    .filter(({ id }) => !EXCLUDED_LEGACY_ROSTER_IDS.has(id))
    .map(addDuskBackground);
}
