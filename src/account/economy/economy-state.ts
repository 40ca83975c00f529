import type { EconomyAnswer, PetAnswer } from "../../cloud/client/answers";
import type { CloudClient } from "../../cloud/client/cloud-client";
import { mergeServerEconomy, normalizeEconomy } from "../../core/economy/economy";
import type { VPet } from "../../core/vpet";
import { type EconomyRecord, SKU } from "../../data/economy";
import type { Logger } from "../../shared/logger";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";

const GUEST_KEY = "quenor_local_economy";

export interface EconomyStateDeps {
  client: Pick<CloudClient, "isAuthenticated" | "getEconomy">;
  play: { readonly pet: VPet | null };
  storage: KeyValueStore;
  /** Whether a creature lives on this device without an account. */
  hasGuestPet(): boolean;
  now(): number;
  logger: Logger;
}

export type EconomyState = ReturnType<typeof createEconomyState>;

/**
 * The page's copy of the account's purse, which the creature mirrors. The server owns it; only a guest's is kept on
 * this device.
 */
export function createEconomyState(deps: EconomyStateDeps) {
  const { client, play, storage, now, logger } = deps;
  let economy = normalizeEconomy(null, now());
  /** Before the first answer there is nothing that a creature could mirror. */
  let isKnown = false;

  function setEconomyState(record: EconomyRecord): void {
    economy = record;
    isKnown = true;
    syncVPetFromEconomy();
  }

  /** Gives the creature, and what is open over it, the purse as it is now. */
  function syncVPetFromEconomy(): void {
    const { pet } = play;
    if (!pet || !isKnown) return;
    const { energy, maxEnergy, bits, inventory } = economy;
    pet.energy = energy;
    pet.accountEnergy = energy;
    pet.maxEnergy = maxEnergy;
    pet.maxAccountEnergy = maxEnergy;
    pet._sleepEnergyProgressSeconds = economy.sleepEnergyProgressSeconds;
    pet.accountBits = bits;
    pet.accountInventory = { ...inventory };
    const countOf = (sku: string) => inventory[sku] ?? 0;
    pet.reviveBackupCount = countOf(SKU.REVIVE_BACKUP);
    Object.assign(pet.lowEnergyPopup, { energy, maxEnergy, bits, batteryCount: countOf(SKU.BATTERY) });
    Object.assign(pet.bitsShopPopup, { bits });
    Object.assign(pet.careCleanerPopup, {
      bits,
      cleanerCount: countOf(SKU.CARE_CLEANER),
      resetterCount: countOf(SKU.CARE_RESETTER),
    });
  }

  /** Takes the purse out of an answer; false, and nothing changes, when none came with it. */
  function applyEconomy(answer: EconomyAnswer): boolean {
    if (!isRecord(answer.economy)) return false;
    setEconomyState(normalizeEconomy(answer.economy, now()));
    return true;
  }

  async function loadEconomy(): Promise<EconomyRecord> {
    if (!client.isAuthenticated()) {
      setEconomyState(normalizeEconomy(storage.getJson(GUEST_KEY), now()));
      storeGuestEconomy();
      return economy;
    }
    try {
      applyEconomy(await client.getEconomy());
    } catch (error) {
      logger.warn("Economy sync failed:", error);
    }
    return economy;
  }

  function storeGuestEconomy(): void {
    if (client.isAuthenticated()) return;
    economy = { ...economy, usedStorageSlots: deps.hasGuestPet() ? 1 : 0 };
    storage.setJson(GUEST_KEY, economy);
  }

  function takeEnergy(state: Parameters<typeof mergeServerEconomy>[1]): void {
    setEconomyState(mergeServerEconomy(economy, { ...state, allowIncrease: true }, now()));
  }

  return {
    economy: () => economy,
    setEconomyState,
    syncVPetFromEconomy,
    applyEconomy,
    loadEconomy,
    storeGuestEconomy,

    async syncEconomy(answer: EconomyAnswer): Promise<EconomyRecord> {
      return applyEconomy(answer) ? economy : loadEconomy();
    },

    /** The energy that the server found the creature with after it was alone; false when it tells none. */
    applyEnergyFromState({ state }: Pick<PetAnswer, "state">): boolean {
      const { energy, maxEnergy, _sleepEnergyProgressSeconds: sleepEnergyProgressSeconds } = state;
      if (typeof energy !== "number") return false;
      takeEnergy({ energy, maxEnergy, sleepEnergyProgressSeconds });
      return true;
    },

    /** A guest's creature gains and spends energy by itself; a player's account gets it from the server. */
    persistPetEnergy(): void {
      const { pet } = play;
      if (!pet || client.isAuthenticated()) return;
      const { energy, maxEnergy, _sleepEnergyProgressSeconds: sleepEnergyProgressSeconds } = pet;
      takeEnergy({ energy, maxEnergy, sleepEnergyProgressSeconds });
      storeGuestEconomy();
    },
  };
}
