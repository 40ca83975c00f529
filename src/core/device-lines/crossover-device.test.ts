/*
 * Exercises the zurgo rules on pets whose roster has two scheduled times and three opponent slots,
 * one of them empty. The encounter tests pass a time in and read back the pending encounter and
 * the rotation it moves, while the battle tests settle a result and look at points and injuries.
 * Random draws are set through the test environment, so an injury chance can be tested on both
 * sides of its limit.
 */
import { describe, expect, it } from "vitest";
import { type TestEnvironment, testEnvironment, testPet } from "../testing";
import type { VPet } from "../vpet";
import {
  applyCrossoverBattleResult,
  checkTimedEncounter,
  resolveCrossoverEncounterBattle,
  tickCrossoverDevice,
} from "./crossover-device";

/**
 * Equals `OLD_AGE_SECONDS`, so one second less must spare a stage 6 pet.
 */
const TWO_DAYS = 172_800;

function crossoverPet(state: Partial<VPet> = {}, environment: TestEnvironment = testEnvironment()): VPet {
  const roster = {
    id: "zurgo",
    randomEncounterTimeGroups: { 0: ["09:47", "21:12"] },
    randomEncounterOpponentGroups: { 0: ["fenwick", null, "Slouch"] },
  };
  return testPet("Brindle", { roster, environment, state });
}

describe("a timed encounter", () => {
  const morning = { timeGroup: 0, minuteOfDay: 9 * 60 + 47 };
  const evening = { timeGroup: 0, minuteOfDay: 21 * 60 + 12 };

  it("triggers once per scheduled time and day, rotating through the opponents", () => {
    const pet = crossoverPet();
    expect(checkTimedEncounter(pet, morning)).toBe(true);
    // The id joins age 0, time group 0, the time and opponent slot 0. The name is taken from the
    // species found, so "fenwick" in the roster becomes "Fenwick".
    expect(pet.zurgoPendingEncounter).toEqual({ id: "zurgo-0:0:09:47-0", opponent: "Fenwick", power: 50 });
    expect(checkTimedEncounter(pet, morning)).toBe(false);

    // An empty slot in the opponent list still uses up the evening's encounter.
    expect(checkTimedEncounter(pet, evening)).toBe(false);
    expect(checkTimedEncounter(pet, evening)).toBe(false);
    // A new age changes the key, so 09:47 counts again. The refused repeats did not move the
    // rotation, which now stands at slot 2.
    pet.age += 1;
    expect(checkTimedEncounter(pet, morning)).toBe(true);
    expect(pet.zurgoPendingEncounter?.opponent).toBe("Slouch");
  });

  it("requires the pet's time group, an exact time and a high enough stage", () => {
    expect(checkTimedEncounter(crossoverPet(), { timeGroup: 1, minuteOfDay: 587 })).toBe(false);
    // 588 is 09:48, one minute late, and there is no tolerance.
    expect(checkTimedEncounter(crossoverPet(), { timeGroup: 0, minuteOfDay: 588 })).toBe(false);
    expect(checkTimedEncounter(crossoverPet({ stage: 2 }), morning)).toBe(false);
  });

  it("is resolved by the recorded winner, not by hit counts", () => {
    const zurgoPendingEncounter = { id: "zurgo-1", opponent: "Slouch", power: 45 };
    const pet = crossoverPet({
      zurgoPendingEncounter,
      battleHits: 4,
      battlePlayerWon: false,
      zurgoKelsitePoints: 20,
    });
    resolveCrossoverEncounterBattle(pet);
    expect(pet).toMatchObject({ battles: 1, wins: 0, zurgoKelsitePoints: 14, zurgoPendingEncounter: null });
  });
});

// After a loss the chances are 1 plus the overdose, so 3 gives 4. An overdose of 9 gives only 8
// because it is clamped to `MAX_OVERDOSE`.
it.each([
  { won: true, proteinOverdose: 3, chances: 1 },
  { won: false, proteinOverdose: 0, chances: 1 },
  { won: false, proteinOverdose: 3, chances: 4 },
  { won: false, proteinOverdose: 9, chances: 8 },
])(
  "a battle (won: $won, overdose $proteinOverdose) injures $chances times in 16",
  ({ won, proteinOverdose, chances }) => {
    const injuries = (draw: number) => {
      const environment = testEnvironment();
      const pet = crossoverPet({ proteinOverdose }, environment);
      environment.draw(draw);
      expect(applyCrossoverBattleResult(pet, { won })).toBe(!won);
      return pet.injuryCount;
    };
    // The draw must be strictly below the limit: with 4 chances, 0.249 injures and 0.25 does not.
    expect(injuries(chances / 16 - 0.001)).toBe(1);
    expect(injuries(chances / 16)).toBe(0);
  },
);

// An expired evolution window replaces the stage and time conditions, but the care mistakes are
// still needed.
it.each([
  {
    of: "an old pet with five care mistakes",
    state: { stage: 6, evolvedTime: TWO_DAYS, careMistakes: 5 },
    dies: true,
  },
  { of: "an old pet with four", state: { stage: 6, evolvedTime: TWO_DAYS, careMistakes: 4 }, dies: false },
  { of: "a younger pet", state: { stage: 6, evolvedTime: TWO_DAYS - 1, careMistakes: 5 }, dies: false },
  {
    of: "a pet that missed its evolution",
    state: { stage: 4, zurgoEvolutionWindowExpired: true, careMistakes: 5 },
    dies: true,
  },
])("$of dies: $dies", ({ state, dies }) => {
  const pet = crossoverPet(state);
  tickCrossoverDevice(pet, 1);
  expect(pet.isDead).toBe(dies);
});
