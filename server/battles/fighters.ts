import { simulateSnapshotBattle } from "../../src/battle/simulation";
import type { VPet } from "../../src/core/vpet";
import type { BattleSnapshot, StrategicBattleResult } from "../../src/data/battle";
import { FIRST_BATTLE_STAGE } from "../../src/data/pet-fields";
import { type Random, randomInt } from "../../src/shared/random";
import type { Economies } from "../economy/economies";
import { conflict } from "../errors";

export { BATTLE_ENERGY } from "../../src/core/battles/battle-forms";

const MAX_SEED = 2 ** 31 - 1;

export const battleSeed = (random: Random) => randomInt(random, 1, MAX_SEED);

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

/** Runs a battle against a defender that no account owns, and deducts the items that the attacker used. */
export function fightSnapshots(
  { economies, random }: { economies: Economies; random: Random },
  accountId: number,
  attacker: BattleSnapshot,
  defender: BattleSnapshot,
): StrategicBattleResult {
  const result = simulateSnapshotBattle({ attacker, defender, seed: battleSeed(random) });
  consumeItems(economies, accountId, result.consumedItems.attacker);
  return result;
}
