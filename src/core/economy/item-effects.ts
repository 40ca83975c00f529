/*
 * Applies an owned item to the account's economy and the pet's state together. An effect computes
 * both new values without touching the inventory, and `applyInventoryItem` takes one item away
 * only after the effect has succeeded. An item that would do nothing is therefore not used up.
 */
import { type EconomyRecord, SKU } from "../../data/economy";
import type { PetSaveRecord } from "../../data/save-record";
import { applyCareCleaner, applyCareResetter, reviveState } from "./care-items";

interface Use {
  economy: EconomyRecord;
  state: PetSaveRecord;
}

/** Returns null if the item would have no effect. */
type ItemEffect = (use: Use, now: number) => Use | null;

/**
 * Adapts a care function, which knows only the pet's state, to an item effect. A refusal becomes
 * null.
 */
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

/** Applies an owned item and takes it from the inventory. Returns null if it would have no effect. */
export function applyInventoryItem(sku: string, use: Use, now: number): Use | null {
  const { [sku]: owned = 0, ...others } = use.economy.inventory;
  // Effects run only for owned items. A SKU without an effect gives undefined, which is handled
  // like null.
  const used = owned > 0 ? ITEM_EFFECTS.get(sku)?.(use, now) : null;
  if (!used) return null;
  // The key is dropped with the last item, so the inventory holds no zero counts.
  const inventory = owned > 1 ? { ...others, [sku]: owned - 1 } : others;
  return { state: used.state, economy: { ...used.economy, inventory } };
}
