import { FIRST_BATTLE_STAGE } from "../../src/core/battles/local-starts";
import type { VPet } from "../../src/core/vpet";
import type { Economies } from "../economy/economies";
import { conflict } from "../errors";

export { BATTLE_ENERGY } from "../../src/core/battles/battle-forms";

export function assertCanFight({ isDead, stage }: VPet): void {
  if (isDead || stage < FIRST_BATTLE_STAGE) throw conflict("PET_CANNOT_BATTLE", "Cannot battle now");
}

/** Takes the items that a combatant used up, counted by SKU, from its account. */
export function consumeItems(economies: Economies, accountId: number, used: Record<string, number>): void {
  const economy = economies.read(accountId);
  const left = Object.entries(used).map(([sku, count]) => [sku, (economy.inventory[sku] ?? 0) - count]);
  if (left.length === 0) return;
  economies.write(accountId, {
    ...economy,
    inventory: { ...economy.inventory, ...Object.fromEntries(left) },
  });
}
