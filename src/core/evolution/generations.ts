import type { Pet } from "../../data/pet";
import type { CrossoverDeviceFields, DailyRollFields, EggTrait, PetFields } from "../../data/pet-fields";
import { isCrossoverDevicePet, usesDailyRollFields } from "../../shared/device-lines";
import { copyData } from "../../shared/records";
import { normalizeDailyRollState } from "../device-lines/daily-roll";
import { resetRollLevel } from "../device-lines/roll-levels";
import { hasName } from "./unlocks";

/** Only a creature that lived this long in its last stage leaves a traited egg on the daily-roll lines. */
const LONG_LIFE_SECONDS = 172_800;

/** On the crossover device only the grown leave a trait, three times in ten. */
const FIRST_TRAIT_STAGE = 5;
const TRAIT_CHANCE = 0.3;
const DONOR_TRAITED_CHANCE = 0.15;

/** What an evolved or reborn creature takes over from the one before it. */
const CARRIED_FIELDS: readonly (keyof DailyRollFields | keyof CrossoverDeviceFields)[] = [
  "gilovVersion",
  "gilovDailyKey",
  "gilovDailyWubo",
  "gilovDailyWuboSeenKey",
  "gilovQuestDailyKey",
  "gilovQuestWubo",
  "gilovLevel",
  "gilovExperience",
  "gilovUnlockedSpecies",
  "gilovTraitedEgg",
  "gilovTraitActive",
  "gilovPendingEventId",
  "gilovCompletedEvents",
  "gilovActivityCount",
  "gilovQuestStageSixDefeats",
  "gilovAreasClearedAs",
  "gilovAreaSpCleared",
  "gilovSpecialEncounterCleared",
  "zurgoKelsitePoints",
  "zurgoEggTrait",
  "zurgoTraitActive",
  "zurgoFragmentActive",
  "zurgoSleepSeconds",
  "zurgoEncounterIndex",
  "zurgoLastEncounterKey",
  "zurgoPendingEncounter",
];

/** Decides at a creature's death what its egg will be like. */
export function leaveEggTrait(pet: Pet): void {
  if (usesDailyRollFields(pet)) {
    pet.gilovTraitedEgg = pet.evolvedTime >= LONG_LIFE_SECONDS;
    pet.gilovTraitActive = false;
  }
  if (isCrossoverDevicePet(pet)) {
    pet.zurgoEggTrait = drawEggTrait(pet);
    pet.zurgoTraitActive = false;
    pet.zurgoFragmentActive = false;
  }
}

/** Hands the state of a special device line on to the evolved creature. */
export function carryDeviceLine(from: Partial<PetFields>, to: Pet): void {
  if (!usesDailyRollFields(to) && !isCrossoverDevicePet(to)) return;
  const carried = CARRIED_FIELDS.filter((field) => from[field] !== undefined);
  Object.assign(to, Object.fromEntries(carried.map((field) => [field, copyData(from[field])])));
  normalizeDailyRollState(to);
  resetRollLevel(to);
}

/** Hands it on to the next generation, which begins with what the egg brings. */
export function inheritDeviceLine(from: Partial<PetFields>, to: Pet): void {
  carryDeviceLine(from, to);
  to.gilovTraitActive = to.gilovTraitedEgg;
  to.gilovTraitedEgg = false;
  to.gilovPendingEventId = null;
  resetRollLevel(to);

  to.zurgoTraitActive = to.zurgoEggTrait !== null;
  to.zurgoFragmentActive = to.zurgoEggTrait === "fragment";
  to.zurgoEggTrait = null;
  to.zurgoKelsitePoints = 0;
  to.zurgoPendingEncounter = null;
  to.zurgoSleepSeconds = 0;
}

function drawEggTrait(pet: Pet): EggTrait | null {
  if (pet.stage < FIRST_TRAIT_STAGE) return null;
  const draw = pet.environment.random();
  if (draw >= TRAIT_CHANCE) return null;
  const isDonor = hasName(pet.rosterSettings.fragmentDonors, pet.name);
  return isDonor && draw >= DONOR_TRAITED_CHANCE ? "fragment" : "traited";
}
