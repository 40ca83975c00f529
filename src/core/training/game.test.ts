/*
 * Drives the three games directly through their state functions, with no pet, screen or
 * transcript. The tests set up a game with pattern 0, bring it to the moment of interest by
 * writing fields or advancing the clock, then read its state or outcome. Times given to
 * `advanceTrainingGame` are positions on the game's clock, not durations.
 */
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

function startGame(mode: TrainingModeName, difficulty = 1) {
  const game = newTrainingGame();
  setUpTrainingGame(game, { mode, difficulty, pattern: 0 });
  return game;
}

const toTheEnd = Number.POSITIVE_INFINITY;

describe("the power game", () => {
  it.each([
    [POWER_SUCCESS_THRESHOLD, "success"],
    [POWER_SUCCESS_THRESHOLD - 1, "failure"],
  ])("with power %s when the time is up is a %s", (power, outcome) => {
    const game = startGame("easy");
    // A remainder shorter than one step makes the first millisecond end the charging, so the power
    // decays just once before it is compared. The extra 0.014 covers that decay, and is too small
    // to lift a power of threshold - 1 to the threshold.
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
        // The `<` binds tighter than the `===`. With `correct` = 3, shots 0 to 2 take the
        // pattern's lane, and shots 3 and 4 the opposite one.
        const value = isUpper === game.offsetTraining < correct ? "up" : "down";
        applyTrainingInput(game, { type: "choice", value });
      }
      advanceTrainingGame(game, game._trainingProtocolElapsedMs + 100);
    }
    expect([game.offsetTraining, game.correctTrainingGuess]).toEqual([5, correct]);
    expect(trainingOutcomeOf(game)).toBe(outcome);
  });

  it.each([0, 1, 2])("waits ten seconds for a shot on difficulty %d, then counts a miss", (difficulty) => {
    const game = startGame("medium", difficulty);
    // The timeout is counted from the end of the hint, so the miss comes a little after ten
    // seconds.
    advanceTrainingGame(game, 10_000);
    expect(game).toMatchObject({ offsetTraining: 0, trainingAction: "TRAINING" });
    advanceTrainingGame(game, 11_000);
    expect(game).toMatchObject({ offsetTraining: 1, correctTrainingGuess: 0 });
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

  it("uses up an attempt when the pointer has run to the end and back", () => {
    const game = startGame("hard");
    // Reaching 100 is the first boundary hit and costs nothing; the return to 0 is the second and
    // uses up the attempt.
    advanceTrainingGame(game, 1900);
    expect(game.trainingAttempts).toBe(0);
    advanceTrainingGame(game, 2100);
    expect(game).toMatchObject({ trainingAttempts: 1, trainingAction: "TRAINING_TIMING_ATTACK" });
  });
});
