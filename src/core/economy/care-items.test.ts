/*
 * Checks how care items change mistakes and hearts, which item is recommended, and what a revival
 * resets or keeps.
 */
import { describe, expect, it } from "vitest";
import { applyCareCleaner, applyCareResetter, recommendCareItem, reviveState } from "./care-items";

describe("care items", () => {
  // With 5 mistakes, 4 remain, so no heart comes back. With 4, 3 remain and the hearts rise from 2
  // to 3. In the last row the hearts are already at their maximum of 4.
  it.each([
    [5, 2, 4, 2],
    [4, 2, 3, 3],
    [1, 4, 0, 4],
  ])("clear one of %d mistakes", (careMistakes, conditionHearts, leftMistakes, hearts) => {
    const result = applyCareCleaner({ careMistakes, conditionHearts });
    expect(result).toEqual({ ok: true, state: { careMistakes: leftMistakes, conditionHearts: hearts } });
  });

  it("are refused without mistakes, and the resetter clears them all", () => {
    const state = { careMistakes: 0, conditionHearts: 1 };
    expect(applyCareCleaner(state)).toEqual({ ok: false, reason: "NO_CARE_MISTAKES", state });
    expect(applyCareResetter(state)).toMatchObject({ ok: false });
    expect(applyCareResetter({ ...state, careMistakes: 7 }).state).toEqual({
      careMistakes: 0,
      conditionHearts: 4,
    });
  });

  // A resetter is preferred for several mistakes, a cleaner for a single one. Either stands in
  // when the other is not owned.
  it.each([
    [0, 1, 1, ""],
    [1, 0, 1, "care_resetter"],
    [1, 1, 1, "care_cleaner"],
    [2, 1, 1, "care_resetter"],
    [2, 1, 0, "care_cleaner"],
    [2, 0, 0, ""],
  ])(
    "are offered for %d mistakes, %d cleaners and %d resetters",
    (careMistakes, cleanerCount, resetterCount, item) => {
      expect(recommendCareItem({ careMistakes, cleanerCount, resetterCount })).toBe(item);
    },
  );
});

describe("a revived pet", () => {
  // Only the crossover device line lowers the mistakes, from 7 to 4. Elsewhere they stay at 7.
  it.each([
    ["test-meadow", 7],
    ["zurgo", 4],
  ])("of %s no longer has the cause of its death", (rosterId, careMistakes) => {
    const revived = reviveState({
      rosterId,
      isDead: true,
      careMistakes: 7,
      injuryCount: 15,
      energy: 9,
      age: 12,
    });
    expect(revived).toMatchObject({
      isDead: false,
      careMistakes,
      injuryCount: 0,
      energy: 0,
      hunger: 1,
      age: 12,
    });
  });
});
