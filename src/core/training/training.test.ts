/*
 * Plays whole trainings through the device buttons and checks what they cost and what they yield.
 * `startTraining` goes through the menu, `pass` runs the frames, and `playWell` acts as a player
 * whose number of good shots decides between winning and losing. The crossover device skips the
 * menu, so its tests call `train` directly and play two phases in one go.
 */
import { describe, expect, it } from "vitest";
import { handleButtonA, handleButtonB, handleButtonC } from "../buttons";
import { testPet } from "../testing";
import type { VPet } from "../vpet";
import { SHOOT_PATTERNS } from "./constants";
import { effortProgress } from "./gains";

/** Starts a training through the menu and waits for the screen to fade in. */
function startTraining(pet: VPet, trainingMode: number, trainingDifficulty = 1): void {
  // `train` resets the mode to 0, so the wanted mode and difficulty are set after it and before
  // the presses that confirm them.
  pet.train();
  Object.assign(pet, { trainingMode, trainingDifficulty });
  handleButtonB(pet);
  handleButtonB(pet);
  pass(pet, 1);
}

/** Advances time frame by frame, calling `play` before each frame. */
function pass(pet: VPet, seconds: number, play?: (pet: VPet) => void): void {
  for (let frame = 0; frame < seconds * 50; frame += 1) {
    play?.(pet);
    pet.update(0.02);
  }
}

/** Aims the first `shots` shots at the open lane, and taps to fill the power bar. */
const playWell = (shots: number) => (pet: VPet) => {
  // `<` binds tighter than `===`, so A is pressed if the lane is upper during the first `shots`
  // shots, or lower after them. With `shots` at 2, shots 0 and 1 are aimed correctly and the rest
  // are aimed at the wrong lane on purpose.
  const isUpper = SHOOT_PATTERNS[pet.currentTraining]?.[pet.offsetTraining] === 1;
  if (pet.screen === "TRAINING_MEDIUM" && isUpper === pet.offsetTraining < shots) handleButtonA(pet);
  else if (pet.screen !== "TRAINING_RESULTS") handleButtonB(pet);
};

it("remembers which shots missed, and shows the result for a second whatever is pressed", () => {
  const pet = testPet("Tufflet");
  startTraining(pet, 1);
  // 0.02 seconds is exactly one frame, so the loop stops on the very frame that shows the results.
  while (pet.screen !== "TRAINING_RESULTS") pass(pet, 0.02, playWell(2));
  // Bit n stands for shot n, counted from 0: two good shots leave bits 2, 3 and 4 set.
  expect(pet.trainingMissedShots).toBe(0b11100);
  // Pressing on each frame for 0.9 seconds must not start a transition. The further 0.2 seconds
  // cross the one-second mark, after which a press is accepted.
  pass(pet, 0.9, handleButtonB);
  expect([pet.screen, pet.transitionTarget]).toEqual(["TRAINING_RESULTS", null]);
  pass(pet, 0.2);
  expect(handleButtonB(pet)).toBe(true);
});

describe("starting a training", () => {
  it("is refused below stage 2 and without energy", () => {
    const young = testPet("Pimble");
    expect(young.train()).toBe(false);
    expect(young).toMatchObject({ menuFeedback: "STAGE II", currentAction: "ANGRY", screen: "GAME" });

    // Opening the menu does not check energy, so the refusal comes only at the start and the
    // selection screen stays open.
    const tired = testPet("Tufflet", { state: { energy: 0 } });
    startTraining(tired, 0);
    expect(tired).toMatchObject({
      menuFeedback: "NO_ENERGY",
      screen: "TRAINING_SELECT",
      trainingAction: null,
    });
  });

  it("keeps its mode and difficulty when buttons are pressed while the menu fades out", () => {
    const pet = testPet("Tufflet");
    pet.train();
    for (const press of [handleButtonB, handleButtonB]) press(pet);
    // No frame has run since the start, so these presses fall into the fade and must not alter the
    // choice already made.
    for (const press of [handleButtonA, handleButtonB, handleButtonA]) press(pet);
    pass(pet, 1);
    expect(pet).toMatchObject({ screen: "TRAINING_EASY", trainingMode: 0, trainingDifficulty: 1 });
  });
});

