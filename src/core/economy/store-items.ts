/*
 * Holds the prices and effects of store items and applies purchases paid in bits. Both purchase
 * functions look up the SKU in their own map and pass the effect to `purchase`, which normalizes
 * the stored economy, checks the balance, applies the effect and normalizes again. The stored
 * value itself is not changed.
 */
import { type EconomyRecord, SKU } from "../../data/economy";
import { normalizeEconomy } from "./economy";

/** A store item's price and its effect on the economy. */
export interface SkuEffect {
  bitsCost?: number;
  /**
   * "full" fills the bar to the account's own capacity, whatever that is.
   */
  energy?: number | "full";
  bits?: number;
  /**
   * Can only be true, so a purchase may switch ads off but not on again.
   */
  adFree?: true;
  /**
   * Slots to add to the present number, not the new total.
   */
  storageSlots?: number;
  /** The item that goes into the inventory. */
  inventory?: string;
}

export const STORE_SKU_EFFECTS: ReadonlyMap<string, SkuEffect> = new Map<string, SkuEffect>([
  [SKU.ENERGY_ONE, { bitsCost: 100, energy: 1 }],
  [SKU.ENERGY_SMALL, { bitsCost: 500, energy: 5 }],
  [SKU.ENERGY_MEDIUM, { bitsCost: 1000, energy: 12 }],
  [SKU.ENERGY_FULL, { bitsCost: 1000, energy: "full" }],
  [SKU.BITS_PACK, { bits: 500 }],
  [SKU.BITS_PACK_PLUS, { bits: 1500 }],
  [SKU.BITS_PACK_MAX, { bits: 5000 }],
  [SKU.REMOVE_ADS, { bits: 5000, adFree: true }],
  [SKU.REVIVE_BACKUP, { inventory: SKU.REVIVE_BACKUP }],
  [SKU.CARE_CLEANER, { bitsCost: 500, inventory: SKU.CARE_CLEANER }],
  [SKU.CARE_RESETTER, { bitsCost: 2000, inventory: SKU.CARE_RESETTER }],
]);

/**
 * Kept apart from the store map, so `applyStoreSku` rejects storage SKUs as unknown.
 */
export const STORAGE_SKU_EFFECTS: ReadonlyMap<string, SkuEffect> = new Map<string, SkuEffect>([
  [SKU.STORAGE_1, { bitsCost: 2000, storageSlots: 1 }],
  [SKU.STORAGE_3, { bitsCost: 5000, storageSlots: 3 }],
  [SKU.STORAGE_9, { bitsCost: 10_000, storageSlots: 9 }],
]);

export const STORAGE_PACKS = [...STORAGE_SKU_EFFECTS].map(([sku, { bitsCost = 0, storageSlots = 0 }]) => ({
  sku,
  bitsCost,
  storageSlots,
}));

/**
 * The economy is normalized in both cases, so callers can use it even after a refusal.
 */
export type SkuPurchaseResult =
  | { ok: true; economy: EconomyRecord }
  | { ok: false; reason: "UNKNOWN_SKU" | "NO_BITS"; economy: EconomyRecord };

export function applyStoreSku(stored: unknown, sku: string, now: number): SkuPurchaseResult {
  return purchase(STORE_SKU_EFFECTS.get(sku), stored, now);
}

export function applyStoragePurchase(stored: unknown, sku: string, now: number): SkuPurchaseResult {
  return purchase(STORAGE_SKU_EFFECTS.get(sku), stored, now);
}

function purchase(effect: SkuEffect | undefined, stored: unknown, now: number): SkuPurchaseResult {
  const economy = normalizeEconomy(stored, now);
  if (!effect) return { ok: false, reason: "UNKNOWN_SKU", economy };
  const { bitsCost = 0, energy = 0, bits = 0, adFree = economy.adFree, storageSlots = 0, inventory } = effect;
  // The price must be covered before any bits from the item are added.
  if (economy.bits < bitsCost) return { ok: false, reason: "NO_BITS", economy };
  const bought = {
    ...economy,
    bits: economy.bits - bitsCost + bits,
    energy: energy === "full" ? economy.maxEnergy : economy.energy + energy,
    lastEnergyRefillAt: energy === "full" ? now : economy.lastEnergyRefillAt,
    adFree,
    storageSlots: economy.storageSlots + storageSlots,
    inventory: inventory
      ? { ...economy.inventory, [inventory]: (economy.inventory[inventory] ?? 0) + 1 }
      : economy.inventory,
  };
  // Normalizing again enforces the limits: 18 + 5 energy becomes 20 of 20, and a full bar loses
  // its sleep progress.
  return { ok: true, economy: normalizeEconomy(bought, now) };
}

/**
 * Returns 0 both for items without a price in bits and for SKUs outside the store map, including
 * storage.
 */
export function bitsCostOf(sku: string): number {
  return STORE_SKU_EFFECTS.get(sku)?.bitsCost ?? 0;
}

/**
 * For example, 499 gives "$4.99".
 */
export function formatPrice(cents: number): string {
  return `$${(cents / 100).toFixed(2)}`;
}
