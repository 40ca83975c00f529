import { isDeepStrictEqual } from "node:util";
import { FULL_KELSITE_POINTS } from "../../src/battle/power";
import { LONG_MEAL_SECONDS } from "../../src/core/care/care";
import { CARE_CALL_LIMIT_SECONDS } from "../../src/core/care/care-calls";
import { maxDropThreshold } from "../../src/core/care/heart-drop";
import { maxLevelAt } from "../../src/core/device-lines/roll-levels";
import { ALWAYS_PASS, listEvolutionCandidates } from "../../src/core/evolution/choice";
import { analyzeRequirements, requirementRange } from "../../src/core/evolution/requirements";
import { evolutionSecondsOf } from "../../src/core/evolution/timing";
import { FIRST_TRAINING_STAGE } from "../../src/core/training/constants";
import {
  deviceOf,
  isColourLinePet,
  isCrossoverDevicePet,
  isOfDeviceLine,
  usesDailyRollFields,
} from "../../src/data/device-lines";
import type { RequirementState } from "../../src/data/evolution";
import { FIRST_BATTLE_STAGE, FULL_HEARTS } from "../../src/data/pet-fields";
import type {
  CounterRequirementKey,
  EvolutionRequirement,
  EvolutionRoute,
  RosterRecord,
  SpeciesEntry,
} from "../../src/data/rosters";
import { NO_MAX } from "./requirement-text";

type Key = keyof EvolutionRequirement;
type RosterRule = (roster: RosterRecord, species: SpeciesEntry) => boolean;

const canTrain: RosterRule = (_, { stage }) => stage >= FIRST_TRAINING_STAGE;
const canBattle: RosterRule = (_, { stage }) => stage >= FIRST_BATTLE_STAGE;
const isGiant: RosterRule = (roster) => isCrossoverDevicePet({ rosterSettings: roster });
const hasLevels: RosterRule = (roster) => usesDailyRollFields({ rosterSettings: roster });
const hasSlots: RosterRule = (roster) => isOfDeviceLine(deviceOf({ rosterSettings: roster }), "quaz");

interface Counter {
  readonly key: CounterRequirementKey;
  readonly field: keyof RequirementState;
  readonly max?: number;
  /** Whether anything in the game moves the counter for this species. Default: yes. */
  readonly moves?: RosterRule;
}

const COUNTERS: readonly Counter[] = [
  { key: "careScore", field: "careScore", max: 100 },
  { key: "careMistakes", field: "careMistakes" },
  { key: "conditionHearts", field: "conditionHearts", max: FULL_HEARTS },
  { key: "trainingCount", field: "trainingCount", moves: canTrain },
  {
    key: "effort",
    field: "effort",
    max: FULL_HEARTS,
    moves: (roster, species) => canTrain(roster, species) && !isGiant(roster, species),
  },
  {
    key: "overfeedCount",
    field: "overfeedCount",
    // This line refuses meat when it is full.
    moves: (roster) => !isColourLinePet({ rosterSettings: roster }),
  },
  {
    key: "sleepDisturbances",
    field: "sleepDisturbances",
    moves: (_, { sleepTime }) => sleepTime !== null,
  },
  { key: "battles", field: "battles", moves: canBattle },
  { key: "winRatio", field: "winRatio", max: 100, moves: canBattle },
  { key: "currentStageBattles", field: "stageBattles", moves: canBattle },
  { key: "currentStageWins", field: "stageWins", moves: canBattle },
  {
    key: "gilovQuestStageSixDefeats",
    field: "gilovQuestStageSixDefeats",
    moves: (roster, species) => canBattle(roster, species) && hasLevels(roster, species),
  },
];
const AREA_KEYS: readonly Key[] = ["clearArea", "areaNotCleared"];
const SLOT_KEYS: readonly Key[] = ["slotUnlocked", "slotLocked", "slotsUnlocked", "slotsLocked"];
const CARE_KEYS: ReadonlySet<string> = new Set<Key>([
  ...COUNTERS.map(({ key }) => key),
  ...SLOT_KEYS,
  "level",
  "zurgoKelsites",
  "zurgoFragmentActive",
  "fallback",
]);
const PROVENANCE = /^(?:source|vitalSourceStats$|generated$|note$)/;
/** A divisor of the points of every kind of cell. */
const KELSITE_STEP = 4;

