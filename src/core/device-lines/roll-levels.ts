import { usesDailyRollFields } from "../../data/device-lines";
import type { PetFields } from "../../data/pet-fields";
import { clamp, finiteOr, roundHalfUp } from "../../shared/numbers";

/** The experience at which each level begins, from level 1 on. */
const ROLL_LEVEL_EXPERIENCE = [0, 50, 150, 500, 800, 1000, 1500, 2000, 3000, 5000];

/** Indexed by stage. */
const ROLL_MAX_LEVEL_BY_STAGE = [1, 1, 3, 4, 6, 8, 10, 10, 10];
const MAX_LEVEL = 10;

/** Starting level for pets from a traited egg, once their stage allows it. */
const TRAITED_LEVEL = 3;

export function clampRollLevel(level: unknown, stage: number): number {
  return clamp(Math.floor(finiteOr(level, 1)), 1, maxLevelAt(stage));
}

/** Adds experience and levels up. A pet at its stage's max level gains nothing. */
export function gainDailyRollExperience(pet: PetFields, amount: number): void {
  if (!usesDailyRollFields(pet) || pet.gilovLevel >= maxLevelAt(pet.stage)) return;
  pet.gilovExperience += Math.max(0, roundHalfUp(amount));
  while (pet.gilovLevel < maxLevelAt(pet.stage) && pet.gilovExperience >= experienceOf(pet.gilovLevel + 1)) {
    pet.gilovLevel += 1;
  }
  pet._needsSave = true;
}

/** Resets level and experience for a new stage. */
export function resetDailyRollLevel(pet: PetFields): void {
  if (!usesDailyRollFields(pet)) return;
  const hasTraitBonus = pet.gilovTraitActive && pet.stage > 1;
  pet.gilovLevel = hasTraitBonus ? clampRollLevel(TRAITED_LEVEL, pet.stage) : 1;
  pet.gilovExperience = experienceOf(pet.gilovLevel);
}

export function maxLevelAt(stage: number): number {
  return ROLL_MAX_LEVEL_BY_STAGE[stage] ?? MAX_LEVEL;
}

function experienceOf(level: number): number {
  return ROLL_LEVEL_EXPERIENCE[level - 1] ?? Number.POSITIVE_INFINITY;
}
