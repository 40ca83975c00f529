/*
 * Checks how fades, actions, sounds, feedback texts and the random walk behave when a pet is
 * driven through its updates. Most tests advance time with `pass` in frames of a twentieth of a
 * second, which keeps walking out of the result. The walking test does the opposite and lets only
 * movement time pass.
 */
import { describe, expect, it } from "vitest";
import { beInjured } from "../care/droppings";
import { feedMeat, feedProtein } from "../care/player-care";
import { testEnvironment, testPet } from "../testing";
import { triggerHappyState } from "./actions";

/** Advances time frame by frame, without walking. */
function pass(pet: ReturnType<typeof testPet>, seconds: number): void {
  for (let frame = 0; frame < seconds * 20; frame += 1) pet.update(0.05, { movementDeltaSeconds: 0 });
}

describe("a screen fade", () => {
  it("changes the screen after half a second and ends after another", () => {
    const pet = testPet();
    pet.startTransition("STATUS");
    // Each frame adds 0.05 × 2 = 0.1 to the alpha, so eight frames bring it to about 0.8, before
    // the switch.
    pass(pet, 0.4);
    // Ignored, because the fade-out is still running; STATUS remains the target.
    pet.startTransition("PLAY");
    expect(pet.screen).toBe("GAME");
    // Ten additions of 0.1 end just below 1 in floating point, so the switch comes on the eleventh
    // frame. That is why this is 0.15 and not 0.1; the way back needs eleven frames as well.
    pass(pet, 0.15);
    expect([pet.screen, pet.transitionDirection]).toEqual(["STATUS", -1]);
    pass(pet, 0.55);
    expect([pet.transitionDirection, pet.transitionTarget]).toEqual([0, null]);
  });

  it("reverses from its current alpha when another screen is requested during the fade-in", () => {
    const pet = testPet();
    Object.assign(pet, { transitionDirection: -1, transitionAlpha: 0.4, transitionTarget: "STATUS" });
    pet.startTransition("STATUS");
    expect(pet.transitionDirection).toBe(-1);
    pet.startTransition("PLAY");
    expect(pet).toMatchObject({ transitionDirection: 1, transitionAlpha: 0.4, transitionTarget: "PLAY" });
  });
});

describe("an action", () => {
  it("centers the pet, except for walking and in battles", () => {
    const pet = testPet("Brindle", { state: { x: 7 } });
    pet.playAction("WALKING");
    expect(pet.x).toBe(7);
    pet.screen = "BATTLE";
    pet.playAction("HAPPY");
    expect(pet.x).toBe(7);
    pet.screen = "GAME";
    pet.playAction("HAPPY");
    // The centered position is (96 − 32) / 2 = 32.
    expect(pet.x).toBe(32);
  });

  it("leaves the last animation playing when it has none of its own", () => {
    const pet = testPet();
    pet.playAction("EVOLVING");
    expect([pet.currentAction, pet.currentAnimation?.name]).toEqual(["EVOLVING", "walking"]);
  });

  it("ends with its animation: eating leads to happy, and happy to walking", () => {
    const pet = testPet();
    feedProtein(pet);
    const seen = new Set<string>();
    // These ten seconds leave ample room: eating takes 8 × 0.3 = 2.4 seconds and the happy
    // reaction 4 × 0.5 = 2.
    for (let frame = 0; frame < 200; frame += 1) {
      pass(pet, 0.05);
      seen.add(pet.currentAction);
    }
    // A set keeps the order of insertion, so this also checks the order in which the actions first
    // appeared.
    expect([...seen]).toEqual(["EATING", "HAPPY", "WALKING"]);
    expect(pet.foodType).toBeNull();
    const sounds = pet.drainSoundQueue();
    expect(sounds.filter((id) => id === "Byte")).toHaveLength(8);
    expect(sounds.at(-1)).toBe("Happy");
  });

  it("finishes before the sick animation starts", () => {
    const pet = testPet("Brindle", { state: { hunger: 2 } });
    feedMeat(pet);
    beInjured(pet);
    pass(pet, 1);
    expect(pet.currentAction).toBe("EATING");
    // Six seconds have now passed, enough for the eating and the happy reaction that follows it
    // even in a sick pet.
    pass(pet, 5);
    expect(pet.currentAction).toBe("SICK");
  });

  it("stays TRAINING for a sick pet on a training screen", () => {
    const pet = testPet("Brindle", { state: { isSick: true } });
    pet.startTransition("TRAINING_EASY");
    // Twelve frames reach past the switch on the eleventh, where `checkState` picks the action for
    // the new screen.
    pass(pet, 0.6);
    expect([pet.screen, pet.currentAction]).toEqual(["TRAINING_EASY", "TRAINING"]);
  });
});

it("skips the happy reaction in the dark unless allowLightsOff is set", () => {
  const pet = testPet("Brindle", { state: { lightsOn: false } });
  expect(triggerHappyState(pet)).toBe(false);
  expect(triggerHappyState(pet, null, { allowLightsOff: true })).toBe(true);
  // The first call returned before queueing anything, and the second was given `null` as its
  // sound.
  expect(pet.drainSoundQueue()).toEqual([]);
});

it("drains each sound once, including one set only in soundToPlay", () => {
  const pet = testPet();
  pet.queueSound("Heal");
  pet.queueSound("Heal");
  // Bypasses `queueSound`, so "Call" is missing from the queue and draining appends it at the end.
  pet.soundToPlay = "Call";
  expect(pet.drainSoundQueue()).toEqual(["Heal", "Heal", "Call"]);
  expect(pet.drainSoundQueue()).toEqual([]);
});

it("shows a feedback text for a while, with a sound", () => {
  const environment = testEnvironment({ now: 1000 });
  const pet = testPet("Brindle", { environment });
  pet.showMenuFeedback("NO_ENERGY");
  expect(pet).toMatchObject({ menuFeedback: "NO_ENERGY", menuFeedbackUntil: 1650 });
  expect(pet.drainSoundQueue()).toEqual(["Event"]);
});

it("keeps clear of the droppings at the right edge", () => {
  const pet = testPet("Brindle", { state: { poopCount: 4, flip: false } });
  let farthest = 0;
  for (let step = 0; step < 2000; step += 1) {
    // No time passes for the pet itself, while half a second of movement gives exactly one step.
    pet.update(0, { movementDeltaSeconds: 0.5 });
    farthest = Math.max(farthest, pet.x);
    expect(pet.x).toBeGreaterThanOrEqual(0);
  }
  // Four droppings block two cells of 9 × 2 = 18 pixels each, which leaves 28 as the limit.
  // Equality shows that the pet reached it and never went beyond.
  expect(farthest).toBe(96 - 32 - 36);
});
