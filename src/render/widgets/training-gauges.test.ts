/*
 * Checks the words that the power and reflex gauges show for given pet states, including both
 * sides of their limits.
 */
import { expect, it } from "vitest";
import { testPet } from "../../core/testing";
import { powerGrade, reflexWord } from "./training-gauges";

/**
 * With a duration of 1, the timers below read directly as shares of the blow.
 */
const BLOW = {
  currentAction: "TRAINING_POWER_ATTACK",
  trainingAttackDuration: 1,
  trainingAttackImpactAt: 0.5,
} as const;

// The impact begins exactly at 0.5 and is over by 0.9, and outside it the grade stays hidden.
// Powers of 95 and 94 sit on either side of the limit for BEST.
it.each([
  { trainingAttackTimer: 0.49, trainingAttackSuccess: true, trainingPower: 95, word: "POWER" },
  { trainingAttackTimer: 0.5, trainingAttackSuccess: true, trainingPower: 95, word: "BEST" },
  { trainingAttackTimer: 0.8, trainingAttackSuccess: true, trainingPower: 94, word: "GOOD" },
  { trainingAttackTimer: 0.8, trainingAttackSuccess: false, trainingPower: 40, word: "MISS" },
  { trainingAttackTimer: 0.9, trainingAttackSuccess: true, trainingPower: 95, word: "POWER" },
])("grades a power of $trainingPower during the impact: $word", ({ word, ...state }) => {
  expect(powerGrade(testPet("Brindle", { state: { ...BLOW, ...state } }))).toBe(word);
});

// Both failures differ only in the pointer: 0 is an end of the bar, 30 is not.
it.each([
  { trainingPointer: 30, trainingAttackSuccess: false, word: "MISS" },
  { trainingPointer: 0, trainingAttackSuccess: false, word: "LATE" },
  { trainingPointer: 50, trainingAttackSuccess: true, word: "GOOD" },
])("grades a stop at $trainingPointer: $word", ({ word, ...state }) => {
  const currentAction = "TRAINING_TIMING_ATTACK";
  expect(reflexWord(testPet("Brindle", { state: { ...state, currentAction } }))).toBe(word);
});
