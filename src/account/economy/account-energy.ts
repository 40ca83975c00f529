import type { CloudClient } from "../../cloud/client/cloud-client";
import type { OfflinePlay } from "../../cloud/offline/offline-play";
import { isSelectedFormPending } from "../../core/battles/form-select";
import { prepayActivityEnergy } from "../../core/care/activity-energy";
import { isEnergyShortage } from "../../core/economy/economy";
import { FAILURE_FEEDBACK_MS } from "../../core/presentation/screens";
import { costsEnergy } from "../../core/quests/quest-menus";
import { adventureProgress, currentEncounter } from "../../core/quests/quest-state";
import type { VPet } from "../../core/vpet";
import { isFusionDevicePet } from "../../data/device-lines";
import type { PetScreen } from "../../data/screens";
import { isConnectionFailure } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import { toInteger } from "../../shared/numbers";
import type { EconomyState } from "./economy-state";

const FORM_SCREEN: PetScreen = "WENDAL_FORM_SELECT";
/** Screens where B always starts something that costs energy. */
const COSTLY_SCREENS: ReadonlySet<PetScreen> = new Set<PetScreen>([
  FORM_SCREEN,
  "WENDAL_EVENT",
  "GILOV_EVENT",
]);
/** These battles are fought on the page, and the server counts only those that were paid for before the press. */
const PREPAID_SCREENS: ReadonlySet<PetScreen> = new Set<PetScreen>(["GILOV_EVENT", "ZURGO_EVENT"]);

export interface AccountEnergyDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "spendEnergy">;
  state: { readonly pet: VPet | null };
  economy: Pick<EconomyState, "economy" | "setEconomyState" | "applyEconomy" | "loadEconomy">;
  offline: Pick<OfflinePlay, "lease">;
  /** The battle's energy cost in the selected form. */
  battleEnergyCost(pet: VPet): number;
  saveGame(force: boolean): Promise<unknown>;
  openLowEnergyPopup(): unknown;
  logger: Logger;
}

/** Checks and pays the energy cost of button presses. */
export function createAccountEnergy(deps: AccountEnergyDeps) {
  const { cloudClient, state, economy, offline, logger } = deps;
  let isSpending = false;

  const energyOf = (pet: VPet | null) => Math.max(0, pet?.accountEnergy ?? pet?.energy ?? 0);

  const energyCostForScreen = (pet: VPet) => (pet.screen === FORM_SCREEN ? deps.battleEnergyCost(pet) : 1);

  function needsEnergyForButtonB(pet: VPet): boolean {
    if (pet.screen === FORM_SCREEN && isSelectedFormPending(pet)) return false;
    if (PREPAID_SCREENS.has(pet.screen) && pet._paidEventBattleSeed) return false;
    const isCostly = COSTLY_SCREENS.has(pet.screen) || isBeforeBattle(pet);
    return isCostly && economy.economy().energy < Math.max(1, energyCostForScreen(pet));
  }

  /** During an offline lease, energy is deducted locally. */
  async function spendOffline(amount: number): Promise<boolean> {
    const energy = energyOf(state.pet) - amount;
    if (energy < 0) {
      deps.openLowEnergyPopup();
      return false;
    }
    const sleepEnergyTotalPoints = state.pet?._sleepEnergyTotalPoints ?? 0;
    economy.setEconomyState({ ...economy.economy(), energy, sleepEnergyTotalPoints });
    if (state.pet) prepayActivityEnergy(state.pet, amount);
    await deps.saveGame(true);
    return true;
  }

  async function spendOnline(amount: number): Promise<boolean> {
    try {
      // Save first, so that the server knows of the energy regained and the battles fought since the last save.
      await deps.saveGame(true);
      economy.applyEconomy(await cloudClient.spendEnergy(amount));
      if (state.pet) prepayActivityEnergy(state.pet, amount);
      return true;
    } catch (error) {
      logger.warn("Server energy spend failed:", error);
      if (isEnergyShortage(error)) deps.openLowEnergyPopup();
      else {
        const feedback = isConnectionFailure(error) ? "NO CONNECTION" : "SHOP_ERROR";
        state.pet?.showMenuFeedback(feedback, FAILURE_FEEDBACK_MS);
      }
      await economy.loadEconomy();
      return false;
    }
  }

  /** Prepays an activity, one at a time. A guest's pet deducts its own energy. */
  async function spendAccountEnergy(cost = 1): Promise<boolean> {
    if (!cloudClient.isAuthenticated()) return true;
    if (isSpending) return false;
    isSpending = true;
    const amount = Math.max(1, toInteger(cost));
    try {
      return await (offline.lease ? spendOffline(amount) : spendOnline(amount));
    } finally {
      isSpending = false;
    }
  }

  return {
    spendAccountEnergy,

    /** Returns null if the press needs no prepayment. */
    pay(pet: VPet, hit: string): Promise<boolean> | null {
      const isPrepaid = cloudClient.isAuthenticated() && hit === "B" && PREPAID_SCREENS.has(pet.screen);
      return isPrepaid && !pet._paidEventBattleSeed ? spendAccountEnergy(energyCostForScreen(pet)) : null;
    },

    /** Whether the press will fail for lack of energy. */
    hitNeedsEnergy: (pet: VPet, hit: string) =>
      hit === "NO_ENERGY" || (hit === "B" && needsEnergyForButtonB(pet)),
  };
}

/** Whether B starts an unlocked quest battle, or a story that leads to one. */
function isBeforeBattle(pet: VPet): boolean {
  if (pet.screen !== "ENEMY_SELECT" || isFusionDevicePet(pet)) return false;
  const encounter = currentEncounter(pet);
  const cleared = adventureProgress(pet)[Math.max(0, pet.battleArea - 1)] ?? 0;
  return encounter !== null && costsEnergy(pet, encounter) && pet.questEnemyIndex <= cleared;
}
