/*
 * Opens the battle mode menu for a living pet that is old enough or belongs to the crossover
 * roster, and shows a refusal to one that is too young.
 */
import type { Pet } from "../data/pet";
import { trimmedKey } from "../shared/names";
import { ALIEN_CROSSOVER_ROSTER } from "./device-lines/alien-lineage";
import { playAction, showMenuFeedback } from "./presentation";
import { prepareForUserAction } from "./sleep/sleep-actions";

const FIRST_BATTLE_STAGE = 3;

/** The creatures of the crossover roster fight from the egg. */
export function canOpenBattleMenus(pet: Pet): boolean {
  return pet.stage >= FIRST_BATTLE_STAGE || trimmedKey(pet.rosterId) === ALIEN_CROSSOVER_ROSTER;
}

export function openBattleMenu(pet: Pet): boolean {
  // A dead pet is turned away without any feedback.
  if (pet.isDead) return false;
  if (!canOpenBattleMenus(pet)) {
    showMenuFeedback(pet, "STAGE III");
    playAction(pet, "ANGRY");
    return false;
  }
  prepareForUserAction(pet);
  pet.screen = "BATTLE_MODE_SELECT";
  // Resets page and selection, so the menu opens at its first entry.
  pet.menuPage = 0;
  pet.battleModeSelection = 0;
  return true;
}
