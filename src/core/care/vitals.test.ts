/*
 * Steps the vitals second by second and checks when calls, lost hearts and death occur. Most tests
 * start just before a limit or run up to it, then take one more step to prove the exact second.
 * Those that must keep hearts from dropping use a training screen. Random results are fixed where
 * a test compares exact scores, by queueing draws in the test environment.
 */
import { describe, expect, it } from "vitest";
import { testEnvironment, testPet } from "../testing";
import type { VPet } from "../vpet";
import { beInjured } from "./droppings";
import { simulateVitals } from "./vitals";

/** Runs only the vitals, in one-second steps, and returns each signal with the second it was emitted. */
function live(pet: VPet, seconds: number): [second: number, signal: string][] {
  const signals: [number, string][] = [];
  let second = 0;
  pet.onTutorialSignal = (name) => signals.push([second, name]);
  // The counter goes up before the step, so a signal from the very first step is reported as
  // second 1.
  while (second < seconds) {
    second += 1;
    simulateVitals(pet, 1);
  }
  return signals;
}

describe("care calls", () => {
  it("repeat while ignored, and each missed call is a care mistake", () => {
    const pet = testPet("Brindle", {
      state: { hunger: 0, _nextHungerDropThreshold: 1200, screen: "TRAINING_SELECT" },
    });
    // A call goes unanswered for 600 seconds, from 1 to 601, then counts as a mistake. The next
    // begins 1200 seconds later, at 1801, and is missed at 2401.
    expect(live(pet, 2401)).toEqual([
      [1, "care.call.started"],
      [601, "care.mistake"],
      [601, "care.call.ended"],
      [1801, "care.call.started"],
      [2401, "care.mistake"],
      [2401, "care.call.ended"],
    ]);
    expect(pet).toMatchObject({ careScore: 30, careMistakes: 2, conditionHearts: 2, isCalling: false });
  });

  it("from a sleeping pet are only about the light, once a night", () => {
    const pet = testPet("Brindle", { state: { hunger: 0, isSleeping: true, lightsOn: true } });
    // 9000 seconds would hold five of the 1800-second rounds of an awake pet, yet there is one
    // call, and empty hunger adds none.
    const signals = live(pet, 9000).map(([, signal]) => signal);
    expect(signals).toEqual(["care.call.started", "care.mistake", "care.call.ended"]);
  });

  it("record simultaneous mistakes in a fixed order", () => {
    const pet = testPet("Brindle", { state: { hunger: 0, strength: 0 } });
    const reasons: unknown[] = [];
    // The start of a call carries a list of reasons, whereas each mistake carries a single one.
    pet.onTutorialSignal = (_name, payload) => reasons.push(payload.reasons ?? payload.reason);
    for (let second = 0; second < 601; second += 1) simulateVitals(pet, 1);
    expect(reasons.slice(0, 3)).toEqual([["hunger", "strength"], "hunger", "strength"]);
  });
});

describe("lost hearts", () => {
  it("cost more care score when few are left or the pet is overweight", () => {
    // Draws: next threshold, random care change (0), cost of the lost heart (3), no sickness.
    const draws = [0, 0.5, 0.5, 0.5];
    const lose = (state: Partial<VPet>) => {
      const environment = testEnvironment();
      const pet = testPet("Brindle", { environment, state: { _nextHungerDropThreshold: 900, ...state } });
      // One second below the threshold of 900, so the single step that follows drops the heart.
      pet._heartDropTimers.hunger = 899;
      // Queued once the pet exists, so that building it cannot use up these draws.
      environment.draw(...draws);
      simulateVitals(pet, 1);
      return [pet.hunger, pet.careScore];
    };
    // The score starts at 50. The ordinary loss costs 3, being overweight raises it to 5, losing
    // the last heart costs 20, and having none left costs 8.
    expect(lose({ hunger: 3 })).toEqual([2, 47]);
    expect(lose({ hunger: 3, weight: 21 })).toEqual([2, 45]);
    expect(lose({ hunger: 1 })).toEqual([0, 30]);
    expect(lose({ hunger: 0 })).toEqual([0, 42]);
    expect(lose({ hunger: 3, isSleeping: true, lightsOn: false })).toEqual([3, 50]);
  });

  it("drop four times as fast at young stages", () => {
    const secondsToLose = (species: string) => {
      // Both species get the same threshold of 1000, so the difference, 1000 / 4 = 250, comes from
      // the stage alone.
      const pet = testPet(species, { state: { _nextHungerDropThreshold: 1000 } });
      let seconds = 0;
      while (pet.hunger === 2) {
        simulateVitals(pet, 1);
        seconds += 1;
      }
      return seconds;
    };
    expect([secondsToLose("Pimble"), secondsToLose("Brindle")]).toEqual([250, 1000]);
  });

  it("reroll a stored threshold that is out of range", () => {
    const pet = testPet("Brindle", { state: { _nextHungerDropThreshold: 2500 } });
    simulateVitals(pet, 1);
    expect(pet._nextHungerDropThreshold).toBeLessThan(1800);
  });
});

