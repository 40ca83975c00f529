import { describe, expect, it } from "vitest";
import type { BattleSnapshot } from "../data/battle";
import { calculateFitness, computeTrainingFocus } from "./stats";

const PLAIN: BattleSnapshot = { power: 50, strength: 0, effort: 0, minWeight: 10, weight: 10 };

describe("battle stats", () => {
  it("are calculated in full for a pet of average power", () => {
    expect(calculateFitness(PLAIN)).toEqual({
      stats: {
        version: 3,
        power: 50,
        health: 310,
        attack: 61,
        defense: 50,
        speed: 91,
        rhythmOpeningMs: 336,
        rhythmRecoveryMs: 904,
        focus: { power: 0, shoot: 0, reflex: 0 },
        factors: { health: 0.998, attack: 0.977, defense: 1.003, speed: 1.039 },
      },
      healthDamageScale: 1,
    });
  });

  it.each([
    {
      of: "hearts",
      snapshot: { ...PLAIN, strength: 4, effort: 4 },
      stats: { attack: 63, speed: 88, rhythmOpeningMs: 348, rhythmRecoveryMs: 922 },
      scale: 1,
    },
    {
      of: "great power",
      snapshot: { power: 200, strength: 4, effort: 4, minWeight: 10, weight: 15 },
      stats: { health: 650, attack: 81, defense: 67, speed: 91 },
      scale: 1.5815,
    },
    {
      of: "no power",
      snapshot: { ...PLAIN, power: 0 },
      stats: { power: 1, health: 107, attack: 34, defense: 28, speed: 73 },
      scale: 0.6185,
    },
  ])("shift with $of", ({ snapshot, stats, scale }) => {
    const fitness = calculateFitness(snapshot);
    expect(fitness.stats).toMatchObject(stats);
    expect(fitness.healthDamageScale).toBe(scale);
  });

  it("make a thin pet quick and frail, and ignore an unknown weight", () => {
    const plain = calculateFitness(PLAIN).stats;
    const thin = calculateFitness({ ...PLAIN, weight: 1 }).stats;
    expect(thin.speed).toBeGreaterThan(plain.speed);
    expect(thin.health).toBeLessThan(plain.health);
    expect(calculateFitness({ ...PLAIN, weight: null }).stats).toEqual(plain);
  });
});

describe("training focus", () => {
  it.each([
    { training: { trainingPowerMastery: 10, trainingMastery: 10 }, focus: [0.6667, -0.3333, -0.3333] },
    { training: { trainingPowerMastery: 10, trainingMastery: 40 }, focus: [0.1667, -0.0833, -0.0833] },
    {
      training: { trainingFocus: { shoot: 5 }, trainingShootMastery: 99 },
      focus: [-0.3333, 0.6667, -0.3333],
    },
    { training: { trainingFocus: {}, trainingReflexMastery: 3 }, focus: [-0.3333, -0.3333, 0.6667] },
    { training: { trainingPowerMastery: -4 }, focus: [0, 0, 0] },
  ])("of $training is $focus", ({ training, focus: [power, shoot, reflex] }) => {
    expect(computeTrainingFocus(training)).toEqual({ power, shoot, reflex });
  });
});
