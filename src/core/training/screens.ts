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

/** Screens a training can start from; the crossover device skips the selection screen. */
const STARTING_SCREENS: ReadonlySet<PetScreen> = new Set(["GAME", "ACTIVITY_SELECT", "TRAINING_SELECT"]);

export function isTrainingGame(screen: PetScreen): boolean {
  return GAME_SCREENS.includes(screen);
}

/** Whether a training screen is open or about to open. */
export function isTraining(pet: ScreenFields): boolean {
  return TRAINING_SCREENS.has(pet.screen) || TRAINING_SCREENS.has(pet.transitionTarget);
}

/** During the fade to a game its menu still shows, but the menu's cursors already are the game's mode and difficulty. */
export function isTrainingStarting({ transitionDirection, transitionTarget }: ScreenFields): boolean {
  return transitionDirection === 1 && transitionTarget !== null && isTrainingGame(transitionTarget);
}

/** Whether the pet is idle, so that a late server response does not interrupt something else. */
export function isReadyToTrain(pet: Pet): boolean {
  const isAwake = !pet.isSleeping && pet.lightsOn && !pet.isDead;
  const isBusy = pet.isEvolving || pet.isRebirthing || pet.transitionDirection === 1;
  return isAwake && !isBusy && STARTING_SCREENS.has(pet.screen);
}

export function gameScreenOf(trainingMode: number): PetScreen {
  return GAME_SCREENS[trainingMode] ?? "TRAINING_EASY";
}