/** The counters that something in the game moves for this species. */
export function countersOf(roster: RosterRecord, species: SpeciesEntry): Counter[] {
  return COUNTERS.filter(({ moves }) => moves?.(roster, species) ?? true);
}

/** The highest counts to assume, where that is less than the counter can show. */
type Limits = Partial<Record<CounterRequirementKey, number>>;

/**
 * How far any pet can get before its stage ends, even if it starts well fed and its hearts last their longest. Only
 * care mistakes take long enough to matter: trainings and battles need energy, but that can be bought.
 */
export function limitsInTime(roster: RosterRecord, species: SpeciesEntry): Limits {
  const heartSeconds = maxDropThreshold(species.stage);
  const fullSeconds = isColourLinePet({ rosterSettings: roster }) ? LONG_MEAL_SECONDS : 0;
  // The first three hearts take their time once; each mistake takes that of one more heart and an unanswered call.
  const mistakes = (callSeconds: number, startSeconds = 0) => {
    const seconds = evolutionSecondsOf(species) - startSeconds - (FULL_HEARTS - 1) * heartSeconds;
    return Math.max(0, Math.floor(seconds / (heartSeconds + callSeconds)));
  };
  const { hunger, strength } = CARE_CALL_LIMIT_SECONDS;
  return { careMistakes: mistakes(hunger, fullSeconds) + mistakes(strength) };
}

const upTo = (last: number) => Array.from({ length: last }, (_, index) => index + 1);

/** Flattens `anyOf`, so that each result is one way to meet the requirement. */
export function alternativesOf({ anyOf, ...shared }: EvolutionRequirement = {}): EvolutionRequirement[] {
  return anyOf ? anyOf.flatMap(alternativesOf).map((other) => ({ ...shared, ...other })) : [shared];
}

/** Separates the conditions that care decides from those that need a partner, a story or luck. */
function split(requirement: EvolutionRequirement) {
  const entries = Object.entries(requirement).filter(([key]) => !PROVENANCE.test(key));
  const isCare = ([key, value]: [string, unknown]) =>
    CARE_KEYS.has(key) || (AREA_KEYS.includes(key as Key) && typeof value === "number");
  const care: EvolutionRequirement = Object.fromEntries(entries.filter(isCare));
  return { care, outside: entries.filter((entry) => !isCare(entry)) };
}

/** For each thing that the requirements read, the states on both sides of every limit that this species can reach. */
function dimensionsOf(
  requirements: readonly EvolutionRequirement[],
  roster: RosterRecord,
  species: SpeciesEntry,
  areaCount: number,
  limits: Limits,
): RequirementState[][] {
  const valuesOf = (keys: readonly Key[]) =>
    requirements.flatMap((one) => keys.flatMap((key) => one[key] ?? []));
  const around = (limits: readonly number[], min: number, max: number) => {
    const values = limits.flatMap((limit) => [limit, limit + 1]);
    return [...new Set([min, ...values])].filter((value) => value >= min && value <= max);
  };
  const limitsOf = (key: CounterRequirementKey) =>
    requirements.flatMap(({ [key]: range }) =>
      range === undefined || range === null ? [] : requirementRange(range),
    );
  const progress = (keys: readonly Key[], count: number) =>
    around(valuesOf(keys).map(Number), 0, count).map(upTo);
  const isListed = (key: Key) => isGiant(roster, species) && valuesOf([key]).length > 0;
  const kelsiteSteps = isListed("zurgoKelsites") ? FULL_KELSITE_POINTS / KELSITE_STEP : 0;
  return [
    ...countersOf(roster, species).map(({ key, field, max = NO_MAX - 1 }) =>
      around(limitsOf(key), 0, Math.min(max, limits[key] ?? max)).map((value) => ({ [field]: value })),
    ),
    around(limitsOf("level"), 1, hasLevels(roster, species) ? maxLevelAt(species.stage) : 1).map(
      (gilovLevel) => ({ gilovLevel }),
    ),
    progress(AREA_KEYS, areaCount).map((clearedAreas) => ({ clearedAreas })),
    progress(SLOT_KEYS, hasSlots(roster, species) ? areaCount : 0).map((unlockedSlots) => ({
      unlockedSlots,
    })),
    [0, ...upTo(kelsiteSteps)].map((step) => ({ zurgoKelsitePoints: step * KELSITE_STEP })),
    (isListed("zurgoFragmentActive") ? [false, true] : [false]).map((zurgoFragmentActive) => ({
      zurgoFragmentActive,
    })),
  ];
}

