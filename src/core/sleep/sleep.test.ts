/*
 * Runs the sleep rules on whole test pets, from bedtime and waking to the repair of saved fields
 * and catching up after an absence. Pets from `sleeper` have a manual clock. The seconds passed to
 * `checkTimeEvents` run down the sleep timers without moving the hour, so a test writes
 * `_ageTimer` to reach another time of day. The cases built by `leave` use real dates instead, and
 * `catchUpSleepOffline` works out the hour for each step.
 */
import { describe, expect, it } from "vitest";
import type { SleepFields, VitalFields } from "../../data/pet-fields";
import { inheritOnEvolution } from "../evolution/successors";
import { TEST_NOON, testEnvironment, testPet } from "../testing";
import { advanceSleep, isNaturalSleepTime, normalizeSleep, sleepScheduleOf } from "./sleep";
import { checkTimeEvents, scheduleSleep } from "./sleep-actions";
import { catchUpSleepOffline, recoverEnergyWhileAsleep } from "./sleep-recovery";

const HOUR = 3600;

/** A pet with a manual clock set to the given hour. */
function sleeper(hour: number, state: Partial<SleepFields & VitalFields> = {}, sleepTime?: number | null) {
  const pet = testPet("Brindle", { state: { gameClockMode: "manual", _ageTimer: hour * HOUR, ...state } });
  // Leaving out `sleepTime` keeps the pet's own bedtime, whereas null is written through and means
  // that it never goes to bed by itself.
  return Object.assign(pet, sleepTime === undefined ? {} : { sleepTime });
}

describe("the natural night", () => {
  // With waking at 6, bedtime 21 gives a window that wraps past midnight, while bedtime 2 gives a
  // plain range. Equal hours make an empty window, not a full day.
  it.each([
    [21, 20, false],
    [21, 21, true],
    [21, 5, true],
    [21, 6, false],
    [2, 1, false],
    [2, 3, true],
    [6, 6, false],
    [null, 23, false],
  ])("of a species that sleeps at %s includes hour %d: %s", (sleepTime, hour, expected) => {
    expect(isNaturalSleepTime(sleeper(0, {}, sleepTime), hour)).toBe(expected);
  });

  it("starts at 20:00 by default, and ends later on the crossover device", () => {
    const pet = sleeper(0);
    pet.sleepTime = undefined;
    expect(sleepScheduleOf(pet)).toEqual({ sleepHour: 20, wakeHour: 6 });
    pet.rosterId = "zurgo-1";
    expect(sleepScheduleOf(pet).wakeHour).toBe(8);
  });
});

describe("going to bed and getting up", () => {
  it.each(["PLAY", "BATTLE"] as const)("postpones bedtime until %s is over", (screen) => {
    const pet = Object.assign(sleeper(22, { sleepMode: "automatic" }), { screen });
    checkTimeEvents(pet, 1);
    expect(pet.lightsOn).toBe(true);
    Object.assign(pet, { screen: "GAME" });
    checkTimeEvents(pet, 1);
    expect(pet.lightsOn).toBe(false);
  });

  it("happens automatically, with the lights off shortly before sleep", () => {
    const pet = sleeper(22, {}, 22);
    const signals: unknown[] = [];
    // `sleep.started` carries a kind but no reason, so the fallback lets one list show all four
    // events.
    pet.onTutorialSignal = (name, payload) => signals.push([name, payload.reason ?? payload.kind]);

    checkTimeEvents(pet, 1);
    expect(pet).toMatchObject({ isSleeping: false, lightsOn: false });
    checkTimeEvents(pet, 4);
    expect(pet).toMatchObject({ isSleeping: true, currentAction: "SLEEPING" });
    pet._ageTimer = 6 * HOUR;
    checkTimeEvents(pet, 1);
    expect(pet).toMatchObject({ isSleeping: false, lightsOn: true, sleepDisturbances: 0 });
    expect(signals).toEqual([
      ["lights.changed", "natural_schedule"],
      ["sleep.started", "natural"],
      ["sleep.ended", "natural_wake"],
      ["lights.changed", "natural_wake"],
    ]);
  });

  it("waits until a training is over", () => {
    const pet = sleeper(20);
    pet.screen = "TRAINING_EASY";
    checkTimeEvents(pet, 1);
    expect(pet.lightsOn).toBe(true);

    pet.screen = "GAME";
    // A transition towards a training screen already counts as training, so bedtime must wait even
    // though `screen` is "GAME".
    pet.startTransition("TRAINING_SELECT");
    checkTimeEvents(pet, 1);
    expect(pet.lightsOn).toBe(true);

    pet.transitionTarget = null;
    checkTimeEvents(pet, 1);
    expect(pet.lightsOn).toBe(false);
  });

  it("waits an hour for a pet that has hatched at night", () => {
    const pet = sleeper(21);
    inheritOnEvolution(pet, testPet("Mossegg", { state: { gameClockMode: "manual", _ageTimer: 21 * HOUR } }));
    // The hour is held in `wakeUpTimer`: 3599 seconds leave 1, and the next second brings it to 0.
    // It is reduced before the bedtime check, so that same call turns off the lights.
    checkTimeEvents(pet, HOUR - 1);
    expect(pet.lightsOn).toBe(true);
    checkTimeEvents(pet, 1);
    expect(pet.lightsOn).toBe(false);
  });

  it("is left to the player in manual mode", () => {
    const pet = sleeper(23, { sleepMode: "manual" });
    checkTimeEvents(pet, HOUR);
    expect(pet.lightsOn).toBe(true);
    expect(scheduleSleep(pet)).toBe(true);
    checkTimeEvents(pet, 4);
    expect(pet.isSleeping).toBe(true);
  });

  it("refuses a nap at full energy, and ends one when energy is full", () => {
    const pet = sleeper(12);
    expect(scheduleSleep(pet)).toBe(false);
    expect(pet).toMatchObject({ lightsOn: true, currentAction: "ANGRY" });

    pet.energy = 19;
    expect(scheduleSleep(pet)).toBe(true);
    // Asking again while the pet is settling down changes nothing but still reports success.
    expect(scheduleSleep(pet)).toBe(true);
    advanceSleep(pet, 4);
    expect(pet).toMatchObject({ isSleeping: true, _sleepKind: "nap" });
    // The missing point takes 1080 seconds at this capacity. After 1079 there is no whole point
    // yet; one more second fills the energy to 20, and since noon is outside the night, the nap
    // ends.
    expect(recoverEnergyWhileAsleep(pet, 1079)).toBe(false);
    expect(recoverEnergyWhileAsleep(pet, 1)).toBe(true);
    expect(pet).toMatchObject({ isSleeping: false, energy: 20 });
  });
});

