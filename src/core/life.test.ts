/*
 * Simulates whole lives against a test clock and checks evolution, death, rebirth and saving on
 * the way. `live` drives the loop: it advances time through `pass`, swaps the pet through
 * `evolveInto` when an update reports an evolution, and calls the care function given by the test.
 * Because evolving makes a new object, a test has to go on with the pet that `live` returns, not
 * with the one it passed in.
 */
import { expect, it } from "vitest";
import type { PetUpdateResult } from "../data/pet";
import type { GameSignal } from "../data/signals";
import { beInjured } from "./care/droppings";
import { feedMeat, feedProtein } from "./care/player-care";
import { ALWAYS_PASS, findFusionEvolution } from "./evolution/choice";
import { getRequirementState, speciesEntryOfPet } from "./evolution/clock";
import { inheritOnEvolution, inheritOnRebirth } from "./evolution/successors";
import { type TestEnvironment, testEnvironment, testPet } from "./testing";
import type { VPet } from "./vpet";

const STEP = 20;

/** Simulating eleven days takes a second or two, and longer on a busy machine. */
const LONG_LIFE_MS = 60_000;
const HOUR = 3600;

/** Asserts that the save record survives a JSON round trip and a reload unchanged. */
function expectToSurviveSaving(pet: VPet): void {
  const record = JSON.parse(JSON.stringify(pet.toState()));
  // The second pet starts at the first one's current time, so no time lies between saving and
  // loading.
  const loaded = testPet(pet.name, { environment: testEnvironment({ now: pet.environment.now() }) });
  loaded.fromState(record);
  expect(JSON.parse(JSON.stringify(loaded.toState()))).toEqual(record);
}

/** Replaces the pet with its evolved form, as the page does. */
function evolveInto(pet: VPet, speciesName: string): VPet {
  const next = testPet(speciesName, { environment: pet.environment });
  next.onTutorialSignal = pet.onTutorialSignal;
  inheritOnEvolution(next, pet);
  return next;
}

/** Advances every clock and returns the tick's result. */
function pass(pet: VPet, seconds: number, environment: TestEnvironment): PetUpdateResult {
  environment.pass(seconds);
  // The clock has already moved, so subtracting the step gives the time before it, in
  // milliseconds.
  pet.syncGameClock(environment.now() - seconds * 1000);
  return pet.update(seconds);
}

/** Fast-forwards for `hours` or until death, calling `care` every minute and checking a save every hour. */
function live(start: VPet, hours: number, environment: TestEnvironment, care: (pet: VPet) => void): VPet {
  let pet = start;
  // The last step may overshoot: 0.01 hours are 36 seconds, which take two steps of 20 and so
  // simulate 40.
  for (let second = 0; second < hours * HOUR && !pet.isDead; second += STEP) {
    const result = pass(pet, STEP, environment);
    if (result && "evolve" in result) {
      pet = evolveInto(pet, result.evolutionTarget ?? pet.checkEvolutionRequirements() ?? "");
      expectToSurviveSaving(pet);
    }
    // This works because 60 and 3600 are multiples of `STEP`: care runs on every third step. With
    // a step of 25, `second` would hit a full minute only every 300 seconds.
    if (second % 60 === 0) care(pet);
    if (second % HOUR === 0) expectToSurviveSaving(pet);
  }
  return pet;
}

/** Taps through a whole power training. */
function train(pet: VPet, environment: TestEnvironment): void {
  pet.train();
  pet.handleButtonB();
  // The screen changes in the middle of a fade, so the loop also waits for direction 0; otherwise
  // it could return while the fade-in is still running.
  do {
    pet.handleButtonB();
    pass(pet, 0.05, environment);
  } while (pet.screen !== "GAME" || pet.transitionDirection !== 0);
}

it("runs from egg to death and rebirth, and can be saved at every hour", {
  timeout: LONG_LIFE_MS,
}, () => {
  const environment = testEnvironment();
  const signals = new Set<GameSignal>();
  const egg = testPet("Mossegg", { environment });
  // `evolveInto` hands this callback on, so one set collects the signals of every form. Repeated
  // signals collapse, and only their presence is compared below.
  egg.onTutorialSignal = (name) => signals.add(name);

  const grown = live(egg, 24, environment, (pet) => {
    if (pet.isSleeping || pet.stage === 0) return;
    if (pet.hunger < 3) feedMeat(pet);
    if (pet.strength < 3) feedProtein(pet);
    if (pet.poopCount > 0) pet.clean();
    if (pet.isSick) pet.heal();
    // Sickness is checked before this line, so an injury dealt here is healed in a later call, a
    // simulated minute on at the earliest.
    if (pet.stage === 3 && pet.trainingCount === 4) beInjured(pet);
    if (pet.stage === 3 && pet.trainingCount < 16) train(pet, environment);
  });
  expect(grown).toMatchObject({
    name: "Gallowan",
    age: 1,
    careMistakes: 0,
    isSleeping: false,
    isDead: false,
  });

  // Without care, ten days are only an upper bound, since `live` stops as soon as the pet is dead.
  const dead = live(grown, 10 * 24, environment, () => {});
  expect(dead).toMatchObject({ isDead: true, currentAction: "DEAD" });
  expect(dead.careMistakes).toBeGreaterThan(0);
  expectToSurviveSaving(dead);
  expect([...signals].sort()).toEqual([
    "care.call.ended",
    "care.call.started",
    "care.cleaned",
    "care.fed",
    "care.healed",
    "care.injured",
    "care.mistake",
    "care.poop",
    "egg.hatched",
    "lights.changed",
    "pet.died",
    "pet.evolution.started",
    "pet.evolved",
    "sleep.ended",
    "sleep.started",
    "training.completed",
    "training.started",
  ]);

  dead.startRebirth();
  // Two seconds are not enough and the third completes the rebirth, which pins its length between
  // these two updates.
  expect(pass(dead, 2, environment)).toBeNull();
  expect(pass(dead, 1, environment)).toEqual({ rebirth: true });
  const reborn = testPet("Mossegg", { environment });
  inheritOnRebirth(reborn, dead);
  expect(reborn).toMatchObject({ stage: 0, isDead: false, age: 0, careMistakes: 0, id: dead.id });
  expectToSurviveSaving(reborn);
  expect(live(reborn, 0.01, environment, () => {}).name).toBe("Pimble");
});

it.each<[way: string, target: string, go: (pet: VPet) => void]>([
  ["luck", "Fenwick", (pet) => Object.assign(pet, { careMistakes: 4 })],
  ["default", "Slouch", () => {}],
  [
    "a partner",
    "Duomane",
    (pet) => {
      const partner = { name: "Fenwick" };
      const target = findFusionEvolution(
        getRequirementState(pet),
        speciesEntryOfPet(pet),
        partner,
        ALWAYS_PASS,
      );
      pet.beginEvolutionTarget(target ?? "");
    },
  ],
  ["a story", "Oracan", (pet) => pet.beginEvolutionTarget("Oracan")],
])("evolves by %s into %s", (_way, target, go) => {
  const environment = { ...testEnvironment(), random: () => 0.4 };
  // Starts at 21599 seconds, one short of six hours, so the first step of 20 seconds carries the
  // pet past that mark.
  const pet = testPet("Brindle", { environment, state: { evolvedTime: 6 * HOUR - 1 } });
  go(pet);
  expect(live(pet, 0.01, environment, () => {}).name).toBe(target);
});
