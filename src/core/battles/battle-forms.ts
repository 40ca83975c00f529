import type { BattleSnapshot } from "../../data/battle";
import type { Pet } from "../../data/pet";
import { playAction } from "../presentation/actions";
import { setupAnimations } from "../sprites/pet-animations";

/** How a battle request names the pet's temporary form; empty in its base form. */
export function activeFormKey({ wendalActiveBattleForm: form }: Pet): string {
  return form?.requestKey || form?.name || "";
}

/** Whether the pet can play a battle in the form that the server fought with. Only the base form is supported. */
export function applyAuthorizedBattleForm(pet: Pet, snapshot: BattleSnapshot | undefined): boolean {
  return !pet.wendalActiveBattleForm && !snapshot?.battleForm;
}

/** Ends a temporary battle form. Returns false if the pet was in its base form. */
export function restoreBaseForm(pet: Pet): boolean {
  if (!pet._wendalBaseForm) return false;
  Object.assign(pet, pet._wendalBaseForm);
  pet._wendalBaseForm = null;
  pet.wendalActiveBattleForm = null;
  setupAnimations(pet);
  playAction(pet, "WALKING");
  return true;
}
