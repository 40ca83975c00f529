import type { CloudClient } from "../../cloud/client/cloud-client";
import type { OfflinePlay } from "../../cloud/offline/offline-play";
import { prepayActivityEnergy } from "../../core/care/activity-energy";
import { isEnergyShortage } from "../../core/economy/economy";
import { isNonBattleEncounter } from "../../core/quests/encounters";
import { adventureProgress, currentEncounter } from "../../core/quests/quest-state";
import type { VPet } from "../../core/vpet";
import type { PetScreen } from "../../data/screens";
import { isFusionDevicePet } from "../../shared/device-lines";
import type { Logger } from "../../shared/logger";
import { wholePart } from "../../shared/numbers";
import type { EconomyState } from "./economy-state";

const FORM_SCREEN: PetScreen = "WENDAL_FORM_SELECT";
/** Screens whose B starts what costs energy, whoever the opponent is. */
const COSTLY_SCREENS: ReadonlySet<PetScreen> = new Set<PetScreen>([
  FORM_SCREEN,
  "WENDAL_EVENT",
  "GILOV_EVENT",
]);
/** Where the server takes the energy before the press counts; its battles charge for themselves. */
const PREPAID_SCREEN: PetScreen = "GILOV_EVENT";

export interface AccountEnergyDeps {
  client: Pick<CloudClient, "isAuthenticated" | "spendEnergy">;
  play: { readonly pet: VPet | null };
  economy: Pick<EconomyState, "economy" | "setEconomyState" | "applyEconomy" | "loadEconomy">;
  offline: Pick<OfflinePlay, "lease">;
  /** What a battle costs in the form that the player has chosen. */
  battleEnergyCost(pet: VPet): number;
  saveGame(force: boolean): Promise<unknown>;
  openLowEnergyPopup(): unknown;
  logger: Logger;
}

/** What presses cost the account, and how it pays. */
export function createAccountEnergy(deps: AccountEnergyDeps) {
  const { client, play, economy, offline, logger } = deps;
  let isSpending = false;

  const energyOf = (pet: VPet | null) => Math.max(0, pet?.accountEnergy ?? pet?.energy ?? 0);

  const energyCostForScreen = (pet: VPet) => (pet.screen === FORM_SCREEN ? deps.battleEnergyCost(pet) : 1);

  function needsEnergyForButtonB(pet: VPet): boolean {
    const isCostly = COSTLY_SCREENS.has(pet.screen) || isBeforeBattle(pet);
    return isCostly && economy.economy().energy < Math.max(1, energyCostForScreen(pet));
  }

  /** The server lent the creature, so the page settles what it spends. */
  async function spendLent(amount: number): Promise<boolean> {
    const energy = energyOf(play.pet) - amount;
    if (energy < 0) {
      deps.openLowEnergyPopup();
      return false;
    }
    economy.setEconomyState({ ...economy.economy(), energy });
    if (play.pet) prepayActivityEnergy(play.pet, amount);
    await deps.saveGame(true);
    return true;
  }

  async function spendOnline(amount: number): Promise<boolean> {
    try {
      // The server has to know what the creature has gained since.
      if (energyOf(play.pet) > economy.economy().energy) await deps.saveGame(true);
      economy.applyEconomy(await client.spendEnergy(amount));
      if (play.pet) prepayActivityEnergy(play.pet, amount);
      return true;
    } catch (error) {
      logger.warn("Server energy spend failed:", error);
      if (isEnergyShortage(error)) deps.openLowEnergyPopup();
      else play.pet?.showMenuFeedback("SHOP_ERROR");
      await economy.loadEconomy();
      return false;
    }
  }

  /** Pays for an activity in advance; one at a time. A guest's creature pays by itself. */
  async function spendAccountEnergy(cost = 1): Promise<boolean> {
    if (!client.isAuthenticated()) return true;
    if (isSpending) return false;
    isSpending = true;
    const amount = Math.max(1, wholePart(cost));
    try {
      return await (offline.lease ? spendLent(amount) : spendOnline(amount));
    } finally {
      isSpending = false;
    }
  }

  return {
    spendAccountEnergy,

    /** Null when the press needs no payment in advance. */
    pay(pet: VPet, hit: string): Promise<boolean> | null {
      const isPrepaid = client.isAuthenticated() && hit === "B" && pet.screen === PREPAID_SCREEN;
      return isPrepaid ? spendAccountEnergy(energyCostForScreen(pet)) : null;
    },

    /** Whether the press will be refused for want of energy. */
    hitNeedsEnergy: (pet: VPet, hit: string) =>
      hit === "NO_ENERGY" || (hit === "B" && needsEnergyForButtonB(pet)),
  };
}

/** Whether B begins a quest battle that is open to the creature. */
function isBeforeBattle(pet: VPet): boolean {
  if (pet.screen !== "ENEMY_SELECT" || isFusionDevicePet(pet)) return false;
  const encounter = currentEncounter(pet);
  const cleared = adventureProgress(pet)[Math.max(0, pet.battleArea - 1)] ?? 0;
  return encounter !== null && !isNonBattleEncounter(encounter) && pet.questEnemyIndex <= cleared;
}
