/*
 * Checks the phase changes at 06:00, 16:00 and 19:00, and the effect each phase gives with the
 * lights on and then off.
 */
import { expect, it } from "vitest";
import { testPet } from "../testing";
import { dayPhase, lightsEffect } from "./lights";

it.each([
  ["05:59", "night", "night-lights-on", "none"],
  ["06:00", "day", "none", "day-lights-off"],
  ["16:00", "dusk", "none", "day-lights-off"],
  ["18:59", "dusk", "none", "day-lights-off"],
  ["19:00", "night", "night-lights-on", "none"],
])("at %s it is %s", (time, phase, withLights, inTheDark) => {
  const [hours = 0, minutes = 0] = time.split(":").map(Number);
  // Seconds since midnight: 18:59 becomes 68,340, which is hour 18 and still dusk.
  const pet = testPet("Brindle", { state: { _ageTimer: hours * 3600 + minutes * 60 } });
  expect([dayPhase(pet), lightsEffect(pet)]).toEqual([phase, withLights]);
  pet.lightsOn = false;
  expect(lightsEffect(pet)).toBe(inTheDark);
});
