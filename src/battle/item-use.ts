/*
 * Lets a combatant use one carried item automatically. The first due item in carrying order is
 * moved to the consumed list, starts a cooldown and is applied to the combatant in place. The
 * event is pushed last so that it shows health, barrier and readiness after the effect.
 */
import { roundHalfUp } from "../shared/numbers";
import { type Battle, pushEvent } from "./battle";
import type { BattleCombatant } from "./combatant";
import { type BattleItem, findBattleItem } from "./items";

const COOLDOWN_MS = 4500;
/** A shorter recovery is not worth cutting. */
const MIN_RECOVERY_TO_CUT_MS = 420;

/** Uses the first carried item whose trigger condition is met. */
export function useAutomaticItem(battle: Battle, combatant: BattleCombatant): void {
  if (combatant.items.length === 0 || battle.elapsedMs < combatant.itemReadyAt) return;
  // If nothing is due the index is -1, the lookup below finds no item, and the cooldown does not
  // start.
  const index = combatant.items.findIndex((id) => isDue(battle, combatant, findBattleItem(id)));
  const item = findBattleItem(combatant.items[index]);
  if (!item) return;

  combatant.items.splice(index, 1);
  combatant.consumedItems.push(item.id);
  combatant.itemReadyAt = battle.elapsedMs + COOLDOWN_MS;
  const amount = applyItem(battle, combatant, item);
  pushEvent(battle, {
    type: "item",
    side: combatant.side,
    item: item.id,
    itemName: item.name,
    kind: item.kind,
    amount,
    health: combatant.health,
    maxHealth: combatant.maxHealth,
    barrier: combatant.barrier,
    readyAtMs: combatant.readyAtMs,
  });
}

function isDue(battle: Battle, combatant: BattleCombatant, item: BattleItem | null): boolean {
  const { health, maxHealth, barrier, pendingAction, readyAtMs } = combatant;
  if (!item || health / maxHealth > item.triggerHealthRatio) return false;
  // A barrier item waits until the old barrier is used up, so barriers from items do not stack.
  if (item.kind === "barrier") return barrier === 0;
  if (item.kind === "tempo") return !pendingAction && readyAtMs - battle.elapsedMs >= MIN_RECOVERY_TO_CUT_MS;
  return true;
}

/** Returns the health gained, barrier added or milliseconds cut. */
function applyItem(battle: Battle, combatant: BattleCombatant, { kind, value }: BattleItem): number {
  if (kind === "tempo") {
    // With 1000 ms left and a value of 0.42, 420 ms are cut and 580 remain.
    const cut = roundHalfUp((combatant.readyAtMs - battle.elapsedMs) * value);
    combatant.readyAtMs -= cut;
    return cut;
  }
  const share = roundHalfUp(combatant.maxHealth * value);
  if (kind === "barrier") {
    combatant.barrier += share;
    return share;
  }
  // Only missing health is restored, so the reported amount is the real gain.
  const gained = Math.min(combatant.maxHealth - combatant.health, share);
  combatant.health += gained;
  return gained;
}
