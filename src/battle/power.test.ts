/*
 * Checks the power breakdown against figures worked out by hand, from a half-trained pet to an
 * empty record. Most cases start from one fully grown pet and change a few fields, so each shows
 * the effect of a single rule.
 */
import { describe, expect, it } from "vitest";
import { calculatePower, type PowerState } from "./power";

/**
 * Every component is full, so the score is 100. The 160 trainings and 48 wins each lie where their
 * mastery factor is one half, which earns a quarter of the 35 points: 8.75.
 */
const FULLY_GROWN: PowerState = {
  stage: 3,
  basePower: 30,
  trainingMastery: 160,
  effort: 4,
  strength: 4,
  hunger: 4,
  conditionHearts: 4,
  careScore: 100,
  stageBattles: 48,
  stageWins: 48,
  weight: 15,
  minWeight: 10,
};

describe("battle power", () => {
  // The unrounded score is 59.875, and 20 × 0.59875² is about 7.17, hence the bonus of 7.
  it("gives the full breakdown of a pet halfway through its training", () => {
    const halfway: PowerState = {
      stage: 3,
      basePower: 30,
      trainingMastery: 32,
      effort: 2,
      _effortTrainingCounter: 2,
      strength: 3,
      hunger: 2,
      conditionHearts: 4,
      careScore: 50,
      stageBattles: 10,
      stageWins: 6,
      weight: 25,
      minWeight: 10,
    };

    expect(calculatePower(halfway)).toEqual({
      version: 1,
      power: 37,
      basePower: 30,
      developmentBonus: 7,
      masteryBonus: 0,
      totalBonus: 7,
      developmentScore: 59.9,
      temporaryMultiplier: 1,
      fusion: false,
      targets: { currentStage: 25, nextStage: 50, secondStage: 85, normal: 50, mastery: 85 },
      components: {
        training: 20,
        effort: 9.4,
        strength: 7.5,
        battle: 4,
        fitness: 7.5,
        condition: 8,
        care: 2.5,
        hunger: 1,
      },
    });
  });

  // In the second row the targets are 66.25 and 85, and sickness with an injury scales by 0.68:
  // 4.25 + 3.19 gives 7. The trait fills the battle component but not the mastery wins, so that
  // bonus stays 0.
  it.each([
    { of: "a fully grown pet", change: {}, development: 20, mastery: 9, power: 59 },
    {
      of: "a sick and injured one that outgrew its stage",
      change: { basePower: 60, isSick: true, injuryCount: 1 },
      development: 4,
      mastery: 3,
      power: 67,
    },
    {
      of: "an old record that only counted its trainings",
      change: { trainingMastery: undefined, trainingCount: 100 },
      development: 20,
      mastery: 0,
      power: 50,
    },
    { of: "one that never fought", change: { stageBattles: 0 }, development: 16, mastery: 0, power: 46 },
    {
      of: "one whose device trait substitutes for battles",
      change: { stageBattles: 0, rosterId: "zurgo-70th", zurgoTraitActive: true },
      development: 20,
      mastery: 0,
      power: 50,
    },
  ])("of $of is $power", ({ change, development, mastery, power }) => {
    expect(calculatePower({ ...FULLY_GROWN, ...change })).toMatchObject({
      developmentBonus: development,
      masteryBonus: mastery,
      power,
    });
  });

  // 12.5 rounds up to 13, and the pet's own training adds nothing.
  it("takes the bonus of a battle form in place of the pet's own", () => {
    expect(calculatePower({ ...FULLY_GROWN, battleForm: { developmentBonus: 12.5 } })).toMatchObject({
      power: 43,
      totalBonus: 13,
      fusion: true,
      developmentScore: null,
      components: {},
    });
  });

  it("is 0 for a record without any field", () => {
    expect(calculatePower({})).toMatchObject({
      power: 0,
      developmentScore: 0,
      targets: { currentStage: 0, nextStage: 5, secondStage: 10, normal: 5, mastery: 10 },
    });
  });
});
