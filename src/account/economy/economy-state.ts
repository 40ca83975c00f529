import type { CloudClient } from "../../cloud/client/cloud-client";
import type { EconomyResponse, PetResponse } from "../../cloud/client/responses";
import { mergeServerEconomy, normalizeEconomy } from "../../core/economy/economy";
import type { VPet } from "../../core/vpet";
import { type EconomyRecord, SKU } from "../../data/economy";
import type { ShopPopups } from "../../data/shop-popups";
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
  /** During Offline Play the pet's energy is ahead of the server's. */
  isOfflinePlayActive?(): boolean;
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
  const listeners = new Set<() => void>();

  function setEconomyState(record: EconomyRecord): void {
    economy = record;
    isLoaded = true;
    syncVPetFromEconomy();
    for (const listener of listeners) listener();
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
    pet.adsRemoved = economy.adFree;
    pet.reviveBackupCount = inventory[SKU.REVIVE_BACKUP] ?? 0;
    pet.careCleanerCount = inventory[SKU.CARE_CLEANER] ?? 0;
    pet.careResetterCount = inventory[SKU.CARE_RESETTER] ?? 0;
    copyBalancesToPopups(pet, economy);
  }

  /** Applies the economy in a response. Returns false, changing nothing, if it has none. */
  function applyEconomy(response: EconomyResponse): boolean {
    if (!isRecord(response.economy)) return false;
    const own = state.pet && deps.isOfflinePlayActive?.() ? energyOf(state.pet) : null;
    setEconomyState(normalizeEconomy({ ...response.economy, ...own }, now()));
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
    /** Resolves once the account's economy is known. */
    whenLoaded: new Promise<void>((resolve) => listeners.add(resolve)),
    onChange: (listener: () => void) => void listeners.add(listener),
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

    /** Guests and Offline Play only: otherwise energy comes from the server. */
    syncPetEnergyToEconomy(): void {
      const { pet } = state;
      if (!pet || (client.isAuthenticated() && !deps.isOfflinePlayActive?.())) return;
      mergeEnergy(energyOf(pet));
      storeGuestEconomy();
    },
  };
}

export function copyBalancesToPopups(
  popups: ShopPopups,
  { energy, maxEnergy, bits, inventory }: EconomyRecord,
): void {
  const countOf = (sku: string) => inventory[sku] ?? 0;
  Object.assign(popups.lowEnergyPopup, { energy, maxEnergy, bits, batteryCount: countOf(SKU.BATTERY) });
  Object.assign(popups.bitsShopPopup, { bits });
  Object.assign(popups.careCleanerPopup, {
    bits,
    cleanerCount: countOf(SKU.CARE_CLEANER),
    resetterCount: countOf(SKU.CARE_RESETTER),
  });
}

function energyOf({ energy, maxEnergy, _sleepEnergyProgressSeconds: sleepEnergyProgressSeconds }: VPet) {
  return { energy, maxEnergy, sleepEnergyProgressSeconds };
}
