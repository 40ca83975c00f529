/*
 * Runs battles to their end in one call, without real-time waiting. A pet's battle first turns
 * both combatants into snapshots, then passes through the snapshot battle, which supplies the move
 * rules, to the loop that drives the engine.
 */
import type { BattleSnapshot, StrategicBattleResult } from "../data/battle";
import { type BattleOptions, StrategicBattleEngine, TIME_LIMIT_MS } from "./engine";
import { chooseBattleMove } from "./move-choice";
import { getBattleMoves } from "./moves";
import { buildAttackerSnapshot, type Fighter, normalizeDefenderSnapshot } from "./snapshots";

export interface SnapshotBattle {
  attacker: BattleSnapshot;
  defender: BattleSnapshot;
  seed: number;
}

/** Runs a battle to completion. */
export function runStrategicBattle(options: BattleOptions): StrategicBattleResult {
  const engine = new StrategicBattleEngine(options);
  let result = engine.getResult();
  // Ends only when the engine has a result, so advancing must eventually decide the battle.
  while (!result) {
    engine.advance(TIME_LIMIT_MS);
    result = engine.getResult();
  }
  return result;
}

/** Runs a battle between two snapshots with the default move rules. */
export function simulateSnapshotBattle({ attacker, defender, seed }: SnapshotBattle): StrategicBattleResult {
  // Catches callers that bypass the types before the engine is built.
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

/** Runs the pet's battle against an opponent. */
export function simulatePetBattle(pet: Fighter, opponent: BattleSnapshot, seed: number) {
  const attackerSnapshot = buildAttackerSnapshot(pet);
  const defenderSnapshot = normalizeDefenderSnapshot(opponent);
  const result = simulateSnapshotBattle({ attacker: attackerSnapshot, defender: defenderSnapshot, seed });
  // Returns the snapshots too, so callers have the exact values that were fought with.
  return { attackerSnapshot, defenderSnapshot, result };
}
