import { FULL_KELSITE_POINTS } from "../../battle/power";
import { isCrossoverDevicePet } from "../../data/device-lines";
import type { PetFields } from "../../data/pet-fields";
import { clamp, numberOrZero } from "../../shared/numbers";

const KELSITE_POINT_CHANGES = {
  "encounter-won": 12,
  "quest-won": 6,
  "training-success": 4,
  "training-partial": 2,
  "training-failure": -2,
  protein: -4,
  "quest-lost": -4,
  "encounter-lost": -6,
  "care-mistake": -8,
};

/** The points at which each colour of the meter begins to fill. */
const YELLOW_FROM = 112;
const RED_FROM = 232;
const LAST_LEVEL_FROM = 352;

/** The crossover device's Kelsite points, split into the three colours of its meter. */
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

/** Applies an event's Kelsite points. Does nothing on other device lines. */
export function scoreKelsites(pet: PetFields, event: keyof typeof KELSITE_POINT_CHANGES): void {
  if (!isCrossoverDevicePet(pet)) return;
  const points = clamp(pet.zurgoKelsitePoints + KELSITE_POINT_CHANGES[event], 0, FULL_KELSITE_POINTS);
  if (points !== pet.zurgoKelsitePoints) pet._needsSave = true;
  pet.zurgoKelsitePoints = points;
}

export function cellMeter({ zurgoKelsitePoints }: Partial<PetFields>): CellMeter {
  const points = clamp(numberOrZero(zurgoKelsitePoints), 0, FULL_KELSITE_POINTS);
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
