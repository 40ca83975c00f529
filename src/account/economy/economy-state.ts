import type { CloudClient } from "../../cloud/client/cloud-client";
import type { EconomyResponse, PetResponse } from "../../cloud/client/responses";
import { mergeServerEconomy, normalizeEconomy } from "../../core/economy/economy";
import type { VPet } from "../../core/vpet";
import { type EconomyRecord, SKU } from "../../data/economy";
import type { Logger } from "../../shared/logger";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";

const GUEST_KEY = "quenor_local_economy";

export interface EconomyStateDeps {
  client: Pick<CloudClient, "isAuthenticated" | "getEconomy">;
  state: { readonly pet: VPet | null };
  storage: KeyValueStore;
  /** Whether a guest save exists on this device. */
  hasGuestPet(): boolean;
  now(): number;
  logger: Logger;
}

export type EconomyState = ReturnType<typeof createEconomyState>;

/**
 * The page's copy of the account's economy, mirrored onto the pet. The server owns it; only a guest's is
 * stored locally.
 */
export function createEconomyState(deps: EconomyStateDeps) {
  const { client, state, storage, now, logger } = deps;
  let economy = normalizeEconomy(null, now());
  /** Until the economy has loaded, the defaults must not overwrite the pet's values. */
  let isLoaded = false;

  function setEconomyState(record: EconomyRecord): void {
    economy = record;
    isLoaded = true;
    syncVPetFromEconomy();
  }

  /** Copies the economy onto the pet and its popups. */
  function syncVPetFromEconomy(): void {
    const { pet } = state;
    if (!pet || !isLoaded) return;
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

  /** Applies the economy in a response. Returns false, changing nothing, if it has none. */
  function applyEconomy(response: EconomyResponse): boolean {
    if (!isRecord(response.economy)) return false;
    setEconomyState(normalizeEconomy(response.economy, now()));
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

  function mergeEnergy(fields: Parameters<typeof mergeServerEconomy>[1]): void {
    setEconomyState(mergeServerEconomy(economy, { ...fields, allowIncrease: true }, now()));
  }

  return {
    economy: () => economy,
    setEconomyState,
    syncVPetFromEconomy,
    applyEconomy,
    loadEconomy,
    storeGuestEconomy,

    async syncEconomy(response: EconomyResponse): Promise<EconomyRecord> {
      return applyEconomy(response) ? economy : loadEconomy();
    },

    /** Applies the energy from a pet response after catch-up. Returns false if it has none. */
    applyEnergyFromState({ state: record }: Pick<PetResponse, "state">): boolean {
      const { energy, maxEnergy, _sleepEnergyProgressSeconds: sleepEnergyProgressSeconds } = record;
      if (typeof energy !== "number") return false;
      mergeEnergy({ energy, maxEnergy, sleepEnergyProgressSeconds });
      return true;
    },

    /** Guests only: a signed-in player's energy comes from the server. */
    syncPetEnergyToEconomy(): void {
      const { pet } = state;
      if (!pet || client.isAuthenticated()) return;
      const { energy, maxEnergy, _sleepEnergyProgressSeconds: sleepEnergyProgressSeconds } = pet;
      mergeEnergy({ energy, maxEnergy, sleepEnergyProgressSeconds });
      storeGuestEconomy();
    },
  };
}
