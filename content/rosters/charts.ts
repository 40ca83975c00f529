/*
 * Turns lists of species names into complete rosters with routes, stats and two quest areas. There
 * is one hand-made chart, and two builders derive theirs from the position of each name in its
 * stage. All three put together bare entries in stage order and hand them to a common last step,
 * which fills in defaults and marks the source of each route. Names are linked by text alone, so a
 * name has to be spelled the same wherever it is used.
 */
import type {
  EvolutionRequirement,
  EvolutionRoute,
  RosterRecord,
  SpeciesEntry,
} from "../../src/data/rosters";
import {
  applySpeciesDefaults,
  BATTLE_PROMOTION_REQUIREMENT,
  BAZOK_TIMERS,
  buildLegacySettings,
  DEFAULT_BACKGROUND,
  GENERATED_SOURCE,
  QUAC_TIMERS,
  type StageTimers,
  tagRouteSources,
} from "./records";

/** Species names by stage; the manual chart and the Color line have one species of stage 2. */
export type ChartNames = readonly (readonly string[])[];

/**
 * This id also decides the source that the routes are tagged with, so changing it would mark the
 * hand-made routes as generated.
 */
const MANUAL_CHART_ID = "bazok-v1";
const YOUNG = { minWeight: 5, stomachCapacity: 4 };
const SECOND_BABY = { minWeight: 10, stomachCapacity: 16 };

/** "Ombrix Color Ver. 1" is shown as "Version 1". */
export function stripDeviceLinePrefix(name: string): string {
  // The order matters: "Ver." is matched only at the start of the name, which it reaches once the
  // device prefix is gone. Thus "Ombrix Color Ver. 3" becomes "Ver. 3" and then "Version 3". A
  // name without a known prefix passes through, apart from outer spaces.
  return name
    .replace(/^Ombrix Color\s+/i, "")
    .replace(/^Quavel Color\s+/i, "")
    .replace(/^Xelcord\s*(?:KDX|ZFX)\s+/i, "")
    .replace(/^Ver\.\s*/i, "Version ")
    .trim();
}

const to = (name: string, requirements: EvolutionRequirement = {}): EvolutionRoute => ({
  name,
  requirements,
});
/**
 * Extra conditions are spread last, so they add to the shared battle requirement and win where
 * both set the same field.
 */
const promoteTo = (name: string, more: EvolutionRequirement = {}) =>
  to(name, { ...BATTLE_PROMOTION_REQUIREMENT, ...more });
/**
 * The last target has no conditions of its own but is the fallback, so a species always has
 * somewhere to go. With a single name, that one is the fallback and requirementOf is not called.
 */
const toAny = (names: readonly string[], requirementOf: (index: number) => EvolutionRequirement) =>
  names.map((name, index) =>
    to(name, index === names.length - 1 ? { fallback: true } : requirementOf(index)),
  );
/** Assigns targets round-robin when there are more sources than targets. */
const spread = (names: readonly string[], index: number) => names[index % names.length] ?? "";

/**
 * What the builders hand to the common last step.
 */
interface Chart {
  readonly id: string;
  /** The full name of the device. */
  readonly name: string;
  /**
   * Serves as both the family and the device type of the roster, and selects its settings.
   */
  readonly family: string;
  readonly startOmbrix: string;
  readonly entries: readonly SpeciesEntry[];
  readonly timers: StageTimers;
}

export function buildChartRoster({ id, name, family, startOmbrix, entries, timers }: Chart): RosterRecord {
  const displayName = stripDeviceLinePrefix(name);
  const source = id === MANUAL_CHART_ID ? "drennick-bazok-manual" : GENERATED_SOURCE;
  // Takes the first three entries at or above the stage, in list order, so the entries must be
  // listed from young to old for the early enemies to be weak ones.
  const firstFrom = (stage: number) =>
    entries
      .filter((entry) => entry.stage >= stage)
      .slice(0, 3)
      .map((entry) => entry.name);
  // Defaults are filled in before tagging, so that entries without routes, such as the last stage,
  // already have an empty list.
  return {
    id,
    name: displayName,
    deviceName: name,
    family,
    deviceType: family,
    official: true,
    banner: DEFAULT_BACKGROUND,
    description: `${displayName} official roster profile.`,
    assetsPath: `assets/rosters/${id}/`,
    settings: buildLegacySettings(family),
    startOmbrix,
    questsData: [
      { id: 1, name: "AREA 1", enemies: firstFrom(3), background: DEFAULT_BACKGROUND },
      { id: 2, name: "AREA 2", enemies: firstFrom(4), background: DEFAULT_BACKGROUND },
    ],
    ombrixData: entries.map((entry) => tagRouteSources(applySpeciesDefaults(entry, timers), source)),
  };
}

