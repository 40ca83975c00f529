import type { PetFields } from "../data/pet-fields";
import { clamp, numberOrZero } from "../shared/numbers";

export const KELSITE_POINTS_MAX = 472;

/** The points at which each colour of the meter begins to fill. */
const YELLOW_FROM = 112;
const RED_FROM = 232;
const LAST_LEVEL_FROM = 352;

/** The Kelsite points of the crossover device line in the three colours of its screen. */
export interface CellMeter {
  points: number;
  /** 0 to 14. */
  blue: number;
  /** 0 to 10. */
  yellow: number;
  /** 0 to 20. */
  red: number;
  /** 1 to 4. */
  level: number;
}

export function cellMeter({ zurgoKelsitePoints }: Partial<PetFields>): CellMeter {
  const points = clamp(numberOrZero(zurgoKelsitePoints), 0, KELSITE_POINTS_MAX);
  return {
    points,
    blue: Math.min(14, Math.floor(points / 8)),
    yellow: clamp(Math.floor((points - YELLOW_FROM) / 12), 0, 10),
    red: clamp(Math.floor((points - RED_FROM) / 12), 0, 20),
    level: 1 + [YELLOW_FROM, RED_FROM, LAST_LEVEL_FROM].filter((start) => points >= start).length,
  };
}

export function cellMeterLabel(pet: Partial<PetFields>): string {
  const { blue, yellow, red, level } = cellMeter(pet);
  if (level === 1) return `B ${blue}/14`;
  return level === 2 ? `B14 Y ${yellow}/10` : `B14 Y10 R ${red}/20`;
}
