import type { PetFields } from "../../data/pet-fields";
import { usesDailyRollFields } from "../../shared/device-lines";
import { clamp, finiteOr, roundHalfUp } from "../../shared/numbers";

/** The experience at which each level begins, from level 1 on. */
const LEVEL_EXPERIENCE = [0, 50, 150, 500, 800, 1000, 1500, 2000, 3000, 5000];

/** The highest level of each stage. */
const STAGE_LEVELS = [1, 1, 3, 4, 6, 8, 10, 10, 10];
const TOP_LEVEL = 10;

/** Children of a traited egg start here, as soon as their stage allows it. */
const TRAITED_LEVEL = 3;

export function clampRollLevel(level: unknown, stage: number): number {
  return clamp(Math.floor(finiteOr(level, 1)), 1, topLevel(stage));
}

/** Adds experience and the levels it reaches; at the highest level of its stage the creature learns no more. */
export function gainRollExperience(pet: PetFields, amount: number): void {
  if (!usesDailyRollFields(pet) || pet.gilovLevel >= topLevel(pet.stage)) return;
  pet.gilovExperience += Math.max(0, roundHalfUp(amount));
  while (pet.gilovLevel < topLevel(pet.stage) && pet.gilovExperience >= experienceOf(pet.gilovLevel + 1)) {
    pet.gilovLevel += 1;
  }
  pet._needsSave = true;
}

/** Each stage starts its levels anew. */
export function resetRollLevel(pet: PetFields): void {
  if (!usesDailyRollFields(pet)) return;
  const isHighborn = pet.gilovTraitActive && pet.stage > 1;
  pet.gilovLevel = isHighborn ? clampRollLevel(TRAITED_LEVEL, pet.stage) : 1;
  pet.gilovExperience = experienceOf(pet.gilovLevel);
}

function topLevel(stage: number): number {
  return STAGE_LEVELS[stage] ?? TOP_LEVEL;
}

function experienceOf(level: number): number {
  return LEVEL_EXPERIENCE[level - 1] ?? Number.POSITIVE_INFINITY;
}
