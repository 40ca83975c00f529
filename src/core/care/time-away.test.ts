/*
 * Checks what a long absence does to a pet, both when the page was closed (liveTimeAway over a gap
 * that starts at TEST_NOON) and when it stayed open with nobody there (minute steps with
 * isUnattended set). Neglect may empty the pet's hearts and make it sick, but may not kill it
 * before the player is back. After that the normal vitals run on, and the tests measure how long
 * the pet still lives.
 */
import { expect, it } from "vitest";
import { tickCrossoverDevice } from "../device-lines/crossover-device";
import { getEligibleEvolutionCandidates } from "../evolution/selection";
import { TEST_NOON, testPet } from "../testing";
import type { VPet } from "../vpet";
import { advanceDropping } from "./droppings";
import { liveTimeAway } from "./time-away";
import { simulateVitals } from "./vitals";

const HOUR = 3600;

function after(hours: number, pet = testPet("Brindle")) {
  liveTimeAway(pet, TEST_NOON, TEST_NOON + hours * HOUR * 1000);
  return pet;
}

it("loses a heart every one to four hours, and none the moment the player returns", () => {
  const full = () => Object.assign(testPet("Brindle"), { hunger: 4, strength: 4 });
  const pet = after(0.9, full());
  // One ordinary second after the return must not cost a heart. It also leaves evolvedTime at
  // 3240, since simulateVitals does not advance that field.
  simulateVitals(pet, 1);
  expect(pet).toMatchObject({ hunger: 4, strength: 4, evolvedTime: 0.9 * HOUR });
  expect(after(4.1, full()).hunger).toBeLessThan(4);
});

/**
 * Has to clear isUnattended at the end, so that the seconds simulated afterwards count as watched
 * time.
 */
function leftOpenFor(hours: number, pet: VPet) {
  pet.isUnattended = true;
  for (let minute = 0; minute < hours * 60; minute += 1) {
    simulateVitals(pet, 60);
    tickCrossoverDevice(pet, 60);
    advanceDropping(pet, 60);
  }
  pet.isUnattended = false;
}

const NEGLECTED: [string, object][] = [
  ["an ordinary pet", {}],
  ["a pet with many injuries", { injuryCount: 14 }],
  ["an old crossover-device pet", { stage: 6, rosterSettings: { deviceType: "zurgo" } }],
];

function expectOneHourLeft(pet: VPet): void {
  // Surviving 3599 seconds and dying on the next one pins the remainder exactly. For an illness
  // that kills after 21,600 seconds, the timer can therefore stand at 18,000 at most.
  simulateVitals(pet, HOUR - 1);
  tickCrossoverDevice(pet, HOUR - 1);
  expect(pet.isDead).toBe(false);
  simulateVitals(pet, 1);
  expect(pet.isDead).toBe(true);
}

it.each(NEGLECTED)("%s has one hour left after a year", (_, fields) => {
  const pet = Object.assign(testPet("Brindle"), fields);
  after(365 * 24, pet);
  expect(pet).toMatchObject({ isSick: true, hunger: 0, age: 365, _pendingProgressionEvents: [] });
  expectOneHourLeft(pet);
});

it.each([...NEGLECTED, ["a pet that was about to die", { isSick: true, _sickTimer: 6 * HOUR - 60 }]])(
  "%s has one hour left after two days on an open page",
  (_, fields) => {
    // The helper runs no code here that sets evolvedTime, so the 48 hours are filled in
    // beforehand.
    const pet = Object.assign(testPet("Brindle"), { evolvedTime: 48 * HOUR, ...fields });
    leftOpenFor(48, pet);
    expect(pet).toMatchObject({ isDead: false, isSick: true, hunger: 0 });
    expectOneHourLeft(pet);
  },
);

it.each([
  ["keeps its route", {}, "Gallowan"],
  ["keeps the fallback if that was open", { trainingCount: 15 }, "Slouch"],
  ["that the player starts does not", { evolutionMode: "manual" as const }, "Fenwick"],
])("an evolution that falls due meanwhile %s", (_, fields, target) => {
  // Readiness comes one hour into the 72, which leaves 71 hours of neglect after it.
  const identity = { verified: true, evolutionReadyAt: new Date(TEST_NOON + HOUR * 1000).toISOString() };
  const pet = Object.assign(testPet("Brindle"), {
    hunger: 0,
    trainingCount: 16,
    _serverCompetitiveIdentity: identity,
    requiresServerEvolutionAuthorization: true,
    ...fields,
  });
  after(72, pet);
  // The hearts stay empty: when the route is restored, only the fields that decide it are put
  // back.
  expect(pet.hunger + pet.strength).toBe(0);
  expect(getEligibleEvolutionCandidates(pet)).toEqual([target]);
});

it("gives no time back to a pet that was already closer to death", () => {
  // One minute short of the 21,600 seconds. The timer has to come back unchanged, neither advanced
  // nor lowered to leave an hour.
  const pet = Object.assign(testPet("Brindle"), { isSick: true, _sickTimer: 6 * HOUR - 60 });
  expect(after(24, pet)).toMatchObject({ isDead: false, _sickTimer: 6 * HOUR - 60 });
});
