/*
 * Checks buildBattleScript with recorded rounds, with hit counts alone and with only a winner.
 */
import { expect, it } from "vitest";
import { buildBattleScript, type ScriptedResult } from "./script";

// In the second row, length is max(3, 6) = 6; the attacker's third shot exceeds its two hits and
// becomes DODGE.
it.each<[ScriptedResult, string]>([
  [{ rounds: [{ hit: false }, { hit: true }], attackerHits: 3 }, "DODGE HIT"],
  [{ attackerHits: 2, defenderHits: 3 }, "HIT HIT HIT HIT DODGE HIT"],
  [{ rounds: [], attackerHits: 3, defenderHits: 1 }, "HIT HIT HIT DODGE HIT"],
  [{ attackerHits: 40 }, "HIT DODGE ".repeat(10).trim()],
  [{ attackerWon: true }, "HIT DODGE HIT DODGE HIT"],
  [{ attackerWon: false }, "DODGE HIT DODGE HIT DODGE HIT"],
])("%j gives the script %s", (result, script) => {
  expect(buildBattleScript(result).join(" ")).toBe(script);
});
