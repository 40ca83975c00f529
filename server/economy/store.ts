import { applyInventoryItem } from "../../src/core/economy/item-effects";
import {
  applyStoragePurchase,
  applyStoreSku,
  type SkuPurchaseResult,
  STORE_SKU_EFFECTS,
} from "../../src/core/economy/store-items";
import { readSaveRecord } from "../../src/core/saving/save-record";
import { fightsEventsOnPage } from "../../src/data/device-lines";
import type { EconomyRecord } from "../../src/data/economy";
import { conflict, staleStateError } from "../errors";
import type { DeviceControl } from "../pets/devices";
import type { PetResponse, Pets } from "../pets/pets";
import type { Economies } from "./economies";

export interface ItemUse {
  accountId: number;
  deviceId: string;
  sku: string;
  petId: number;
  stateRevision: number;
}

export interface StoreDeps {
  pets: Pets;
  economies: Economies;
  devices: DeviceControl;
  now(): number;
}

export type Store = ReturnType<typeof createStore>;

/** Sells items for Bits and applies them to pets. */
export function createStore({ pets, economies, devices, now }: StoreDeps) {
  return {
    buy(accountId: number, sku: string): EconomyRecord {
      const economy = economies.read(accountId);
      const { bitsCost = 0, energy } = STORE_SKU_EFFECTS.get(sku) ?? {};
      if (bitsCost === 0) throw conflict("UNKNOWN_SKU", "This cannot be bought with Bits");
      if (energy && economy.energy >= economy.maxEnergy)
        throw conflict("ENERGY_FULL", "Your energy is already full");
      return economies.write(accountId, paid(applyStoreSku(economy, sku, now())));
    },
    buyStorage(accountId: number, sku: string): EconomyRecord {
      return economies.write(accountId, paid(applyStoragePurchase(economies.read(accountId), sku, now())));
    },

    /**
     * On the lines whose event battles the page fights, each payment lets a later save bring one result. A battle that
     * was cut short, or whose payment's response was lost, is not charged again.
     */
    spendEnergy(accountId: number, amount: number): EconomyRecord {
      const { activePetId } = pets.selection(accountId);
      const pet = activePetId === null ? null : pets.load(accountId, activePetId);
      if (pet && fightsEventsOnPage(pet.state)) {
        if (pet.authority.paidBattles > 0) return economies.read(accountId);
        pets.updateAuthority(pet, { paidBattles: 1 });
      }
      return economies.spendEnergy(accountId, amount);
    },

    useItem({ accountId, deviceId, sku, petId, stateRevision }: ItemUse) {
      devices.check(accountId, deviceId);
      const pet = pets.load(accountId, petId);
      if (stateRevision !== pet.revision) throw staleStateError();
      const economy = economies.read(accountId);
      const owned = economy.inventory[sku] ?? 0;
      if (owned < 1) throw conflict("ITEM_NOT_OWNED", "You don't own this item");
      const state = readSaveRecord(pet.state);
      const used = applyInventoryItem(sku, { economy, state }, now());
      if (!used) throw conflict("ITEM_WITHOUT_EFFECT", "This item would have no effect right now");

      const left = economies.write(accountId, used.economy);
      // The page reloads a returned pet, which would take a player who uses a battery out of their menu.
      if (used.state === state) return { economy: left };
      // No time has passed for the pet.
      const response: PetResponse = pets.write(pet, { ...used.state }, left, {}, pet.savedAt);
      return { economy: left, pet: response };
    },
  };
}

function paid(purchase: SkuPurchaseResult): EconomyRecord {
  if (purchase.ok) return purchase.economy;
  if (purchase.reason === "NO_BITS") throw conflict("NOT_ENOUGH_BITS", "Not enough Bits");
  throw conflict(purchase.reason, "This item is not for sale");
}
