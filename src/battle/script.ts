import type { ShotOutcome } from "../data/battle-scene";

/** What a script is built from. Older results have hit counts but no rounds. */
export interface ScriptedResult {
  rounds?: readonly { hit: boolean }[];
  attackerHits?: number;
  defenderHits?: number;
  attackerWon?: boolean;
}

const MAX_SCRIPT_LENGTH = 20;

/** The shot outcomes with which a classic battle replays a result. The attacker shoots first. */
export function buildBattleScript(result: ScriptedResult): ShotOutcome[] {
  const { rounds = [], attackerHits = 0, defenderHits = 0, attackerWon } = result;
  if (rounds.length > 0) return rounds.map(({ hit }) => (hit ? "HIT" : "DODGE"));

  const length = Math.min(MAX_SCRIPT_LENGTH, Math.max(2 * attackerHits - 1, 2 * defenderHits));
  if (length > 0) {
    return Array.from({ length }, (_, shot) => {
      const hits = shot % 2 === 0 ? attackerHits : defenderHits;
      return Math.floor(shot / 2) < hits ? "HIT" : "DODGE";
    });
  }
  const winning: ShotOutcome[] = ["HIT", "DODGE", "HIT", "DODGE", "HIT"];
  return attackerWon ? winning : ["DODGE", ...winning];
}
