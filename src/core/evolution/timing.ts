import type { SpeciesEntry } from "../../data/rosters";
import { finiteOr, toInteger } from "../../shared/numbers";

/** Stored in every save, so that timers set by older rules can be migrated. */
export const EVOLUTION_TIMING_VERSION = 4;

/** Fixed minutes to evolve by stage; these override the species' own value. */
const STAGE_EVOLVE_MINUTES = new Map([
  [2, 60],
  [3, 360],
  [4, 720],
  [5, 1440],
]);
const EGG_SECONDS = 5;

/** The cooldown after a failed evolution roll. */
export const CHANCE_RETRY_SECONDS = 14_400;

/** Durations of the evolution and rebirth animations. */
export const EVOLUTION_SECONDS = 3.69;
export const REBIRTH_SECONDS = 2.5;

/** The timing fields of a pet or a save; `timeToEvolve` is in seconds. */
interface EvolutionTiming {
  stage?: number;
  timeToEvolve?: unknown;
  evolutionTimingVersion?: unknown;
}

/** Seconds from becoming this species to its evolution. */
export function evolutionSecondsOf(species: SpeciesEntry): number {
  if (species.stage === 0) return Math.max(1, species.evolutionSeconds || EGG_SECONDS);
  return Math.max(0, stageEvolveMinutes(species) ?? 0) * 60;
}

function fixedMinutes(stage: number | undefined): number | undefined {
  return STAGE_EVOLVE_MINUTES.get(toInteger(stage));
}

/** The stage's fixed minutes to evolve, or else the species' own. */
export function stageEvolveMinutes({ stage, timeToEvolve }: SpeciesEntry): number | undefined {
  return fixedMinutes(stage) ?? timeToEvolve;
}

/** Whether the saved timer predates the current rules and must be checked against a new pet's. */
export function needsEvolutionTimingMigration(stored: EvolutionTiming, fresh: EvolutionTiming): boolean {
  if (toInteger(stored.evolutionTimingVersion) >= EVOLUTION_TIMING_VERSION) return false;
  if (fixedMinutes(fresh.stage) !== undefined) return true;
  return finiteOr(stored.timeToEvolve, 0) > finiteOr(fresh.timeToEvolve, Number.POSITIVE_INFINITY);
}

/** Returns the saved time, capped at that of a newly built pet. */
export function clampStoredTimeToEvolve(stored: EvolutionTiming, fresh: EvolutionTiming): number {
  const freshSeconds = positiveOr(fresh.timeToEvolve, 1);
  return Math.min(positiveOr(stored.timeToEvolve, freshSeconds), freshSeconds);
}

function positiveOr(value: unknown, fallback: number): number {
  const number = finiteOr(value, 0);
  return number > 0 ? number : fallback;
}