describe("being woken", () => {
  it("disturbs only at night, and keeps the pet up for an hour", () => {
    const night = sleeper(23, { isSleeping: true, lightsOn: false, _sleepKind: "natural" });
    expect(night.prepareForUserAction()).toBe(true);
    expect(night.sleepDisturbances).toBe(1);
    // The score starts at 50 and a disturbance costs 5 to 10 points.
    expect(night.careScore).toBeGreaterThanOrEqual(40);
    expect(night.careScore).toBeLessThanOrEqual(45);
    checkTimeEvents(night, HOUR - 1);
    expect(night.lightsOn).toBe(true);
    checkTimeEvents(night, 1);
    expect(night.lightsOn).toBe(false);

    // Neither counts as a disturbance: the first pet was only preparing to sleep, and the second
    // was napping outside its night.
    const cancelled = sleeper(23, { lightsOn: false, _sleepPendingTimer: 2 });
    expect(cancelled.prepareForUserAction()).toBe(true);
    const nap = sleeper(12, { isSleeping: true, lightsOn: false, _sleepKind: "nap" });
    expect(nap.prepareForUserAction()).toBe(true);
    for (const pet of [cancelled, nap]) expect(pet).toMatchObject({ sleepDisturbances: 0, careScore: 50 });
    expect(nap.prepareForUserAction()).toBe(false);
  });
});

describe("sleep of an older save", () => {
  // An old version number makes daytime sleep stale, but at midnight the pet stays asleep and its
  // nap becomes natural. A missing kind is stale only in automatic mode, so the manual pet sleeps
  // on.
  it.each([
    ["at noon", 12, { _sleepAuthorityVersion: 1 }, false, null],
    ["at midnight", 0, { _sleepAuthorityVersion: 1 }, true, "natural"],
    [
      "without a sleep kind at noon, in manual mode",
      12,
      { _sleepKind: null, sleepMode: "manual" },
      true,
      "nap",
    ],
  ] as const)("%s", (_case, hour, state, isSleeping, kind) => {
    const pet = sleeper(hour, { isSleeping: true, lightsOn: true, _sleepKind: "nap", ...state });
    normalizeSleep(pet);
    expect(pet).toMatchObject({
      isSleeping,
      lightsOn: !isSleeping,
      _sleepKind: kind,
      _sleepAuthorityVersion: 2,
    });
  });
});

describe("a pet left alone", () => {
  const evening = new Date(2026, 3, 15, 20).getTime();
  const leave = (hours: number, from = evening, state: Partial<SleepFields> = {}) => {
    const environment = testEnvironment({ now: from });
    const pet = testPet("Brindle", { environment, state: { energy: 10, ...state } });
    expect(catchUpSleepOffline(pet, from, from + hours * HOUR * 1000)).toBe(true);
    return pet;
  };

  it("has slept and recovered when the player is back", () => {
    expect(leave(8)).toMatchObject({ energy: 20, isSleeping: true, _sleepKind: "natural", age: 1 });
    // Eight hours are 28,800 seconds, less the 4 spent preparing with the lights off.
    expect(leave(8)._sleepEnergyTotalSeconds).toBeCloseTo(28_796, 6);
    expect(leave(10)).toMatchObject({ isSleeping: false, lightsOn: true });
    expect(leave(2, TEST_NOON)).toMatchObject({ energy: 10, isSleeping: false, age: 0 });
  });

  it("sleeps in the player's time zone, not the server's", () => {
    // `getTimezoneOffset` counts minutes behind UTC, so adding 480 makes it noon for the player.
    // Seven hours later it is 19:00, before bedtime and on the same day.
    const eightHoursBehind = new Date(evening).getTimezoneOffset() + 480;
    const pet = leave(7, evening, { _playerTimezoneOffsetMinutes: eightHoursBehind });
    expect(pet).toMatchObject({ energy: 10, isSleeping: false, age: 0 });
  });

  it("catches up on years quickly, and ages by its own clock", () => {
    const pet = sleeper(20, { age: 3 });
    pet.energy = 0;
    const start = performance.now();
    // Of the 3000 days, 2992 are skipped and only added to the age; the last 8 days and the extra
    // hour are simulated. That gives 3 + 2992 + 8 = 3003, and the clock goes from 20:00 to 21:00.
    catchUpSleepOffline(pet, 0, 3000 * 24 * HOUR * 1000 + HOUR * 1000);
    expect(performance.now() - start).toBeLessThan(500);
    expect(pet).toMatchObject({ age: 3003, energy: 20, isSleeping: true });
    expect(pet.getGameTime()).toBe("21:00");
  });
});
