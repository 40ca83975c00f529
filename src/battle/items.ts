import { SKU, type Sku } from "../data/economy";
import { trimmedKey } from "../shared/names";
import { toInteger } from "../shared/numbers";

export interface BattleItem {
  readonly id: string;
  readonly sku: Sku;
  readonly name: string;
  readonly description: string;
  readonly kind: "heal" | "barrier" | "tempo";
  /** Fraction of max health restored or shielded, or of the recovery time cut. */
  readonly value: number;
  /** The item is used automatically at or below this fraction of max health. */
  readonly triggerHealthRatio: number;
}

const BATTLE_ITEMS: readonly BattleItem[] = [
  {
    id: "recovery-patch",
    sku: SKU.BATTLE_ITEM_RECOVERY,
    name: "Recovery Patch",
    description: "Restores 28% of maximum HP.",
    kind: "heal",
    value: 0.28,
    triggerHealthRatio: 0.34,
  },
  {
    id: "guard-patch",
    sku: SKU.BATTLE_ITEM_GUARD,
    name: "Guard Patch",
    description: "Creates a barrier worth 20% of maximum HP.",
    kind: "barrier",
    value: 0.2,
    triggerHealthRatio: 0.58,
  },
  {
    id: "overclock",
    sku: SKU.BATTLE_ITEM_OVERCLOCK,
    name: "Overclock",
    description: "Cuts 42% of the current recovery time.",
    kind: "tempo",
    value: 0.42,
    triggerHealthRatio: 1,
  },
];

export const MAX_ITEMS_PER_BATTLE = 3;

export function findBattleItem(id: string | null | undefined): BattleItem | null {
  const key = trimmedKey(id);
  return BATTLE_ITEMS.find((item) => item.id === key) ?? null;
}

/** The item ids a pet takes into battle; without `trusted` each must be in stock. */
export function resolveBattleItemLoadout(
  loadout: readonly (string | { id?: string })[],
  inventory: Readonly<Record<string, number>>,
  { trusted = false } = {},
): string[] {
  const accepted: string[] = [];
  const taken = new Map<Sku, number>();
  for (const entry of loadout) {
    if (accepted.length === MAX_ITEMS_PER_BATTLE) break;
    const item = findBattleItem(typeof entry === "string" ? entry : entry.id);
    if (!item) continue;
    const count = (taken.get(item.sku) ?? 0) + 1;
    if (!trusted && count > toInteger(inventory[item.sku])) continue;
    taken.set(item.sku, count);
    accepted.push(item.id);
  }
  return accepted;
}

/** Counts used items by SKU. */
export function consumedItemCounts(ids: readonly string[]): Record<string, number> {
  const counts: Record<string, number> = {};
  for (const id of ids) {
    const item = findBattleItem(id);
    if (item) counts[item.sku] = (counts[item.sku] ?? 0) + 1;
  }
  return counts;
}
