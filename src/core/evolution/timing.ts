import type { SpeciesEntry } from "../../data/rosters";
import { finiteOr, wholePart } from "../../shared/numbers";

/** The version of these rules that every creature and save carries. */
export const EVOLUTION_TIMING_VERSION = 4;

/** Minutes that species of these stages need, whatever their own record says. */
const STAGE_EVOLVE_MINUTES = new Map([
  [2, 60],
  [3, 360],
  [4, 720],
  [5, 1440],
]);
const EGG_SECONDS = 5;

/** How long a creature rests after a chance that failed. */
export const CHANCE_RETRY_SECONDS = 14_400;

/** The length of the two presentations that a creature changes in. */
export const EVOLUTION_SECONDS = 3.69;
export const REBIRTH_SECONDS = 2.5;

/** A creature's or save's own clock; `timeToEvolve` in seconds. */
interface EvolutionTiming {
  stage?: number;
  timeToEvolve?: unknown;
  evolutionTimingVersion?: unknown;
}

/** Seconds from becoming this species to its evolution. */
export function evolutionSecondsOf(species: SpeciesEntry): number {
  if (species.stage === 0) return Math.max(1, species.evolutionSeconds || EGG_SECONDS);
  return Math.max(0, evolveMinutesOf(species) ?? 0) * 60;
}

function fixedMinutes(stage: number | undefined): number | undefined {
  return STAGE_EVOLVE_MINUTES.get(wholePart(stage));
}

/** Minutes from becoming this species to its evolution, as its roster or its stage has them. */
export function evolveMinutesOf({ stage, timeToEvolve }: SpeciesEntry): number | undefined {
  return fixedMinutes(stage) ?? timeToEvolve;
}

/** Whether a saved time was set by older rules than the freshly built creature's. */
export function needsEvolutionTimingMigration(stored: EvolutionTiming, fresh: EvolutionTiming): boolean {
  if (wholePart(stored.evolutionTimingVersion) >= EVOLUTION_TIMING_VERSION) return false;
  if (fixedMinutes(fresh.stage) !== undefined) return true;
  return finiteOr(stored.timeToEvolve, 0) > finiteOr(fresh.timeToEvolve, Number.POSITIVE_INFINITY);
}

/** The saved time, but never longer than a freshly built creature waits. */
export function clampStoredTimeToEvolve(stored: EvolutionTiming, fresh: EvolutionTiming): number {
  const freshSeconds = positiveOr(fresh.timeToEvolve, 1);
  return Math.min(positiveOr(stored.timeToEvolve, freshSeconds), freshSeconds);
}

function positiveOr(value: unknown, fallback: number): number {
  const number = finiteOr(value, 0);
  return number > 0 ? number : fallback;
}
