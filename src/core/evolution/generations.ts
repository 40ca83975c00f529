import type { CrossoverDeviceFields, DailyRollFields, EggTrait } from "../../data/device-line-fields";
import type { Pet } from "../../data/pet";
import { isCrossoverDevicePet, usesDailyRollFields } from "../../shared/device-lines";
import { resetRollLevel } from "../device-lines/roll-levels";
import { hasName } from "./unlocks";

/** Only a creature that lived this long in its last stage leaves a traited egg on the daily-roll lines. */
const LONG_LIFE_SECONDS = 172_800;

/** On the crossover device only the grown leave a trait, three times in ten. */
const FIRST_TRAIT_STAGE = 5;
const TRAIT_CHANCE = 0.3;
const DONOR_TRAITED_CHANCE = 0.15;

/** What the special device lines hand on from one generation to the next. */
export const DEVICE_LINE_HERITAGE: readonly (keyof DailyRollFields | keyof CrossoverDeviceFields)[] = [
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

/** Lets an egg that has taken over the heritage begin with the trait that was left to it. */
export function takeUpEggTrait(egg: Pet): void {
  egg.gilovTraitActive = egg.gilovTraitedEgg;
  egg.gilovTraitedEgg = false;
  egg.gilovPendingEventId = null;
  resetRollLevel(egg);

  egg.zurgoTraitActive = egg.zurgoEggTrait !== null;
  egg.zurgoFragmentActive = egg.zurgoEggTrait === "fragment";
  egg.zurgoEggTrait = null;
  egg.zurgoKelsitePoints = 0;
  egg.zurgoPendingEncounter = null;
  egg.zurgoSleepSeconds = 0;
}

function drawEggTrait(pet: Pet): EggTrait | null {
  if (pet.stage < FIRST_TRAIT_STAGE) return null;
  const draw = pet.environment.random();
  if (draw >= TRAIT_CHANCE) return null;
  const isDonor = hasName(pet.rosterSettings.fragmentDonors, pet.name);
  return isDonor && draw >= DONOR_TRAITED_CHANCE ? "fragment" : "traited";
}
