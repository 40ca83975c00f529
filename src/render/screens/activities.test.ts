/*
 * Plays the activity and training screens from end to end: taps go through the screens' own hit
 * tests and actions, and the pet's real update moves time on. Most checks put a tap and the pet's
 * resulting state in one array. Array elements are evaluated from left to right, so the state is
 * read after the tap, and reordering them would change what is tested.
 */
import { describe, expect, it } from "vitest";
import { startPlayActivity } from "../../core/activities/play";
import { testPet } from "../../core/testing";
import { SHOOT_PATTERNS } from "../../core/training/constants";
import type { VPet } from "../../core/vpet";
import type { DeviceScreens } from "../device-screen";
import { handleMenuHit } from "../menu-actions";
import { testRenderer, testTapper } from "../testing";
import { activityMenu } from "./activity-menu";
import { playScene } from "./play-scene";
import { trainingMenu } from "./training-menu";
import { powerTraining, reflexTraining, shootTraining, trainingResult } from "./training-scenes";

const SCREENS: DeviceScreens = {
  ACTIVITY_SELECT: activityMenu,
  PLAY: playScene,
  TRAINING_SELECT: trainingMenu,
  TRAINING_EASY: powerTraining,
  TRAINING_MEDIUM: shootTraining,
  TRAINING_HARD: reflexTraining,
  TRAINING_RESULTS: trainingResult,
};
/**
 * One renderer and one tapper serve all the tests below; each test makes its own pet.
 */
const { renderer, drawn } = testRenderer();
const { hitAt, tap: tapAt } = testTapper(SCREENS, renderer);
const tap = (pet: VPet, x: number, y: number) => tapAt(pet, x, y).hit;

/** Runs the pet at 60 frames a second. */
function live(pet: VPet, seconds: number): void {
  // One second is 60 updates of 1/60 s each.
  for (let frame = 0; frame < seconds * 60; frame += 1) pet.update(1 / 60);
}

describe("the training menu", () => {
  it("asks for the mode, then the difficulty, and starts the training", () => {
    const pet = testPet("Brindle", { state: { screen: "TRAINING_SELECT" } });
    // The first tap only opens the difficulty choice; no training starts yet.
    expect([tap(pet, 50, 50), pet.trainingDifficultyMenuOpen]).toEqual(["TRAINING_1", true]);
    // Closing the difficulty choice leads back to the modes, not out of the menu.
    expect([tap(pet, 80, 14), pet.trainingDifficultyMenuOpen, pet.screen]).toEqual([
      "CLOSE",
      false,
      "TRAINING_SELECT",
    ]);
    tap(pet, 50, 50);
    expect(tap(pet, 50, 70)).toBe("TRAINING_DIFFICULTY_2");
    live(pet, 1);
    expect([pet.screen, pet.trainingDifficulty]).toEqual(["TRAINING_MEDIUM", 2]);
  });

  it("closes only on a tap outside its panel", () => {
    const pet = testPet("Brindle", { state: { screen: "TRAINING_SELECT" } });
    // Both taps report no hit, so only the screen tells them apart: x = 7 is still on the panel,
    // while x = 2 is outside and closes the menu.
    expect([tap(pet, 7, 86), pet.screen]).toEqual([null, "TRAINING_SELECT"]);
    expect([tap(pet, 2, 86), pet.screen]).toEqual([null, "GAME"]);
  });
});

describe("a training", () => {
  // The two shooting lanes meet at y = 48, which already belongs to the lower one. Input is
  // refused during another action or a pause, and the result screen accepts a tap at the very top.
  it.each([
    { screen: "TRAINING_MEDIUM", y: 47.9, hit: "A" },
    { screen: "TRAINING_MEDIUM", y: 48, hit: "B" },
    { screen: "TRAINING_MEDIUM", y: 48, currentAction: "TRAINING_UP", hit: null },
    { screen: "TRAINING_HARD", y: 10, hit: "B" },
    { screen: "TRAINING_HARD", y: 10, trainingPaused: true, hit: null },
    { screen: "TRAINING_RESULTS", y: 0, currentAction: "HAPPY", hit: "B" },
  ] as const)("$screen at $y is $hit", ({ y, hit, ...state }) => {
    // A row's own action overrides the default one, because it is spread last.
    const pet = testPet("Brindle", { state: { currentAction: "TRAINING", ...state } });
    expect(hitAt(pet, 0, y)).toBe(hit);
  });

  it("is won by shots into the lane that the shield leaves open", () => {
    const pet = testPet("Brindle", { state: { screen: "TRAINING_SELECT", trainingMode: 1 } });
    handleMenuHit(SCREENS, "TRAINING_DIFFICULTY_1", pet, renderer);
    // The limit of 1200 frames is 20 seconds. A training that does not finish then fails the check
    // below instead of looping forever.
    for (let frame = 0; frame < 1200 && pet.screen !== "TRAINING_RESULTS"; frame += 1) {
      pet.update(1 / 60);
      // The pattern is read after the update, so the tap answers the current round. A 1 means that
      // the upper lane, tapped at y = 20, is open.
      const isOpen = SHOOT_PATTERNS[pet.currentTraining]?.[pet.offsetTraining] === 1;
      if (pet.screen === "TRAINING_MEDIUM") tap(pet, 48, isOpen ? 20 : 70);
      // Drawing every frame is what catches the impact image, which is visible only briefly.
      SCREENS[pet.screen]?.draw(renderer, pet);
    }
    expect([pet.correctTrainingGuess, pet.currentAction]).toEqual([5, "HAPPY"]);
    expect(drawn).toContain("Hit.png");
  });
});

it("offers a baby its activities", () => {
  const pet = testPet("Pimble", { state: { screen: "ACTIVITY_SELECT" } });
  expect(hitAt(pet, 50, 60)).toBe("ACTIVITY_SCOUT");
  expect([tap(pet, 50, 40), pet.screen]).toEqual(["ACTIVITY_PLAY", "PLAY"]);
});

it("pops bubbles, advances to the next level and exits", () => {
  const pet = testPet("Tufflet");
  startPlayActivity(pet);
  // Looks the state up afresh on each call, and fails with a clear message if the play is over.
  const play = () => {
    if (!pet.playState) throw new Error("The play has ended.");
    return pet.playState;
  };
  const popOne = () => {
    const [bubble] = play().bubbles;
    return bubble ? tap(pet, bubble.x, bubble.y) : null;
  };
  expect([popOne(), play().hits]).toEqual(["PLAY_BUBBLE_0", 1]);
  expect(tap(pet, 2, 94)).toBeNull();
  // Allows at most 10 seconds, popping the first bubble after each update.
  for (let frame = 0; frame < 600 && !play().phaseResult; frame += 1) {
    pet.update(1 / 60);
    popOne();
  }
  // After a success, a tap beside the continue button does nothing.
  expect([play().phaseResult, tap(pet, 50, 50)]).toEqual(["SUCCESS", null]);
  expect([tap(pet, 50, 64), play().level]).toEqual(["PLAY_CONTINUE", 2]);
  // No bubble is popped for 20 seconds, so the level is missed. The tap that was ignored after a
  // success now exits.
  live(pet, 20);
  expect([play().phaseResult, tap(pet, 50, 50), pet.screen]).toEqual(["MISS", "B", "GAME"]);
});
