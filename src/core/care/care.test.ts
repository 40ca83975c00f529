import { describe, expect, it } from "vitest";
import type { VitalFields } from "../../data/pet-fields";
import { fnv1a, randomFromKey } from "../../shared/random";
import { testPet } from "../testing";
import { hasActivityEnergy, prepayActivityEnergy, spendActivityEnergy } from "./activity-energy";
import { applyHeal, applyMeat, applyProtein, finishCleaning, startCleaning } from "./care";

/** The draws of the seventh action of creature 42, as the server replays them. */
const replayed = () => randomFromKey(42, "ab-1", 7);
const fed = (state: Partial<VitalFields>, deviceType?: string) =>
  testPet("Brindle", { roster: { deviceType }, state: { hunger: 4, weight: 10, ...state } });

describe("care that the server replays", () => {
  it("has the known outcomes", () => {
    expect(fnv1a("42:ab-1:7")).toBe(559267281);
    const random = replayed();
    expect([random(), random(), random()].map((draw) => draw.toFixed(6))).toEqual([
      "0.300360",
      "0.428858",
      "0.239674",
    ]);

    const hungry = fed({ hunger: 3 });
    applyMeat(hungry, replayed());
    expect(hungry).toMatchObject({ hunger: 4, weight: 11, careScore: 54 });

    const sick = fed({ isSick: true, injuryCount: 2, careScore: 10 });
    expect(applyHeal(sick, replayed())).toEqual({ healed: true, curedSickness: true });
    expect(sick).toMatchObject({ isSick: false, injuryCount: 0, careScore: 39 });

    const dirty = fed({ poopCount: 3 });
    finishCleaning(dirty, replayed());
    expect(dirty).toMatchObject({ poopCount: 0, careScore: 57 });
  });
});

describe("a full stomach", () => {
  it("takes more, holds longer, and from the eleventh meal on costs care", () => {
    const pet = fed({ _nextHungerDropThreshold: 1000 });
    for (let meal = 0; meal < 10; meal += 1) expect(applyMeat(pet, replayed())).toBe(true);
    expect(pet).toMatchObject({ hunger: 4, weight: 20, overfeedCount: 10, careScore: 50 });
    expect(pet._heartDropTimers.hunger).toBe(-10_000);
    applyMeat(pet, replayed());
    expect(pet).toMatchObject({ overfeedCount: 11, careScore: 46 });
  });

  it("takes ten extra meals on the crossover device, which count as one", () => {
    const pet = fed({}, "zurgo");
    const taken = Array.from({ length: 11 }, () => applyMeat(pet, replayed()));
    expect(taken.lastIndexOf(true)).toBe(9);
    expect(pet).toMatchObject({ weight: 20, overfeedCount: 1 });
    expect(pet._heartDropTimers.hunger).toBe(-3600);
  });

  it("takes nothing on the colour line, where the meal that fills it holds for an hour", () => {
    const pet = fed({ hunger: 3 }, "quac");
    pet._heartDropTimers.hunger = 500;
    expect([applyMeat(pet, replayed()), applyMeat(pet, replayed())]).toEqual([true, false]);
    expect(pet._heartDropTimers.hunger).toBe(-3600);
  });
});

it("gives strength, weight and, in the end, too much protein", () => {
  const pet = fed({ strength: 3 });
  for (let dose = 0; dose < 28; dose += 1) applyProtein(pet, replayed());
  expect(pet).toMatchObject({ strength: 4, weight: 66, proteinOverdose: 7, _proteinCount: 0 });
  applyProtein(pet, replayed());
  expect(pet).toMatchObject({ proteinOverdose: 7, _proteinCount: 1 });
});

it("ends the call that a meal answers, once", () => {
  const pet = fed({ hunger: 0, isCalling: true, _callReasons: { hunger: true } });
  const heard: string[] = [];
  pet.onTutorialSignal = (name) => heard.push(name);
  applyMeat(pet, replayed());
  applyMeat(pet, replayed());
  expect(heard).toEqual(["care.call.ended"]);
  expect(pet.isCalling).toBe(false);
});

describe("healing", () => {
  it.each([
    [20, false, 20],
    [19, true, 34],
  ])("a healthy creature at care %d: %s", (careScore, healed, after) => {
    const pet = fed({ careScore });
    expect(applyHeal(pet, replayed()).healed).toBe(healed);
    expect(pet.careScore).toBe(after);
  });

  it("takes as many doses as the species of the crossover device needs", () => {
    const pet = fed({ isSick: true }, "zurgo");
    pet.healDoses = 3;
    const doses = [1, 2, 3].map(() => applyHeal(pet, replayed()));
    expect(doses.map(({ remainingDoses }) => remainingDoses)).toEqual([2, 1, undefined]);
    expect(doses.map(({ curedSickness }) => curedSickness)).toEqual([false, false, true]);
  });
});

it("cleans only what is dirty, once at a time, and for no one dead", () => {
  const pet = fed({ poopCount: 1 });
  expect([startCleaning(pet), startCleaning(pet)]).toEqual(["started", "busy"]);
  expect(startCleaning(fed({ poopCount: 0 }))).toBe("clean");
  expect(startCleaning(fed({ poopCount: 1, isDead: true }))).toBe("busy");
});

it("pays activities with prepaid energy first, and only in full", () => {
  const pet = fed({});
  Object.assign(pet, { energy: 0, accountEnergy: 0 });
  prepayActivityEnergy(pet);
  expect([hasActivityEnergy(pet, 2), spendActivityEnergy(pet, 2)]).toEqual([false, false]);
  expect([spendActivityEnergy(pet), spendActivityEnergy(pet)]).toEqual([true, false]);

  Object.assign(pet, { energy: 3, accountEnergy: 3 });
  prepayActivityEnergy(pet);
  spendActivityEnergy(pet, 2);
  expect(pet).toMatchObject({ energy: 2, accountEnergy: 2 });
});
