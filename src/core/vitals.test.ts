/*
 * Runs the vitals in steps of one second on a pet that nobody cares for, and records when its care
 * signals are heard.
 */
import { describe, expect, it } from "vitest";
import { testEnvironment, testPet } from "./testing";
import { simulateVitals } from "./vitals";
import type { VPet } from "./vpet";

/** Lets the vitals alone take their course in steps of a second. */
function live(pet: VPet, seconds: number): void {
  for (let second = 0; second < seconds; second += 1) simulateVitals(pet, 1);
}

describe("care calls", () => {
  it("calls a hungry creature's keeper, and counts a mistake when no one comes", () => {
    const pet = testPet("Brindle", {
      state: { hunger: 0, _nextHungerDropThreshold: 1200, screen: "TRAINING_SELECT" },
    });
    const heard: [number, string][] = [];
    let second = 0;
    pet.onTutorialSignal = (name) => heard.push([second, name]);
    while (second < 2401) {
      // Raised before the step, so the first simulated second is logged as 1.
      second += 1;
      simulateVitals(pet, 1);
    }

    // Each call lasts 600 seconds and then counts as a mistake. The next call comes 1200 seconds
    // after that, matching the hunger threshold: 601 + 1200 = 1801.
    expect(heard).toEqual([
      [1, "care.call.started"],
      [601, "care.mistake"],
      [601, "care.call.ended"],
      [1801, "care.call.started"],
      [2401, "care.mistake"],
      [2401, "care.call.ended"],
    ]);
    expect(pet).toMatchObject({ careScore: 30, careMistakes: 2, conditionHearts: 2, isCalling: false });
  });
});
