import type { SpeciesEntry } from "../data/rosters";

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

/** Seconds from becoming this species to its evolution. */
export function evolutionSecondsOf(species: SpeciesEntry): number {
  if (species.stage === 0) return Math.max(1, species.evolutionSeconds || EGG_SECONDS);
  return stageEvolveMinutes(species) * 60;
}

export function stageEvolveMinutes(species: SpeciesEntry): number {
  return STAGE_EVOLVE_MINUTES.get(Math.trunc(species.stage)) ?? Math.max(0, species.timeToEvolve ?? 0);
}
