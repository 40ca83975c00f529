import type { BattleForm } from "../../data/battle-forms";
import type { OnlineAction } from "../../data/online-battles";
import type { Pet } from "../../data/pet";
import { clamp, wrapIndex } from "../../shared/numbers";
import { hasActivityEnergy, prepayActivityEnergy, spendActivityEnergy } from "../care/activity-energy";
import { showMenuFeedback } from "../presentation/screens";
import {
  BATTLE_ENERGY,
  enterForm,
  formKey,
  listBattleForms,
  recordActiveForm,
  restoreBaseForm,
} from "./battle-forms";
import { isSelectedBattlePending } from "./pending-starts";

/**
 * Opens the form screen, which returns to the current one. The choice is for the online action, if one is given, and
 * else for the selected quest battle. Returns false if the pet only has its normal form.
 */
export function openFormSelect(pet: Pet, onlineAction: OnlineAction | null = null): boolean {
  const forms = listBattleForms(pet);
  if (forms.every(({ kind }) => kind === "normal")) return false;
  // An invitation can be accepted while this screen is already open.
  if (pet.screen !== "WENDAL_FORM_SELECT") pet.wendalBattleReturnScreen = pet.screen;
  pet.wendalBattleForms = forms;
  pet.wendalBattleFormSelection = clamp(pet.wendalBattleFormSelection ?? 0, 0, forms.length - 1);
  pet.wendalPendingOnlineAction = onlineAction;
  pet.screen = "WENDAL_FORM_SELECT";
  return true;
}

export function closeFormSelect(pet: Pet): void {
  pet.wendalPendingOnlineAction = null;
  pet.screen = pet.wendalBattleReturnScreen ?? "ENEMY_SELECT";
}

export function cycleBattleForm(pet: Pet, step = 1): void {
  const { wendalBattleFormSelection: selection = 0, wendalBattleForms: forms = [] } = pet;
  pet.wendalBattleFormSelection = wrapIndex(selection + step, forms.length);
}

/** Reads the list that the screen was opened with, so it is cheap enough for every frame. */
export function selectedBattleForm(pet: Pet): BattleForm | null {
  const { wendalBattleFormSelection: selection = 0, wendalBattleForms: forms = [] } = pet;
  return forms[wrapIndex(selection, forms.length)] ?? null;
}

export function battleEnergyCost(pet: Pet): number {
  return BATTLE_ENERGY + (selectedBattleForm(pet)?.energyCost ?? 0);
}

/** Whether the selected form repeats a pending quest battle, which the server charges only once. */
export function isSelectedFormPending(pet: Pet): boolean {
  const isSameForm = (pet.pendingQuestBattleStart?.battleForm ?? "") === formKey(selectedBattleForm(pet));
  return isSameForm && !pet.wendalPendingOnlineAction && isSelectedBattlePending(pet);
}

export function hasEnergyForForm(pet: Pet): boolean {
  return hasActivityEnergy(pet, battleEnergyCost(pet)) || isSelectedFormPending(pet);
}

/** Starts the selected quest battle in the selected form. The server charges a signed-in player for both. */
export function startBattleInSelectedForm(pet: Pet): void {
  const form = selectedBattleForm(pet);
  if (!form || pet._questBattleAuthorizationPending) return;
  const localCost = pet.requiresServerQuestBattleAuthorization ? 0 : form.energyCost;
  if (!hasEnergyForForm(pet) || (localCost > 0 && !spendActivityEnergy(pet, localCost))) {
    showMenuFeedback(pet, "NO_ENERGY");
    return;
  }
  enterForm(pet, form);
  pet.wendalBattleContext = { kind: "quest", form: form.name };
  if (pet.startBattle()) {
    if (!pet.requiresServerQuestBattleAuthorization) recordActiveForm(pet);
    return;
  }
  restoreBaseForm(pet);
  if (localCost > 0) prepayActivityEnergy(pet, localCost);
}
