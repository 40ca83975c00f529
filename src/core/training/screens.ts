import type { Pet } from "../../data/pet";
import type { ScreenFields } from "../../data/pet-fields";
import type { PetScreen } from "../../data/screens";

/** The screens of the power, the shoot and the reflex game. */
const GAME_SCREENS: readonly PetScreen[] = ["TRAINING_EASY", "TRAINING_MEDIUM", "TRAINING_HARD"];

const TRAINING_SCREENS: ReadonlySet<PetScreen | null> = new Set<PetScreen>([
  "TRAINING_SELECT",
  ...GAME_SCREENS,
  "TRAINING_RESULTS",
]);

/** Where a training may begin; the crossover device line begins it from its menu of activities too. */
const STARTING_SCREENS: ReadonlySet<PetScreen> = new Set(["GAME", "ACTIVITY_SELECT", "TRAINING_SELECT"]);

export function isTrainingGame(screen: PetScreen): boolean {
  return GAME_SCREENS.includes(screen);
}

/** Whether a training screen is open or about to open. */
export function isTraining(pet: ScreenFields): boolean {
  return TRAINING_SCREENS.has(pet.screen) || TRAINING_SCREENS.has(pet.transitionTarget);
}

/** Whether the creature is free: what the server answers late must not tear it out of something else. */
export function isReadyToTrain(pet: Pet): boolean {
  const isAwake = !pet.isSleeping && pet.lightsOn && !pet.isDead;
  const isBusy = pet.isEvolving || pet.isRebirthing || pet.transitionDirection === 1;
  return isAwake && !isBusy && STARTING_SCREENS.has(pet.screen);
}

export function gameScreenOf(trainingMode: number): PetScreen {
  return GAME_SCREENS[trainingMode] ?? "TRAINING_EASY";
}
