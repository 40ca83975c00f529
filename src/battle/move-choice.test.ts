/*
 * Pins down the chances of the move choice by feeding it scripted random draws. Each case checks
 * the chosen move and also how many draws were used.
 */
import { describe, expect, it } from "vitest";
import type { Random } from "../shared/random";
import { chooseBattleMove, type MoveChooser } from "./move-choice";
import { getBattleMoves } from "./moves";
import { calculateFitness } from "./stats";

/**
 * The elapsed time of 8000 matters below: a special ready at 8001 is still cooling down by 1 ms.
 */
const FRESH: MoveChooser = {
  moves: getBattleMoves({}),
  stats: calculateFitness({ power: 50 }).stats,
  health: 100,
  maxHealth: 100,
  elapsedMs: 8000,
  specialReadyAt: 0,
  specialUses: 0,
  lastMoveKind: null,
};

function choose(chooser: Partial<MoveChooser>, ...draws: number[]): string {
  // Once the script runs out, draws are NaN, for which any less-than test is false.
  const random: Random = () => draws.shift() ?? Number.NaN;
  const move = chooseBattleMove({ ...FRESH, ...chooser }, random);
  // Leftover draws return a text that matches no move id, so an unused draw fails the test.
  return draws.length === 0 ? move.id : `${draws.length} draws left`;
}

describe("the choice of a move", () => {
  it.each([
    { of: "a fresh combatant", chooser: {}, chance: 0.26 },
    { of: "one that used it before", chooser: { specialUses: 1 }, chance: 0.4 },
    { of: "one at 40 of 100", chooser: { health: 40 }, chance: 0.26 },
    { of: "one at 39 of 100", chooser: { health: 39 }, chance: 0.72 },
  ])("takes the special of $of with one draw below $chance", ({ chooser, chance }) => {
    expect(choose(chooser, chance - 0.001)).toBe("special-technique");
    // A draw equal to the chance declines the special, and a second draw then picks between the
    // normal moves.
    expect(choose(chooser, chance, 0)).toBe("normal-strike");
  });

  it("draws once while the special cools down", () => {
    expect(choose({ specialReadyAt: 8001 }, 0.1)).toBe("normal-strike");
    expect(choose({ specialReadyAt: 8001 }, 0.9)).toBe("normal-shot");
  });

  it("seldom repeats the last kind of move", () => {
    // 0.46 of 1.46 for the same kind again.
    const struck = { specialReadyAt: 8001, lastMoveKind: "physical" } as const;
    // The strike's share is 0.46 / 1.46, about 0.315, which lies between the two draws.
    expect(choose(struck, 0.31)).toBe("normal-strike");
    expect(choose(struck, 0.32)).toBe("normal-shot");
  });

  it("favours the trained kind of move", () => {
    const stats = calculateFitness({ power: 50, trainingShootMastery: 9 }).stats;
    // 0.9883 for the strike against 1.0233 for the shot.
    expect(choose({ specialReadyAt: 8001, stats }, 0.495)).toBe("normal-shot");
  });
});