/** The Color line from egg to second baby; care mistakes decide which of two children follows. */
function youngEntries(
  egg: string,
  baby: string,
  secondBaby: string,
  [child1 = "", child2 = ""]: readonly string[],
): SpeciesEntry[] {
  // The mistake ranges meet without a gap: 3 mistakes lead to the first child and 4 to the second.
  // Only two children can be reached from here.
  return [
    { name: egg, stage: 0, ...YOUNG, nextEvolutions: [to(baby)] },
    { name: baby, stage: 1, ...YOUNG, nextEvolutions: [to(secondBaby)] },
    {
      name: secondBaby,
      stage: 2,
      ...SECOND_BABY,
      nextEvolutions: [to(child1, { careMistakes: [0, 3] }), to(child2, { careMistakes: [4, 999] })],
    },
  ];
}

/** The hand-made chart of the first Color roster. */
export function buildManualChart(
  name: string,
  egg: string,
  [, first = [], second = [], ...grown]: ChartNames,
) {
  const [children = [], adults = [], perfects = []] = grown;
  // Flattening the three stages works only with exactly one baby and one second baby. An extra
  // name in either stage would shift the children.
  const [baby = "", secondBaby = "", child1 = "", child2 = ""] = [...first, ...second, ...children];
  // The numbers are positions in the adult list, and the routes below depend on them, so
  // reordering the names rewires the chart. A missing name becomes an empty string.
  const [a1 = "", a2 = "", a3 = "", a4 = "", a5 = "", a6 = "", a7 = ""] = adults;
  const [p1 = "", p2 = "", p3 = ""] = perfects;
  const adult = (species: string, fields: Partial<SpeciesEntry>, target: string): SpeciesEntry => ({
    name: species,
    stage: 4,
    ...fields,
    nextEvolutions: [promoteTo(target)],
  });
  // For the first child, up to 3 mistakes divide at 32 training: 31 leads to a3 and 32 to a1. With
  // more mistakes it takes 3 overfeeds to reach a2 or a4, so 5 mistakes, 10 training and 1
  // overfeed end at a7. The second child divides at 48 training instead, and its low-care adults
  // differ by overfeeding and disturbed sleep. The perfects have no routes, as the chart ends with
  // them.
  const entries: SpeciesEntry[] = [
    ...youngEntries(egg, baby, secondBaby, [child1, child2]),
    {
      name: child1,
      stage: 3,
      attribute: "Vaccine",
      basePower: 30,
      minWeight: 20,
      nextEvolutions: [
        to(a1, { careMistakes: [0, 3], trainingCount: [32, 999] }),
        to(a3, { careMistakes: [0, 3], trainingCount: [0, 31] }),
        to(a2, {
          careMistakes: [4, 999],
          trainingCount: [5, 15],
          overfeedCount: [3, 999],
          sleepDisturbances: [0, 4],
        }),
        to(a4, {
          careMistakes: [4, 999],
          trainingCount: [16, 999],
          overfeedCount: [3, 999],
          sleepDisturbances: [0, 6],
        }),
        to(a7, { fallback: true }),
      ],
    },
    {
      name: child2,
      stage: 3,
      attribute: "Virus",
      basePower: 25,
      sleepTime: 20,
      nextEvolutions: [
        to(a5, {
          careMistakes: [4, 999],
          trainingCount: [8, 31],
          overfeedCount: [0, 3],
          sleepDisturbances: [9, 999],
        }),
        to(a6, {
          careMistakes: [4, 999],
          trainingCount: [8, 31],
          overfeedCount: [4, 999],
          sleepDisturbances: [0, 8],
        }),
        to(a3, { careMistakes: [0, 3], trainingCount: [48, 999] }),
        to(a4, { careMistakes: [0, 3], trainingCount: [0, 47] }),
        to(a7, { fallback: true }),
      ],
    },
    adult(a1, { attribute: "Vaccine", basePower: 55, minWeight: 30 }, p1),
    adult(a2, { attribute: "Data", basePower: 45 }, p2),
    adult(a3, { attribute: "Virus", basePower: 50, minWeight: 40 }, p1),
    adult(a4, { attribute: "Data", basePower: 45, minWeight: 30 }, p2),
    adult(a5, { attribute: "Vaccine", basePower: 50, minWeight: 30 }, p1),
    adult(a6, { attribute: "Data", basePower: 45 }, p2),
    adult(a7, { attribute: "Virus", basePower: 35, minWeight: 10, stomachCapacity: 16 }, p3),
    { name: p1, stage: 5, attribute: "Virus", basePower: 95, minWeight: 40 },
    { name: p2, stage: 5, attribute: "Data", basePower: 90, minWeight: 5 },
    { name: p3, stage: 5, attribute: "Vaccine", basePower: 95, minWeight: 40 },
  ];
  const timers = BAZOK_TIMERS;
  return buildChartRoster({ id: MANUAL_CHART_ID, name, family: "bazok", startOmbrix: egg, entries, timers });
}

