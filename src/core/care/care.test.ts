/*
 * These Vitest cases run the care actions on pets built by `testPet` and pin the exact state each
 * one leaves behind. Randomness comes from `seeded`, which restarts the same sequence on each
 * call, so an action given a fresh source sees 0.300360 as its first draw. The expected care
 * scores depend on the number and order of draws in the care functions, and an extra or moved draw
 * changes them. Device type selects the branch under test, and the last case covers activity
 * energy instead of random outcomes.
 */
import { describe, expect, it } from "vitest";
import type { VitalFields } from "../../data/pet-fields";
import { fnv1a, randomFromKey } from "../../shared/random";
import { testPet } from "../testing";
import { hasActivityEnergy, prepayActivityEnergy, spendActivityEnergy } from "./activity-energy";
import { applyFeedMeat, applyFeedProtein, applyHeal, finishCleaning, startCleaning } from "./care";

/** The random source of pet 42's seventh action. */
const seeded = () => randomFromKey(42, "ab-1", 7);
/**
 * Starts from full hunger and weight 10, so a meal counts as extra unless `state` lowers `hunger`.
 * Leaving out `deviceType` selects the default feeding rules.
 */
const fed = (state: Partial<VitalFields>, deviceType?: string) =>
  testPet("Brindle", { roster: { deviceType }, state: { hunger: 4, weight: 10, ...state } });

describe("the player's care", () => {
  it("has fixed outcomes for a given seed", () => {
    // The hashed text is the three arguments of `seeded` joined by colons. Pinning the hash and
    // the first three draws shows whether a failure below comes from the generator or from a care
    // rule.
    expect(fnv1a("42:ab-1:7")).toBe(559267281);
    const random = seeded();
    expect([random(), random(), random()].map((draw) => draw.toFixed(6))).toEqual([
      "0.300360",
      "0.428858",
      "0.239674",
    ]);

    // The first draw gives 4 in the range 1 to 10, so the care score goes from 50 to 54.
    const hungry = fed({ hunger: 3 });
    applyFeedMeat(hungry, seeded());
    expect(hungry).toMatchObject({ hunger: 4, weight: 11, careScore: 54 });

    // The same draw gives 29 in the range 20 to 50, so 10 becomes 39. That is above the neglect
    // limit, so no extra bonus follows.
    const sick = fed({ isSick: true, injuryCount: 2, careScore: 10 });
    expect(applyHeal(sick, seeded())).toEqual({ healed: true, curedSickness: true });
    expect(sick).toMatchObject({ isSick: false, injuryCount: 0, careScore: 39 });

    // One draw per dropping, each from 1 to 5: 2, 3 and 2 add up to 7.
    const dirty = fed({ poopCount: 3 });
    finishCleaning(dirty, seeded());
    expect(dirty).toMatchObject({ poopCount: 0, careScore: 57 });
  });
});

describe("a full stomach", () => {
  it("accepts more food, delays hunger, and loses care score from the eleventh meal on", () => {
    // A threshold of 1000 lies within the open-game range of 900 to 1800, so it is kept instead of
    // rerolled, and ten meals push the timer back by exactly 10,000 seconds.
    const pet = fed({ _nextHungerDropThreshold: 1000 });
    for (let meal = 0; meal < 10; meal += 1) expect(applyFeedMeat(pet, seeded())).toBe(true);
    expect(pet).toMatchObject({ hunger: 4, weight: 20, overfeedCount: 10, careScore: 50 });
    expect(pet._heartDropTimers.hunger).toBe(-10_000);
    applyFeedMeat(pet, seeded());
    // The penalty applies only once the count exceeds ten; the first draw gives 4 in the range 3
    // to 7, hence 50 to 46.
    expect(pet).toMatchObject({ overfeedCount: 11, careScore: 46 });
  });

  it("accepts ten extra meals on the crossover device, counted as one overfeed", () => {
    const pet = fed({}, "zurgo");
    // Index 9 is the tenth meal, which completes the single overfeed and sets the delay. The
    // eleventh is refused before it can add weight, so weight stops at 20.
    const taken = Array.from({ length: 11 }, () => applyFeedMeat(pet, seeded()));
    expect(taken.lastIndexOf(true)).toBe(9);
    expect(pet).toMatchObject({ weight: 20, overfeedCount: 1 });
    expect(pet._heartDropTimers.hunger).toBe(-3600);
  });

  it("refuses food on the colour line, where the filling meal delays hunger by an hour", () => {
    const pet = fed({ hunger: 3 }, "quac");
    // The 500 elapsed seconds are discarded, not offset: the result is -3600, where a subtraction
    // would leave -3100.
    pet._heartDropTimers.hunger = 500;
    expect([applyFeedMeat(pet, seeded()), applyFeedMeat(pet, seeded())]).toEqual([true, false]);
    expect(pet._heartDropTimers.hunger).toBe(-3600);
  });
});

