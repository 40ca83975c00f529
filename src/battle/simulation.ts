import type { BattleSnapshot, StrategicBattleResult } from "../data/battle";
import { type BattleOptions, StrategicBattleEngine, TIME_LIMIT_MS } from "./engine";
import { chooseBattleMove } from "./move-choice";
import { getBattleMoves } from "./moves";

/** Fights a battle to its end. */
export function runStrategicBattle(options: BattleOptions): StrategicBattleResult {
  const engine = new StrategicBattleEngine(options);
  let result = engine.getResult();
  while (!result) {
    engine.advance(TIME_LIMIT_MS);
    result = engine.getResult();
  }
  return result;
}

/** A battle between two snapshots with the moves and the items of the game. */
export function simulateSnapshotBattle({
  attacker,
  defender,
  seed,
}: {
  attacker: BattleSnapshot;
  defender: BattleSnapshot;
  seed?: number;
}): StrategicBattleResult {
  if (!attacker || !defender) {
    throw new Error("simulateSnapshotBattle requires attacker and defender snapshots");
  }
  return runStrategicBattle({
    attacker,
    defender,
    seed,
    moveAuthority: { chooseBattleMove, getBattleMoves },
  });
}
