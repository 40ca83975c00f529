import type { CrossoverDeviceFields, DailyRollFields, EggTrait } from "../../data/device-line-fields";
import { isCrossoverDevicePet, usesDailyRollFields } from "../../data/device-lines";
import type { Pet } from "../../data/pet";
import { resetDailyRollLevel } from "../device-lines/roll-levels";
import { hasName } from "./unlocks";

/** On the daily-roll lines, a pet must live this long in its last stage to leave a traited egg. */
const LONG_LIFE_SECONDS = 172_800;

/** On the crossover device, only pets of this stage or later can leave a trait. */
const FIRST_TRAIT_STAGE = 5;
const TRAIT_CHANCE = 0.3;
const DONOR_TRAITED_CHANCE = 0.15;

/** The device-line fields that carry over to the next generation. */
export const INHERITED_DEVICE_FIELDS: readonly (keyof DailyRollFields | keyof CrossoverDeviceFields)[] = [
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

/** Decides, when the pet dies, which trait its egg will have. */
export function rollEggTrait(pet: Pet): void {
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

/** Activates the parent's trait on a new egg. Call it after copying the inherited fields. */
export function applyEggTrait(egg: Pet): void {
  egg.gilovTraitActive = egg.gilovTraitedEgg;
  egg.gilovTraitedEgg = false;
  egg.gilovPendingEventId = null;
  resetDailyRollLevel(egg);

  egg.zurgoTraitActive = egg.zurgoEggTrait !== null;
  egg.zurgoFragmentActive = egg.zurgoEggTrait === "fragment";
  egg.zurgoEggTrait = null;
  egg.zurgoKelsitePoints = 0;
  egg.zurgoPendingEncounter = null;
  egg.zurgoSleepSeconds = 0;
}

function drawEggTrait(pet: Pet): EggTrait | null {
  // The server draws for its pets, since a page could choose the moment for a good draw. Its response brings the trait.
  if (pet.stage < FIRST_TRAIT_STAGE || pet.requiresServerEvolutionAuthorization) return null;
  const draw = pet.environment.random();
  if (draw >= TRAIT_CHANCE) return null;
  const isDonor = hasName(pet.rosterSettings.fragmentDonors, pet.name);
  return isDonor && draw >= DONOR_TRAITED_CHANCE ? "fragment" : "traited";
}