describe("death", () => {
  // The sick pet starts at 100 so that illness kills it first. Neglect takes at most 10 points per
  // 1200 seconds, so zero comes after 12,000 seconds at the earliest, and death from zero care not
  // before 22,800.
  it.each([
    ["a care score of zero", { careScore: 0 }, 10_800],
    ["an untreated illness", { isSick: true, careScore: 100 }, 21_600],
    ["the fifteenth injury", { injuryCount: 15 }, 1],
  ])("follows %s", (_case, state, seconds) => {
    // Hearts do not drop on a training screen, so nothing else interferes.
    const pet = testPet("Brindle", { state: { ...state, screen: "TRAINING_SELECT" } });
    // For the fifteenth injury this runs no step at all: injuries are checked only within a step.
    live(pet, seconds - 1);
    expect(pet.isDead).toBe(false);
    simulateVitals(pet, 1);
    expect(pet).toMatchObject({ isDead: true, screen: "GAME", currentAction: "DEAD" });
  });

  it("does not count the time of a cured sickness towards the next one", () => {
    const pet = testPet("Brindle", { state: { isSick: true, careScore: 100, screen: "TRAINING_SELECT" } });
    live(pet, 21_000);
    pet.heal();
    // A second in good health lets checkDeathTimers put the sickness timer back to 0. Carried
    // over, 21,000 + 1000 would exceed the limit of 21,600.
    live(pet, 1);
    beInjured(pet);
    live(pet, 1000);
    expect(pet).toMatchObject({ isDead: false, _sickTimer: 1000 });
  });

  it("leaves a trait for the next egg after a long life", () => {
    const pet = testPet("Brindle", { roster: { id: "gilov-xa" }, state: { evolvedTime: 3 * 86_400 } });
    pet.die();
    expect(pet.gilovTraitedEgg).toBe(true);
  });

  it("stops all vitals", () => {
    const pet = testPet("Brindle", {
      state: { poopCount: 3, poopAnimationTimer: 0.5, isCleaning: true, waveX: 20, hunger: 0 },
    });
    pet.startTransition("TRAINING_SELECT");
    pet.die();
    // Long enough to pass the limits for calls, illness and zero care, had any timer still been
    // running.
    live(pet, 40_000);
    expect(pet).toMatchObject({
      poopCount: 0,
      poopAnimationTimer: 0,
      isSick: false,
      isCleaning: false,
      transitionDirection: 0,
      careMistakes: 0,
    });
  });
});

it("starves on the crossover device, where a low care score alone does not kill", () => {
  const pet = testPet("Brindle", {
    roster: { deviceType: "zurgo" },
    state: { hunger: 0, careScore: 0, screen: "TRAINING_SELECT" },
  });
  // One second short of twelve hours. The care score has been zero four times as long as an
  // ordinary pet would survive.
  live(pet, 43_199);
  expect(pet.isDead).toBe(false);
  live(pet, 1);
  expect(pet.isDead).toBe(true);
});
