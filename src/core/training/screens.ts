import type { ScreenFields } from "../../data/pet-fields";
import type { PetScreen } from "../../data/screens";

const TRAINING_SCREENS: ReadonlySet<PetScreen | null> = new Set<PetScreen>([
  "TRAINING_SELECT",
  "TRAINING_EASY",
  "TRAINING_MEDIUM",
  "TRAINING_HARD",
  "TRAINING_RESULTS",
]);

/** Whether a training screen is open or about to open. */
export function isTraining(pet: ScreenFields): boolean {
  return TRAINING_SCREENS.has(pet.screen) || TRAINING_SCREENS.has(pet.transitionTarget);
}
