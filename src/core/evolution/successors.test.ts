/*
 * Checks what a newly built pet takes over from the one it replaces, on evolution and on rebirth.
 * The old pet gets a shared set of values and the new one is compared with the same set, so a
 * field that is not carried over shows up as a mismatch.
 */
import { expect, it } from "vitest";
import { testPet } from "../testing";
import type { VPet } from "../vpet";
import { inheritOnEvolution, inheritOnRebirth } from "./successors";

const STATE: Partial<VPet> = {
  id: 7,
  cloudPetId: 7,
  energy: 13,
  wins: 4,
  battles: 5,
  poopCount: 2,
  sleepMode: "manual",
  questAdventureProgress: { meadow: [3, 1] },
  questStoryUnlocks: { meadow: ["gate"] },
  unlockedSlots: [2, 3],
  _ageTimer: 40_000,
  _serverStateRevision: 12,
};

/**
 * Has to be called before the inherit function, since it collects only the signals sent after the
 * callback is set.
 */
const signalsOf = (pet: { onTutorialSignal?: unknown }) => {
  const signals: string[] = [];
  pet.onTutorialSignal = (name: string) => signals.push(name);
  return signals;
};

it("an evolved pet keeps its state, is cured, and resets its stage counters", () => {
  const old = testPet("Tufflet", {
    state: {
      ...structuredClone(STATE),
      sleepMode: "manual",
      isSick: true,
      evolvedTime: 3600,
      trainingCount: 9,
    },
  });
  const next = testPet("Brindle");
  const signals = signalsOf(next);
  inheritOnEvolution(next, old);
  expect(next).toMatchObject({ ...STATE, name: "Brindle", stage: 3, asset: next.asset });
  // The sickness and the elapsed 3600 seconds are left out of the copy, while trainingCount is not
  // excluded there and gets its 0 from resetStageCounters.
  expect(next).toMatchObject({ isSick: false, evolvedTime: 0, timeToEvolve: 21_600, trainingCount: 0 });
  expect(next._speciesDefinitionMigrated).toBe(false);
  expect(signals).toEqual(["pet.evolved"]);
});

it("a hatched egg also emits egg.hatched", () => {
  const next = testPet("Pimble");
  const signals = signalsOf(next);
  inheritOnEvolution(next, testPet("Mossegg", { state: { _hatchingTriggered: true } }));
  expect(signals).toEqual(["pet.evolved", "egg.hatched"]);
  expect(next._hatchingTriggered).toBe(false);
});

it("a new generation keeps the player's progress but not the old pet's stats", () => {
  const old = testPet("Gallowan", {
    state: { ...structuredClone(STATE), isDead: true, age: 9 },
  });
  const switches = old.gameEventState.switches;
  switches.generation["met"] = switches.pet["met"] = true;
  const egg = testPet("Mossegg");
  const signals = signalsOf(egg);
  inheritOnRebirth(egg, old);
  // These three belong to the old pet and must return to 0, so they are taken out; the rest, such
  // as the energy of 13, must survive.
  const { wins, battles, poopCount, ...kept } = STATE;
  expect(egg).toMatchObject({ ...kept, name: "Mossegg", wins: 0, battles: 0, poopCount: 0, age: 0 });
  expect(egg).toMatchObject({ isDead: false, hunger: 2, weight: egg.minWeight });
  expect(egg.gameEventState.switches).toMatchObject({ generation: {}, pet: { met: true } });
  // toMatchObject lets extra keys pass, so the empty generation object above does not prove that
  // the mark is gone.
  expect(egg.gameEventState.switches.generation["met"]).toBeUndefined();
  expect(signals).toEqual(["pet.rebirth"]);
});

it("an egg of the crossover roster always uses the first egg route", () => {
  const roster = { id: "alien-crossover" };
  const egg = testPet("Mossegg", { roster });
  // The old pet's route and roster are inherited fields, so this also shows that the fixed values
  // are set after the copy.
  inheritOnRebirth(egg, testPet("Gallowan", { roster, state: { eggRouteId: "spore", eggRosterId: "test" } }));
  expect(egg).toMatchObject({ eggRosterId: "alien-crossover", eggRouteId: "lunnoch" });
  expect(egg.alienLineage).toMatchObject({ origin: "lunnoch", host: null });
});
