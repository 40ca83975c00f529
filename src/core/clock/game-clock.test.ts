/*
 * Checks how the pet's clock follows device time or a manually set time, and when a midnight adds
 * a day to its age. Device time is passed to `syncGameClock` or set in the test environment, so no
 * test waits for real time.
 */
import { describe, expect, it } from "vitest";
import { testEnvironment, testPet } from "../testing";
import type { VPet } from "../vpet";
import { advanceGameClock, syncGameClock } from "./game-clock";

/**
 * Months count from zero, so 3 is April; the times are local.
 */
const at = (day: number, hour: number, minute = 0) => new Date(2026, 3, day, hour, minute).getTime();

/** Ticks like the frame loop, which first syncs the clock to the start of the elapsed time. */
function pass(pet: VPet, from: number, to: number): void {
  syncGameClock(pet, from);
  pet.update((to - from) / 1000);
}

describe("a clock that follows the device", () => {
  it("ends every step at the device's time and counts each midnight once", () => {
    const pet = testPet("Oracan", {
      environment: testEnvironment({ now: at(15, 13) }),
      state: { timeToEvolve: Number.POSITIVE_INFINITY },
    });
    pass(pet, at(15, 13), at(15, 19));
    expect([pet.age, pet.getGameTime(), pet.lightsOn]).toEqual([0, "19:00", true]);
    // Crosses the midnights that begin the 16th, 17th and 18th, hence an age of 3 from a single
    // step.
    pass(pet, at(15, 19), at(18, 1));
    expect([pet.age, pet.getGameTime()]).toEqual([3, "01:00"]);
    pass(pet, at(18, 1), at(18, 2));
    expect(pet.age).toBe(3);
  });

  it("counts a midnight between two ticks, unless the pet is paused or dead", () => {
    const pet = testPet("Brindle", { environment: testEnvironment({ now: at(15, 23, 59) }) });
    syncGameClock(pet, at(16, 0, 1));
    expect(pet.age).toBe(1);
    pet.isPaused = true;
    syncGameClock(pet, at(17, 0, 1));
    pet.isPaused = false;
    pet.die();
    // Neither the midnight passed while paused nor those after death may count, so the age stays
    // 1.
    pass(pet, at(17, 0, 2), at(18, 1));
    syncGameClock(pet, at(19, 1));
    expect(pet.age).toBe(1);
  });

  it("does not count a loaded pet's days again", () => {
    const pet = testPet("Brindle", { environment: testEnvironment({ now: at(15, 13) }) });
    pet.fromState({ age: 4 });
    // Two midnights have passed since the 15th, but the restored age must stay 4.
    syncGameClock(pet, at(17, 13));
    expect(pet.age).toBe(4);
  });
});

it("ages the pet at midnight without a clock sync", () => {
  for (const gameClockMode of ["device", "manual"] as const) {
    const pet = testPet("Brindle", { state: { gameClockMode, _ageTimer: 86_399.9 } });
    // 86,399.9 + 0.2 passes 86,400 seconds, so the timer wraps to about 0.1.
    advanceGameClock(pet, 0.2);
    expect(pet.age).toBe(1);
    expect(pet._ageTimer).toBeLessThan(0.2);
  }
});

it("keeps a manually set time until switched back to device time", () => {
  const environment = testEnvironment({ now: at(15, 12) });
  const pet = testPet("Brindle", { environment });
  // Each part wraps on its own: -1 becomes 23 and 65 becomes 5, with no hour carried over.
  pet.setGameClockTime(-1, 65);
  expect(pet.getGameTime()).toBe("23:05");
  // The schedule reacts at once: it is bedtime.
  expect(pet.lightsOn).toBe(false);
  expect(syncGameClock(pet)).toBe(false);

  environment.setNow(at(20, 9));
  expect(pet.setGameClockMode("device")).toBe(true);
  expect(pet.setGameClockMode("device")).toBe(false);
  // Switching modes clears the remembered day, so the jump from the 15th to the 20th adds no age.
  expect([pet.age, pet.getGameTime()]).toEqual([0, "09:00"]);
});
