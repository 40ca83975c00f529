/*
 * Checks the Kelsite meter at the points where a colour fills up or the level changes, then the
 * limits on scoring.
 */
import { expect, it } from "vitest";
import { testPet } from "../testing";
import { cellMeter, cellMeterLabel, scoreKelsites } from "./kelsites";

// One point separates the first two rows: 111 / 8 rounds down to 13 blue cells, while 112 gives 14
// and starts level 2. Level 4 begins at 352 with red only half full.
it.each([
  { points: 111, blue: 13, yellow: 0, red: 0, level: 1, label: "B 13/14" },
  { points: 112, blue: 14, yellow: 0, red: 0, level: 2, label: "B14 Y 0/10" },
  { points: 232, blue: 14, yellow: 10, red: 0, level: 3, label: "B14 Y10 R 0/20" },
  { points: 352, blue: 14, yellow: 10, red: 10, level: 4, label: "B14 Y10 R 10/20" },
  { points: 472, blue: 14, yellow: 10, red: 20, level: 4, label: "B14 Y10 R 20/20" },
])("shows $points points as $label", ({ label, ...meter }) => {
  const pet = { zurgoKelsitePoints: meter.points };
  expect(cellMeter(pet)).toEqual(meter);
  expect(cellMeterLabel(pet)).toBe(label);
});

it("keeps points between 0 and 472, and only on their device line", () => {
  const pointsAfter = (roster: string, points: number, event: "care-mistake" | "encounter-won") => {
    const pet = testPet("Brindle", { roster: { id: roster }, state: { zurgoKelsitePoints: points } });
    scoreKelsites(pet, event);
    return pet.zurgoKelsitePoints;
  };
  // 5 - 8 would be -3 and 470 + 12 would be 482, so both results are clamped.
  expect(pointsAfter("zurgo", 5, "care-mistake")).toBe(0);
  expect(pointsAfter("zurgo", 470, "encounter-won")).toBe(472);
  expect(pointsAfter("test-meadow", 5, "care-mistake")).toBe(5);
});
