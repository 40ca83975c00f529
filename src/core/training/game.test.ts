import { describe, expect, it } from "vitest";
import type { TrainingModeName } from "../../data/training";
import { POWER_SUCCESS_THRESHOLD, REFLEX_TARGET_ZONE, SHOOT_PATTERNS } from "./constants";
import {
  advanceTrainingGame,
  applyTrainingInput,
  newTrainingGame,
  setUpTrainingGame,
  trainingOutcomeOf,
} from "./game";

function startGame(mode: TrainingModeName) {
  const game = newTrainingGame();
  setUpTrainingGame(game, { mode, difficulty: 1, pattern: 0 });
  return game;
}

const toTheEnd = Number.POSITIVE_INFINITY;

describe("the power game", () => {
  it.each([
    [POWER_SUCCESS_THRESHOLD, "success"],
    [POWER_SUCCESS_THRESHOLD - 1, "failure"],
  ])("with power %s when the time is up is a %s", (power, outcome) => {
    const game = startGame("easy");
    game.trainingTimer = 1e-9;
    game.trainingPower = power + 0.014;
    advanceTrainingGame(game, toTheEnd);
    expect(trainingOutcomeOf(game)).toBe(outcome);
  });
});

describe("the shoot game", () => {
  it.each([
    [5, "success"],
    [3, "success"],
    [2, "partial"],
    [0, "failure"],
  ])("with %s shots into the open lane is a %s", (correct, outcome) => {
    const game = startGame("medium");
    while (game.trainingAction) {
      if (game.trainingAction === "TRAINING") {
        const isUpper = SHOOT_PATTERNS[0]?.[game.offsetTraining] === 1;
        const value = isUpper === game.offsetTraining < correct ? "up" : "down";
        applyTrainingInput(game, { type: "choice", value });
      }
      advanceTrainingGame(game, game._trainingProtocolElapsedMs + 100);
    }
    expect([game.offsetTraining, game.correctTrainingGuess]).toEqual([5, correct]);
    expect(trainingOutcomeOf(game)).toBe(outcome);
  });

  it("counts a shot that is not fired in time as a miss", () => {
    const game = startGame("medium");
    advanceTrainingGame(game, 1000);
    expect(game).toMatchObject({ offsetTraining: 1, correctTrainingGuess: 0, trainingAction: "ANGRY" });
  });
});

describe("the reflex game", () => {
  it.each([
    [REFLEX_TARGET_ZONE.start, true],
    [REFLEX_TARGET_ZONE.end, true],
    [REFLEX_TARGET_ZONE.end + 0.1, false],
  ])("a stop at %s hits: %s", (pointer, hits) => {
    const game = startGame("hard");
    game.trainingPointer = pointer;
    applyTrainingInput(game, { type: "press" });
    expect(game).toMatchObject({ trainingAttempts: 1, trainingAttackSuccess: hits });
  });

  it("takes an attempt when the pointer has run to the end and back", () => {
    const game = startGame("hard");
    advanceTrainingGame(game, 1900);
    expect(game.trainingAttempts).toBe(0);
    advanceTrainingGame(game, 2100);
    expect(game).toMatchObject({ trainingAttempts: 1, trainingAction: "TRAINING_TIMING_ATTACK" });
  });
});
