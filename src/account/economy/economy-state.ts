import type { CloudClient } from "../../cloud/client/cloud-client";
import type { EconomyResponse, PetResponse } from "../../cloud/client/responses";
import { mergeServerEconomy, normalizeEconomy } from "../../core/economy/economy";
import type { VPet } from "../../core/vpet";
import { type EconomyRecord, SKU } from "../../data/economy";
import type { ShopPopups } from "../../data/shop-popups";
import type { Logger } from "../../shared/logger";
import { finiteOr } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import type { KeyValueStore } from "../../shared/storage";

const GUEST_KEY = "quenor_local_economy";

export interface EconomyStateDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "token" | "getEconomy">;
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
  const { cloudClient, state, storage, now, logger } = deps;
  let economy = normalizeEconomy(null, now());
  /** Until the economy has loaded, the defaults must not overwrite the pet's values. */
  let isLoaded = false;
  /** The token of the sign-in that the economy comes from. */
  let session: string | null = null;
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
    const { maxEnergy, bits, inventory, sleepEnergyTotalPoints: reported } = economy;
    // The pet may have slept since its last save.
    pet._sleepEnergyTotalPoints = Math.max(pet._sleepEnergyTotalPoints, reported);
    pet.energy = Math.min(maxEnergy, economy.energy + pet._sleepEnergyTotalPoints - reported);
    pet.accountEnergy = pet.energy;
    pet.maxEnergy = maxEnergy;
    pet.maxAccountEnergy = maxEnergy;
    pet.accountBits = bits;
    pet.accountInventory = { ...inventory };
    pet.adsRemoved = economy.adFree;
    pet.reviveBackupCount = inventory[SKU.REVIVE_BACKUP] ?? 0;
    pet.careCleanerCount = inventory[SKU.CARE_CLEANER] ?? 0;
    pet.careResetterCount = inventory[SKU.CARE_RESETTER] ?? 0;
    copyBalancesToPopups(pet, economy);
  }

  /**
   * Applies the economy in a response, unless a newer one is known: a response can be late, or be the repeated one of
   * a request from yesterday. After a new sign-in any is taken, since the server may have been restored from a backup.
   * Returns false if it has none.
   */
  function applyEconomy({ economy: sent }: EconomyResponse): boolean {
    if (!isRecord(sent)) return false;
    const isOlder = finiteOr(sent.revision, Infinity) < economy.revision;
    if (isOlder && session === cloudClient.token) return true;
    session = cloudClient.token;
    const { pet } = state;
    if (isOlder && pet) pet._sleepEnergyTotalPoints = 0;
    const own = pet && deps.isOfflinePlayActive?.() ? energyOf(pet) : null;
    // An older server does not count what sleep has restored, but takes the pet's energy as it is.
    const sleepEnergyTotalPoints = pet?._sleepEnergyTotalPoints;
    setEconomyState(normalizeEconomy({ sleepEnergyTotalPoints, ...sent, ...own }, now()));
    return true;
  }

  async function loadEconomy(): Promise<EconomyRecord> {
    if (!cloudClient.isAuthenticated()) {
      setEconomyState(normalizeEconomy(storage.getJson(GUEST_KEY), now()));
      storeGuestEconomy();
      return economy;
    }
    try {
      applyEconomy(await cloudClient.getEconomy());
    } catch (error) {
      logger.warn("Economy sync failed:", error);
    }
    return economy;
  }

  function storeGuestEconomy(): void {
    if (cloudClient.isAuthenticated()) return;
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
      const sleepEnergyTotalPoints = record._sleepEnergyTotalPoints ?? state.pet?._sleepEnergyTotalPoints;
      mergeEnergy({ energy, maxEnergy, sleepEnergyProgressSeconds, sleepEnergyTotalPoints });
      return true;
    },

    /** Guests and Offline Play only: otherwise energy comes from the server. */
    syncPetEnergyToEconomy(): void {
      const { pet } = state;
      if (!pet || (cloudClient.isAuthenticated() && !deps.isOfflinePlayActive?.())) return;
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

function energyOf(pet: VPet) {
  return {
    energy: pet.energy,
    maxEnergy: pet.maxEnergy,
    sleepEnergyProgressSeconds: pet._sleepEnergyProgressSeconds,
    sleepEnergyTotalPoints: pet._sleepEnergyTotalPoints,
  };
}