describe("a finished training", () => {
  const before = { energy: 5, weight: 20, strength: 1, careScore: 50, hunger: 4 };

  // The count grows by two per difficulty step, giving 2, 4 and 6. A lost training still adds to
  // the count and to effort, but leaves mastery, strength and weight alone.
  it.each([
    {
      name: "won on medium",
      difficulty: 1,
      shots: 5,
      after: { trainingCount: 4, trainingMastery: 4, trainingShootMastery: 4, strength: 2, weight: 18 },
      effort: 0.5,
    },
    {
      name: "won on hard",
      difficulty: 2,
      shots: 5,
      after: { trainingCount: 6, trainingMastery: 6, trainingShootMastery: 6, strength: 3, weight: 17 },
      effort: 1,
    },
    {
      name: "lost",
      difficulty: 0,
      shots: 2,
      after: { trainingCount: 2, trainingMastery: 0, strength: 1, weight: 20, careScore: 50 },
      effort: 0.25,
    },
  ])("$name costs energy and applies its gains", ({ difficulty, shots, after, effort }) => {
    const pet = testPet("Brindle", { state: before });
    startTraining(pet, 1, difficulty);
    pass(pet, 12, playWell(shots));
    expect(pet).toMatchObject({ energy: 4, ...after });
    expect(effortProgress(pet)).toBe(effort);
    // Exactly one event is queued, and three good shots out of five are enough for success.
    expect(pet._pendingProgressionEvents.map(({ type, payload }) => [type, payload])).toEqual([
      ["training.completed", { difficulty, mode: 1, success: shots >= 3 }],
    ]);
    // No button is pressed here; the pet finds its own way back to the game.
    pass(pet, 5);
    expect([pet.screen, pet.currentAction]).toEqual(["GAME", "WALKING"]);
  });

  it("never counts more than four hearts of effort", () => {
    const pet = testPet("Brindle", { state: { effort: 4, _effortTrainingCounter: 3 } });
    startTraining(pet, 1, 2);
    // All shots miss, yet the count still rises by 6. Effort is already full, so the counter stays
    // at 3 and progress reads exactly 4.
    pass(pet, 12, playWell(0));
    expect(pet.trainingCount).toBe(6);
    expect([pet.effort, pet._effortTrainingCounter, effortProgress(pet)]).toEqual([4, 3, 4]);
  });
});

describe("the training of the crossover device line", () => {
  const crossoverPet = () =>
    testPet("Brindle", {
      roster: { deviceType: "zurgo" },
      state: { weight: 20, strength: 1, zurgoKelsitePoints: 20 },
    });

  // Starting from 20 points, failure takes 2, partial success adds 2 and full success adds 4.
  // Three good shots separate failure from partial success, and filling the power bar separates
  // partial from full.
  it.each([
    {
      result: "failure",
      shots: 2,
      taps: false,
      after: { strength: 1, trainingMastery: 0, zurgoKelsitePoints: 18 },
    },
    {
      result: "partial",
      shots: 3,
      taps: false,
      after: { strength: 2, trainingMastery: 0, zurgoKelsitePoints: 22 },
    },
    {
      result: "success",
      shots: 3,
      taps: true,
      after: { strength: 2, trainingMastery: 1, zurgoKelsitePoints: 24 },
    },
  ])("is a $result after $shots good shots, power: $taps", ({ result, shots, taps, after }) => {
    const pet = crossoverPet();
    expect(pet.train()).toBe(true);
    pass(pet, 25, (player) => {
      // On this device "TRAINING_EASY" is the power phase, so withholding presses there leaves the
      // bar unfilled while the shots are still played.
      if (taps || player.screen !== "TRAINING_EASY") playWell(shots)(player);
    });
    expect(pet).toMatchObject({ ...after, trainingCount: 1, weight: 19, zurgoTrainingPhase: 0 });
    expect(pet._pendingCareActions.at(-1)?.payload).toMatchObject({ result });
  });

  it("can be abandoned without gains", () => {
    const pet = crossoverPet();
    pet.train();
    // This outlasts the fade, so C is pressed during the training itself. The 30 seconds
    // afterwards would reveal a late credit.
    pass(pet, 1.2);
    expect(handleButtonC(pet)).toBe(true);
    pass(pet, 30);
    expect(pet).toMatchObject({ screen: "GAME", trainingCount: 0 });
  });
});
