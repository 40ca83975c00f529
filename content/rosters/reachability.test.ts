/*
 * Checks the predictions of reachability.ts against pets that live through the care code. The
 * first test runs every care action on one pet per device line and stage, then compares the
 * counters that rose with those that countersOf lists. The second leaves a well-fed pet alone for
 * a whole stage and compares its care mistakes with limitsInTime. Both take their pets from the
 * same map of examples, which grows with the canonical rosters.
 */
import { expect, it } from "vitest";
import { applyFeedMeat } from "../../src/core/care/care";
import { countCareMistake, updateCareCalls } from "../../src/core/care/care-calls";
import { applyHeartDrop } from "../../src/core/care/heart-drop";
import { evolutionSecondsOf } from "../../src/core/evolution/timing";
import { wakeUp } from "../../src/core/sleep/sleep";
import { testEnvironment } from "../../src/core/testing";
import { applyTrainingResult } from "../../src/core/training/gains";
import { openTraining } from "../../src/core/training/start";
import { VPet } from "../../src/core/vpet";
import { canonicalRosters } from "../../src/data/built-in/canonical-rosters";
import { FULL_HEARTS, OVERFEED_LIMIT } from "../../src/data/pet-fields";
import type { RosterRecord, SpeciesEntry } from "../../src/data/rosters";
import { countersOf, limitsInTime } from "./reachability";

/** What a player can do to the counters at home. */
const CARE: readonly ((pet: VPet) => void)[] = [
  countCareMistake,
  (pet) => {
    pet.hunger = FULL_HEARTS;
    for (let meal = 0; meal < OVERFEED_LIMIT; meal += 1) applyFeedMeat(pet, Math.random);
  },
  (pet) => {
    // When openTraining declines, no result is applied, so trainingCount and effort do not rise.
    if (openTraining(pet)) applyTrainingResult(pet, "success", Math.random);
  },
  (pet) => {
    pet.setGameClockMode("manual");
    pet.setGameClockTime(2);
    Object.assign(pet, { isSleeping: true, lightsOn: false });
    wakeUp(pet, Math.random);
  },
];
/**
 * Battle counters are absent because nothing in CARE fights. Both sides of the comparison filter
 * this list, so they share its order, which toEqual needs.
 */
const HOME_COUNTERS = ["careMistakes", "trainingCount", "effort", "overfeedCount", "sleepDisturbances"];

/** The first species of every stage on every device line. */
const examples = new Map<string, readonly [RosterRecord, SpeciesEntry]>();
for (const roster of canonicalRosters)
  for (const species of roster.ombrixData) {
    const key = `${roster.deviceType} ${species.stage}`;
    if (species.stage > 0 && !examples.has(key)) examples.set(key, [roster, species]);
  }

it("knows which counters care moves, on every device line and at every stage", () => {
  for (const [key, [roster, species]] of examples) {
    const pet = new VPet(species, roster.ombrixData, roster.questsData, roster, testEnvironment());
    // At its highest difficulty, one training is a whole heart of effort.
    Object.assign(pet, { trainingDifficulty: 2, effort: 0 });
    for (const act of CARE) act(pet);
    const moved = HOME_COUNTERS.filter((field) => Reflect.get(pet, field) > 0);
    const known = countersOf(roster, species).map(({ field }) => String(field));
    expect(
      HOME_COUNTERS.filter((field) => known.includes(field)),
      key,
    ).toEqual(moved);
  }
});

it("knows how many care mistakes a young pet has time for, on every device line", () => {
  // Just below 1, the upper end of what Math.random can return, because limitsInTime assumes that
  // hearts last their longest.
  const slowest = () => 1 - Number.EPSILON;
  const stepSeconds = 10;
  const young = [...examples].filter(([, [, { stage }]]) => stage <= 3);
  for (const [key, [roster, species]] of young) {
    const environment = { ...testEnvironment(), random: slowest };
    const pet = new VPet(species, roster.ombrixData, roster.questsData, roster, environment);
    pet.strength = FULL_HEARTS;
    // Hunger is fed up rather than assigned, so that the effects of the meals count too;
    // limitsInTime adds LONG_MEAL_SECONDS for them on the colour line.
    while (pet.hunger < FULL_HEARTS) applyFeedMeat(pet, slowest);
    for (let left = evolutionSecondsOf(species); left > 0; left -= stepSeconds) {
      updateCareCalls(pet, stepSeconds, "open");
      applyHeartDrop(pet, stepSeconds, "open");
    }
    // The limit has to match exactly: one that is too generous fails as well as one that is too
    // strict.
    expect(limitsInTime(roster, species).careMistakes, key).toBe(pet.careMistakes);
  }
});
