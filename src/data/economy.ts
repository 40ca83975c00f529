/** The page's copy of the account's economy. */
export interface EconomyRecord {
  energy: number;
  maxEnergy: number;
  bits: number;
  lastEnergyRefillAt: number;
  nextEnergyRefillAt: null;
  sleepEnergyProgressSeconds: number;
  /** All energy that sleep has ever restored, as far as the server has seen. */
  sleepEnergyTotalPoints: number;
  /** Rises with every change on the server, so that a late response never replaces a newer one. */
  revision: number;
  storageSlots: number;
  usedStorageSlots: number;
  inventory: Record<string, number>;
  adFree: boolean;
}

/** Ids of the store items. */
export const SKU = {
  ENERGY_ONE: "energy_one",
  ENERGY_SMALL: "energy_small",
  ENERGY_MEDIUM: "energy_medium",
  ENERGY_FULL: "energy_full",
  BATTERY: "battery",
  BITS_PACK: "bits_pack",
  BITS_PACK_PLUS: "bits_pack_plus",
  BITS_PACK_MAX: "bits_pack_max",
  REMOVE_ADS: "remove_ads",
  STORAGE_1: "storage_slot_1",
  STORAGE_3: "storage_slot_3",
  STORAGE_9: "storage_slot_9",
  OMBRI_MEMORY_CARD: "ombrimemory_card",
  REVIVE_BACKUP: "revive_backup",
  CARE_CLEANER: "care_cleaner",
  CARE_RESETTER: "care_resetter",
  BATTLE_PLUGIN_FURY: "battle_plugin_fury",
  BATTLE_PLUGIN_GUARD: "battle_plugin_guard",
  BATTLE_PLUGIN_HASTE: "battle_plugin_haste",
  BATTLE_PLUGIN_BREAKER: "battle_plugin_breaker",
  BATTLE_PLUGIN_COUNTER: "battle_plugin_counter",
  BATTLE_ITEM_RECOVERY: "battle_item_recovery",
  BATTLE_ITEM_GUARD: "battle_item_guard",
  BATTLE_ITEM_OVERCLOCK: "battle_item_overclock",
} as const;

export type Sku = (typeof SKU)[keyof typeof SKU];

/** The items that are paid with real money, in US cents. */
export const PRICE_CENTS = {
  [SKU.BITS_PACK]: 99,
  [SKU.BITS_PACK_PLUS]: 199,
  [SKU.BITS_PACK_MAX]: 499,
  [SKU.REMOVE_ADS]: 500,
  [SKU.OMBRI_MEMORY_CARD]: 199,
} as const;

/** The contents of a daily reward or a prize. */
export interface RewardBundle {
  bits?: number;
  batteries?: number;
  spins?: number;
  careCleaners?: number;
  careResetters?: number;
}
