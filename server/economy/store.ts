import { applyCareCleaner, applyCareResetter, reviveState } from "../../src/core/economy/care-items";
import {
  applyStoragePurchase,
  applyStoreSku,
  type SkuPurchaseResult,
  STORE_SKU_EFFECTS,
} from "../../src/core/economy/store-items";
import { readSaveRecord } from "../../src/core/saving/save-record";
import { type EconomyRecord, SKU } from "../../src/data/economy";
import type { PetSaveRecord } from "../../src/data/save-record";
import type { DeviceControl } from "../pets/devices";
import type { PetAnswer, Pets } from "../pets/pets";
import { refusal, staleCopy } from "../refusals";
import type { Purses } from "./purse";

interface Use {
  economy: EconomyRecord;
  state: PetSaveRecord;
}

/** What an item does; null when there is nothing for it to do. */
type ItemEffect = (use: Use, now: number) => Use | null;

const careEffect =
  (apply: typeof applyCareResetter): ItemEffect =>
  ({ economy, state }) => {
    const cared = apply(state);
    return cared.ok ? { economy, state: cared.state } : null;
  };

const ITEM_EFFECTS: ReadonlyMap<string, ItemEffect> = new Map<string, ItemEffect>([
  [
    SKU.BATTERY,
    ({ economy, state }) =>
      economy.energy < economy.maxEnergy
        ? { economy: { ...economy, energy: economy.maxEnergy, sleepEnergyProgressSeconds: 0 }, state }
        : null,
  ],
  [
    SKU.REVIVE_BACKUP,
    ({ economy, state }, now) =>
      state.isDead
        ? { economy: { ...economy, energy: 0, lastEnergyRefillAt: now }, state: reviveState(state) }
        : null,
  ],
  [SKU.CARE_CLEANER, careEffect(applyCareCleaner)],
  [SKU.CARE_RESETTER, careEffect(applyCareResetter)],
]);

export interface ItemUse {
  accountId: number;
  deviceId: string;
  sku: string;
  petId: number;
  stateRevision: number;
}

export interface StoreDeps {
  pets: Pets;
  purses: Purses;
  devices: DeviceControl;
  now(): number;
}

export type Store = ReturnType<typeof createStore>;

/** Sells things for Bits and lets creatures use them. */
export function createStore({ pets, purses, devices, now }: StoreDeps) {
  return {
    /** Sells what has a price in Bits. */
    buy(accountId: number, sku: string): EconomyRecord {
      const economy = purses.read(accountId);
      const { bitsCost = 0, energy } = STORE_SKU_EFFECTS.get(sku) ?? {};
      if (bitsCost === 0) throw refusal("UNKNOWN_SKU", "This cannot be bought with Bits");
      if (energy && economy.energy >= economy.maxEnergy) throw refusal("ENERGY_FULL", "The energy is full");
      return purses.write(accountId, paid(applyStoreSku(economy, sku, now())));
    },
    buyStorage(accountId: number, sku: string): EconomyRecord {
      return purses.write(accountId, paid(applyStoragePurchase(purses.read(accountId), sku, now())));
    },

    useItem({ accountId, deviceId, sku, petId, stateRevision }: ItemUse) {
      devices.check(accountId, deviceId);
      const pet = pets.load(accountId, petId);
      if (stateRevision < pet.revision) throw staleCopy();
      const economy = purses.read(accountId);
      const owned = economy.inventory[sku] ?? 0;
      if (owned < 1) throw refusal("ITEM_NOT_OWNED", "You have none of these");
      const used = ITEM_EFFECTS.get(sku)?.({ economy, state: readSaveRecord(pet.state) }, now());
      if (!used) throw refusal("ITEM_WITHOUT_EFFECT", "This would have no effect now");

      const inventory = { ...economy.inventory, [sku]: owned - 1 };
      const left = purses.write(accountId, { ...used.economy, inventory });
      const answer: PetAnswer = pets.write(pet, { ...used.state }, left);
      return { economy: left, pet: answer };
    },
  };
}

function paid(purchase: SkuPurchaseResult): EconomyRecord {
  if (purchase.ok) return purchase.economy;
  if (purchase.reason === "NO_BITS") throw refusal("NOT_ENOUGH_BITS", "Not enough Bits");
  throw refusal(purchase.reason, "The store does not have this");
}