it("adds strength and weight for protein, and counts overdoses up to the max", () => {
  const pet = fed({ strength: 3 });
  // Each dose adds 2 to the weight, so 28 doses take it from 10 to 66, and every fourth dose
  // resets the counter and adds an overdose: 28 / 4 = 7.
  for (let dose = 0; dose < 28; dose += 1) applyFeedProtein(pet, seeded());
  expect(pet).toMatchObject({ strength: 4, weight: 66, proteinOverdose: 7, _proteinCount: 0 });
  applyFeedProtein(pet, seeded());
  expect(pet).toMatchObject({ proteinOverdose: 7, _proteinCount: 1 });
});

it("ends the hunger call once when the pet is fed", () => {
  const pet = fed({ hunger: 0, isCalling: true, _callReasons: { hunger: true } });
  const signals: string[] = [];
  pet.onTutorialSignal = (name) => signals.push(name);
  applyFeedMeat(pet, seeded());
  // The second meal finds no call left to end, so it must not add another signal.
  applyFeedMeat(pet, seeded());
  expect(signals).toEqual(["care.call.ended"]);
  expect(pet.isCalling).toBe(false);
});

describe("healing", () => {
  // The limit is exclusive: 20 is left alone, while 19 gets the fixed bonus of 15 and ends at 34.
  it.each([
    [20, false, 20],
    [19, true, 34],
  ])("a healthy pet at care %d: %s", (careScore, healed, after) => {
    const pet = fed({ careScore });
    expect(applyHeal(pet, seeded()).healed).toBe(healed);
    expect(pet.careScore).toBe(after);
  });

  it("takes the species' number of doses on the crossover device", () => {
    const pet = fed({ isSick: true }, "zurgo");
    pet.healDoses = 3;
    const doses = [1, 2, 3].map(() => applyHeal(pet, seeded()));
    // The curing dose returns a result without `remainingDoses`, hence `undefined` and not 0.
    expect(doses.map(({ remainingDoses }) => remainingDoses)).toEqual([2, 1, undefined]);
    expect(doses.map(({ curedSickness }) => curedSickness)).toEqual([false, false, true]);
  });
});

it("starts cleaning only for a living pet with droppings, and not twice at once", () => {
  const pet = fed({ poopCount: 1 });
  // The array is evaluated left to right, so the second call sees the `isCleaning` flag set by the
  // first.
  expect([startCleaning(pet), startCleaning(pet)]).toEqual(["started", "busy"]);
  expect(startCleaning(fed({ poopCount: 0 }))).toBe("clean");
  expect(startCleaning(fed({ poopCount: 1, isDead: true }))).toBe("busy");
});

it("spends prepaid energy first, and never pays in part", () => {
  const pet = fed({});
  Object.assign(pet, { energy: 0, accountEnergy: 0 });
  prepayActivityEnergy(pet);
  // The refused request for 2 must leave the prepaid unit in place, because the next line spends
  // it.
  expect([hasActivityEnergy(pet, 2), spendActivityEnergy(pet, 2)]).toEqual([false, false]);
  expect([spendActivityEnergy(pet), spendActivityEnergy(pet)]).toEqual([true, false]);

  Object.assign(pet, { energy: 3, accountEnergy: 3 });
  prepayActivityEnergy(pet);
  spendActivityEnergy(pet, 2);
  // One of the two units comes from the prepayment, so both balances fall only from 3 to 2.
  expect(pet).toMatchObject({ energy: 2, accountEnergy: 2 });
});