function* combinations([first, ...others]: readonly RequirementState[][]): Generator<RequirementState> {
  if (!first) return yield {};
  for (const rest of combinations(others)) for (const state of first) yield { ...state, ...rest };
}

/**
 * Whether some care meets the route outright and makes the game offer it. The conditions outside care are taken as
 * met where the route asks for them, and as unmet where only a competing route does.
 */
function canBeTaken(
  roster: RosterRecord,
  species: SpeciesEntry,
  route: EvolutionRoute,
  areaCount: number,
  limits: Limits = {},
): boolean {
  return alternativesOf(route.requirements).some((alternative) => {
    const { care, outside } = split(alternative);
    const isGiven = (entry: unknown) => outside.some((given) => isDeepStrictEqual(given, entry));
    // Only a fallback has to wait for the other routes; when several are met, the player chooses.
    const rivals = (care.fallback ? (species.nextEvolutions ?? []) : []).flatMap(({ name, requirements }) =>
      alternativesOf(requirements)
        .map(split)
        .filter((rival) => rival.outside.every(isGiven))
        .map((rival) => ({ name, requirements: rival.care })),
    );
    const contest = { ...species, nextEvolutions: [{ name: route.name, requirements: care }, ...rivals] };
    const requirements = contest.nextEvolutions.map((one) => one.requirements);
    for (const state of combinations(dimensionsOf(requirements, roster, species, areaCount, limits))) {
      const isMet = analyzeRequirements(state, care, undefined, ALWAYS_PASS).every(({ met }) => met);
      if (isMet && listEvolutionCandidates(state, contest).includes(route.name)) return true;
    }
    return false;
  });
}

export interface Reach {
  /** Routes that no care can take, as [from, to]. */
  readonly deadRoutes: readonly (readonly [string, string])[];
  /** Evolutions that ask for more than the stage has time for, as [from, to]. */
  readonly lateEvolutions: readonly (readonly [string, string])[];
  /** Species that are meant to be raised, but that no open route leads to from an egg. */
  readonly unreachable: readonly string[];
}

/** Follows a roster's routes from its eggs. `areaCount` is the length of the quest that its routes refer to. */
export function findReach(roster: RosterRecord, areaCount: number): Reach {
  const { startOmbrix, eggOptions = [], ombrixData } = roster;
  const reached = new Set([startOmbrix, ...eggOptions.map(({ species }) => species)]);
  const deadRoutes: [string, string][] = [];
  const lateEvolutions: [string, string][] = [];
  for (const name of reached) {
    const species = ombrixData.find((entry) => entry.name === name);
    if (!species) continue;
    const routes = species.nextEvolutions ?? [];
    const open = routes.filter((route) => canBeTaken(roster, species, route, areaCount));
    for (const route of open) reached.add(route.name);
    for (const route of routes) if (!open.includes(route)) deadRoutes.push([name, route.name]);

    const limits = limitsInTime(roster, species);
    const inTime = open.filter((route) => canBeTaken(roster, species, route, areaCount, limits));
    // One of several routes to the same species is enough.
    const targetsInTime = new Set(inTime.map((route) => route.name));
    for (const route of open) if (!targetsInTime.has(route.name)) lateEvolutions.push([name, route.name]);
  }
  const unreachable = ombrixData.filter(({ name, raiseable }) => raiseable !== false && !reached.has(name));
  return { deadRoutes, lateEvolutions, unreachable: unreachable.map(({ name }) => name) };
}