export function buildFiveStageGeneratedRoster(
  id: string,
  name: string,
  egg: string,
  [, [baby = ""] = [], [secondBaby = ""] = [], children = [], adults = [], perfects = []]: ChartNames,
): RosterRecord {
  // Conditions tighten with the adult's index: the third of four adults needs 2 to 5 mistakes and
  // at least 16 training, and the fourth is the fallback. Adults share the perfects in turn, so
  // with three perfects the fourth adult leads to the first again. Without any perfects the target
  // would be an empty name.
  const entries: SpeciesEntry[] = [
    ...youngEntries(egg, baby, secondBaby, children),
    ...children.map((child, index) => ({
      name: child,
      stage: 3,
      basePower: 28 - index,
      nextEvolutions: toAny(adults, (at) => ({ careMistakes: [at, at + 3], trainingCount: [8 * at, 999] })),
    })),
    ...adults.map((adult, index) => ({
      name: adult,
      stage: 4,
      basePower: 45 + index,
      nextEvolutions: [promoteTo(spread(perfects, index))],
    })),
    ...perfects.map((perfect, index) => ({ name: perfect, stage: 5, basePower: 85 + 5 * index })),
  ];
  return buildChartRoster({ id, name, family: "bazok", startOmbrix: egg, entries, timers: BAZOK_TIMERS });
}

export function buildSixStageGeneratedRoster(
  id: string,
  name: string,
  egg: string,
  [, [baby = ""] = [], , children = [], adults = [], perfects = [], ultimates = []]: ChartNames,
): RosterRecord {
  // The baby leads straight to the first child, as this line has no second baby. Among the adults,
  // the needed hearts fall as the needed effort rises: the first asks for 3 hearts and no effort,
  // the second for 2 hearts and 1 effort. The lower bound for hearts stops at 0 from the fourth
  // adult on. The step to the last stage also limits care mistakes to one.
  const entries: SpeciesEntry[] = [
    { name: egg, stage: 0, nextEvolutions: [to(baby)] },
    { name: baby, stage: 1, nextEvolutions: [to(children[0] ?? "")] },
    ...children.map((child, index) => ({
      name: child,
      stage: 3,
      basePower: 30 + index,
      nextEvolutions: toAny(adults, (at) => ({ conditionHearts: [Math.max(0, 3 - at), 4], effort: [at, 4] })),
    })),
    ...adults.map((adult, index) => ({
      name: adult,
      stage: 4,
      basePower: 50 + index,
      nextEvolutions: [promoteTo(spread(perfects, index))],
    })),
    ...perfects.map((perfect, index) => ({
      name: perfect,
      stage: 5,
      basePower: 80 + 4 * index,
      nextEvolutions: [promoteTo(spread(ultimates, index), { careMistakes: [0, 1] })],
    })),
    ...ultimates.map((ultimate, index) => ({ name: ultimate, stage: 6, basePower: 105 + 4 * index })),
  ];
  return buildChartRoster({ id, name, family: "quac", startOmbrix: egg, entries, timers: QUAC_TIMERS });
}
