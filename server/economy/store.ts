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
import { fightsEventsOnPage } from "../../src/shared/device-lines";
import { conflict, staleStateError } from "../errors";
import type { DeviceControl } from "../pets/devices";
import type { PetResponse, Pets } from "../pets/pets";
import type { Economies } from "./economies";

interface Use {
  economy: EconomyRecord;
  state: PetSaveRecord;
}

/** Returns null if the item would have no effect. */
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

    /** On the lines whose event battles the page fights, each payment lets a later save bring one result. */
    spendEnergy(accountId: number, amount: number): EconomyRecord {
      const { activePetId } = pets.selection(accountId);
      const pet = activePetId === null ? null : pets.load(accountId, activePetId);
      if (pet && fightsEventsOnPage(pet.state)) {
        pets.updateAuthority(pet, { paidBattles: pet.authority.paidBattles + 1 });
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
      const used = ITEM_EFFECTS.get(sku)?.({ economy, state: readSaveRecord(pet.state) }, now());
      if (!used) throw conflict("ITEM_WITHOUT_EFFECT", "This item would have no effect right now");

      const inventory = { ...economy.inventory, [sku]: owned - 1 };
      const left = economies.write(accountId, { ...used.economy, inventory });
      const response: PetResponse = pets.write(pet, { ...used.state }, left);
      return { economy: left, pet: response };
    },
  };
}

function paid(purchase: SkuPurchaseResult): EconomyRecord {
  if (purchase.ok) return purchase.economy;
  if (purchase.reason === "NO_BITS") throw conflict("NOT_ENOUGH_BITS", "Not enough Bits");
  throw conflict(purchase.reason, "This item is not for sale");
}
