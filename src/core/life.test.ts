import { expect, it } from "vitest";
import type { PetUpdateResult } from "../data/pet";
import type { GameSignalName } from "../data/signals";
import { findFusionEvolution, SURE_CHANCE } from "./evolution/choice";
import { requirementStateOf, speciesOf } from "./evolution/clock";
import { beginGeneration, continueLife } from "./evolution/successors";
import { type TestEnvironment, testEnvironment, testPet } from "./testing";
import type { VPet } from "./vpet";

const STEP = 20;

/** Eleven days take a second or two, and more on a busy machine. */
const LONG_LIFE_MS = 60_000;
const HOUR = 3600;

/** A creature's record, sent through JSON, makes the same creature again. */
function expectToSurviveSaving(pet: VPet): void {
  const record = JSON.parse(JSON.stringify(pet.toState()));
  const loaded = testPet(pet.name, { environment: testEnvironment({ now: pet.environment.now() }) });
  loaded.fromState(record);
  expect(JSON.parse(JSON.stringify(loaded.toState()))).toEqual(record);
}

/** Lets the creature live on as another species, as the page does. */
function become(pet: VPet, speciesName: string): VPet {
  const next = testPet(speciesName, { environment: pet.environment });
  next.onTutorialSignal = pet.onTutorialSignal;
  continueLife(next, pet);
  return next;
}

/** Lets time pass on every clock; answers with what the tick wants of the page. */
function pass(pet: VPet, seconds: number, environment: TestEnvironment): PetUpdateResult {
  environment.pass(seconds);
  pet.syncGameClock(environment.now() - seconds * 1000);
  return pet.update(seconds);
}

/** Lives in fast time until death; the creature is looked after once a minute, and saved once an hour. */
function live(start: VPet, hours: number, environment: TestEnvironment, care: (pet: VPet) => void): VPet {
  let pet = start;
  for (let second = 0; second < hours * HOUR && !pet.isDead; second += STEP) {
    const result = pass(pet, STEP, environment);
    if (result && "evolve" in result) {
      pet = become(pet, result.evolutionTarget ?? pet.checkEvolutionRequirements() ?? "");
      expectToSurviveSaving(pet);
    }
    if (second % 60 === 0) care(pet);
    if (second % HOUR === 0) expectToSurviveSaving(pet);
  }
  return pet;
}

/** Taps through a whole power training. */
function train(pet: VPet, environment: TestEnvironment): void {
  pet.train();
  pet.handleButtonB();
  do {
    pet.handleButtonB();
    pass(pet, 0.05, environment);
  } while (pet.screen !== "GAME" || pet.transitionDirection !== 0);
}

it("lives from the egg to its death and begins anew, and every hour of it can be saved", {
  timeout: LONG_LIFE_MS,
}, () => {
  const environment = testEnvironment();
  const heard = new Set<GameSignalName>();
  const egg = testPet("Mossegg", { environment });
  egg.onTutorialSignal = (name) => heard.add(name);

  const grown = live(egg, 24, environment, (pet) => {
    if (pet.isSleeping || pet.stage === 0) return;
    if (pet.hunger < 3) pet.feedMeat();
    if (pet.strength < 3) pet.feedProtein();
    if (pet.poopCount > 0) pet.clean();
    if (pet.isSick) pet.heal();
    if (pet.stage === 3 && pet.trainingCount === 4) pet.beInjured();
    if (pet.stage === 3 && pet.trainingCount < 16) train(pet, environment);
  });
  expect(grown).toMatchObject({
    name: "Gallowan",
    age: 1,
    careMistakes: 0,
    isSleeping: false,
    isDead: false,
  });

  const dead = live(grown, 10 * 24, environment, () => {});
  expect(dead).toMatchObject({ isDead: true, currentAction: "DEAD" });
  expect(dead.careMistakes).toBeGreaterThan(0);
  expectToSurviveSaving(dead);
  expect([...heard].sort()).toEqual([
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
  expect(pass(dead, 2, environment)).toBeNull();
  expect(pass(dead, 1, environment)).toEqual({ rebirth: true });
  const reborn = testPet("Mossegg", { environment });
  beginGeneration(reborn, dead);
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
      const target = findFusionEvolution(requirementStateOf(pet), speciesOf(pet), partner, SURE_CHANCE);
      pet.beginEvolutionTarget(target ?? "");
    },
  ],
  ["a story", "Oracan", (pet) => pet.beginEvolutionTarget("Oracan")],
])("evolves by %s into %s", (_way, target, go) => {
  const environment = { ...testEnvironment(), random: () => 0.4 };
  const pet = testPet("Brindle", { environment, state: { evolvedTime: 6 * HOUR - 1 } });
  go(pet);
  expect(live(pet, 0.01, environment, () => {}).name).toBe(target);
});
