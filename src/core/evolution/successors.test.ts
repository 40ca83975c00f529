import { expect, it } from "vitest";
import { testPet } from "../testing";
import type { VPet } from "../vpet";
import { beginGeneration, continueLife } from "./successors";

const LIFE: Partial<VPet> = {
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

const signalsOf = (pet: { onTutorialSignal?: unknown }) => {
  const heard: string[] = [];
  pet.onTutorialSignal = (name: string) => heard.push(name);
  return heard;
};

it("an evolved creature goes on with its life, cured, and with the counters of a new stage", () => {
  const old = testPet("Tufflet", {
    state: {
      ...structuredClone(LIFE),
      sleepMode: "manual",
      isSick: true,
      evolvedTime: 3600,
      trainingCount: 9,
    },
  });
  const next = testPet("Brindle");
  const heard = signalsOf(next);
  continueLife(next, old);
  expect(next).toMatchObject({ ...LIFE, name: "Brindle", stage: 3, asset: next.asset });
  expect(next).toMatchObject({ isSick: false, evolvedTime: 0, timeToEvolve: 21_600, trainingCount: 0 });
  expect(next._speciesDefinitionMigrated).toBe(false);
  expect(heard).toEqual(["pet.evolved"]);
});

it("a hatched egg also tells of its hatching", () => {
  const next = testPet("Pimble");
  const heard = signalsOf(next);
  continueLife(next, testPet("Mossegg", { state: { _hatchingTriggered: true } }));
  expect(heard).toEqual(["pet.evolved", "egg.hatched"]);
  expect(next._hatchingTriggered).toBe(false);
});

it("a new generation keeps what the player has reached, and nothing of the life before", () => {
  const old = testPet("Gallowan", {
    state: { ...structuredClone(LIFE), isDead: true, age: 9 },
  });
  const switches = old.gameEventState.switches;
  switches.generation["met"] = switches.pet["met"] = true;
  const egg = testPet("Mossegg");
  const heard = signalsOf(egg);
  beginGeneration(egg, old);
  const { wins, battles, poopCount, ...kept } = LIFE;
  expect(egg).toMatchObject({ ...kept, name: "Mossegg", wins: 0, battles: 0, poopCount: 0, age: 0 });
  expect(egg).toMatchObject({ isDead: false, hunger: 2, weight: egg.minWeight });
  expect(egg.gameEventState.switches).toMatchObject({ generation: {}, pet: { met: true } });
  expect(egg.gameEventState.switches.generation["met"]).toBeUndefined();
  expect(heard).toEqual(["pet.rebirth"]);
});

it("an egg of the crossover roster always lies on its first route", () => {
  const roster = { id: "alien-crossover" };
  const egg = testPet("Mossegg", { roster });
  beginGeneration(egg, testPet("Gallowan", { roster, state: { eggRouteId: "spore", eggRosterId: "test" } }));
  expect(egg).toMatchObject({ eggRosterId: "alien-crossover", eggRouteId: "lunnoch" });
  expect(egg.alienLineage).toMatchObject({ origin: "lunnoch", host: null });
});
