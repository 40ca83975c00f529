/*
 * Checks saving and loading a pet from both ends. The first group plays a pet forward, saves it
 * and loads the result into a second pet, so a value that changes on the way shows up as a
 * difference. The second group lays small, often malformed records over a pet with known values
 * and compares just the fields a row names. Both go through fromState, with JSON in between where
 * the stored form matters.
 */
import { describe, expect, it } from "vitest";
import type { PetSaveRecord } from "../../data/save-record";
import { feedMeat } from "../care/player-care";
import { reviveState } from "../economy/care-items";
import { TEST_NOON, testEnvironment, testPet } from "../testing";
import type { VPet } from "../vpet";

/** Round-trips the record through JSON, as storage does. */
function stored(record: PetSaveRecord): Record<string, unknown> {
  return JSON.parse(JSON.stringify(record));
}

/**
 * Advances in steps of 5 seconds, 12 to a minute. Minute 0 satisfies both remainders, so 15 hours
 * give 900 minutes, 10,800 updates, 18 feedings (minutes 0 to 850) and 13 cleanings (minutes 0 to
 * 840).
 */
function simulate(pet: VPet, hours: number): void {
  for (let minute = 0; minute < hours * 60; minute += 1) {
    for (let second = 0; second < 60; second += 5) pet.update(5);
    if (minute % 50 === 0) feedMeat(pet);
    if (minute % 70 === 0) pet.clean();
  }
}

describe("a saved pet", () => {
  it.each([
    ["test-meadow", "Brindle"],
    ["gilov-xa", "Gallowan"],
    ["quaz-1", "Tufflet"],
    ["zurgo", "Duomane"],
    ["wendal", "Fenwick"],
    ["quac-v2", "Pimble"],
    ["alien-crossover", "Mossegg"],
  ])("of %s survives a round trip", (id, species) => {
    const environment = testEnvironment({ seed: 7 });
    const pet = testPet(species, { roster: { id }, environment, state: { _careSyncRequired: true } });
    simulate(pet, 15);
    pet.waitForEvolution("chance");
    const saved = stored(pet.toState());
    // Time passes between saving and loading, so a stored deadline that loading recomputed from
    // the current clock would no longer match.
    environment.pass(60);

    const restored = testPet(species, { roster: { id }, environment });
    restored.fromState(saved);
    expect(stored(restored.toState())).toEqual(saved);
  });

  it("keeps its species definition and flags a record that differs from it", () => {
    const pet = testPet("Brindle");
    // The asset alone is enough to raise the flag, since "slouch.png" is not the pet's own asset.
    // Name and base power are not compared. Of the five fields only hunger describes the pet's
    // life, so it is the one taken over.
    pet.fromState({ name: "Slouch", basePower: 99, asset: "slouch.png", sleepTime: 3, hunger: 4 });
    expect(pet).toMatchObject({ name: "Brindle", basePower: 30, asset: "", sleepTime: 20, hunger: 4 });
    expect(pet._speciesDefinitionMigrated).toBe(true);

    const same = testPet("Brindle");
    same.fromState(stored(same.toState()));
    expect(same._speciesDefinitionMigrated).toBeUndefined();
  });

  it("is saved as its base species while in a battle form", () => {
    const pet = testPet("Brindle", { state: { name: "Duomane", stage: 5, hunger: 1 } });
    // The base form is spread over the battle form on saving, so its name and stage replace
    // Duomane and 5. Hunger is 1 in both.
    pet._wendalBaseForm = { ...pet, name: "Brindle", stage: 3 };
    expect(pet.toState()).toMatchObject({ name: "Brindle", stage: 3, hunger: 1 });
  });

  it("stays alive after a revival", () => {
    // An injury count of 15 makes the next update fatal. The update after the revival is the real
    // check: if the cause of death were still in the record, the pet would die again there.
    const pet = testPet("Brindle", { state: { injuryCount: 15 } });
    pet.update(1);
    expect(pet.isDead).toBe(true);
    pet.fromState(reviveState(pet.toState()));
    pet.update(1);
    expect(pet).toMatchObject({ isDead: false, energy: 0, accountEnergy: 0, screen: "GAME" });
  });
});

describe("a stored record", () => {
  // In the chance row, 1,000 + 14,400 = 15,400 seconds, and those 14,400 seconds are the 4 hours
  // added to noon. In the heart timer row, null counts as 0 while the missing strength takes the
  // old single timer's 30.
  it.each<[string, Record<string, unknown>, Partial<VPet>]>([
    ["legacy energy fields", { dp: 7, maxDp: 10 }, { energy: 7, maxEnergy: 10, accountEnergy: 7 }],
    ["too much energy", { energy: 50, maxEnergy: 0 }, { energy: 20, maxEnergy: 20 }],
    ["a legacy condition field", { condition_hearts: 7 }, { conditionHearts: 4 }],
    ["no condition", { conditionHearts: "" }, { conditionHearts: 3 }],
    ["no mastery yet", { trainingCount: 90, trainingMastery: null }, { trainingMastery: 64 }],
    [
      "a legacy heart timer",
      { _heartDropTimer: 30, _heartDropTimers: { hunger: null } },
      {
        _heartDropTimers: { hunger: 0, strength: 30 },
        _heartDropTimer: 30,
      },
    ],
    [
      "invalid slots",
      { unlockedSlots: [3, "3", 0, -1, "x", 2], maxSlotUnlocked: -1 },
      {
        unlockedSlots: [3, 2],
        maxSlotUnlocked: 0,
      },
    ],
    [
      "long loadouts",
      {
        battlePluginLoadout: [" FURY", "fury", "guard", "haste"],
        battleItemLoadout: ["A", "a", "", "b", "c"],
      },
      {
        battlePluginLoadout: ["fury", "guard"],
        battleItemLoadout: ["a", "a", "b"],
      },
    ],
    ["an out-of-range difficulty", { trainingDifficulty: 5 }, { trainingDifficulty: 2 }],
    ["a non-numeric difficulty", { trainingDifficulty: "hard" }, { trainingDifficulty: 1 }],
    [
      "a reward without an area",
      { pendingQuestBattleReward: { adventureId: "vale", areaIndex: 0, encounterIndex: 0 } },
      {
        pendingQuestBattleReward: null,
      },
    ],
    [
      "a minimal reward",
      { pendingQuestBattleReward: { adventureId: "vale", areaIndex: 1, encounterIndex: 0 } },
      {
        pendingQuestBattleReward: {
          attemptId: null,
          adventureId: "vale",
          areaIndex: 1,
          encounterIndex: 0,
          encounterId: null,
          encounterName: "Enemy",
          returnScreen: "ENEMY_SELECT",
          retryAt: 0,
        },
      },
    ],
    [
      "a chance wait without a retry time",
      { _evolutionWaitReason: "chance", evolvedTime: 1000 },
      {
        _evolutionRetryAt: 15_400,
        _evolutionParkedUntilMs: TEST_NOON + 4 * 3_600_000,
      },
    ],
    [
      "an unknown wait",
      { _evolutionWaitReason: "moon", _evolutionWaitSignature: "x", _evolutionRetryAt: 9 },
      {
        _evolutionWaitReason: "",
        _evolutionWaitSignature: "",
        _evolutionRetryAt: 0,
      },
    ],
    [
      "queues ahead of their sequences",
      {
        _pendingCareActions: [{ id: "a", sequence: 8, type: "heal", occurredAt: 1 }, { id: "b" }],
        _careActionSequence: 3,
        _serverCareAuthority: { lastSequence: 11 },
      },
      {
        _careActionSequence: 11,
        _pendingCareActions: [{ id: "a", sequence: 8, type: "heal", occurredAt: 1, payload: {} }],
      },
    ],
    [
      "a legacy sleep state at noon",
      { isSleeping: true, lightsOn: false, _ageTimer: 43_200 },
      { isSleeping: false, lightsOn: true },
    ],
    [
      "invalid numbers",
      { hunger: null, weight: "heavy", strength: "3" },
      { hunger: 2, weight: 5, strength: 3 },
    ],
    [
      "no fields",
      {},
      { energy: 12, maxEnergy: 20, conditionHearts: 3, sleepMode: "manual", rosterId: "test-meadow" },
    ],
  ])("with %s is normalised", (_, record, expected) => {
    // These starting values let the rows tell a kept value from a replaced one: the row with no
    // fields expects all three back, and an unreadable condition leaves 3.
    const state = { energy: 12, conditionHearts: 3, sleepMode: "manual" } as const;
    const pet = testPet("Brindle", { state });
    pet.fromState(record);
    expect(pet).toMatchObject(expected);
  });

  // Version 3 is out of date, so the stored 99,999 seconds come down to 21,600. Version 4 is
  // current, and its time is taken as it stands.
  it.each([
    [3, 6 * 3600],
    [4, 99_999],
  ])("of timing version %d waits %d seconds", (evolutionTimingVersion, timeToEvolve) => {
    const pet = testPet("Brindle");
    pet.fromState({ ...stored(pet.toState()), evolutionTimingVersion, timeToEvolve: 99_999 });
    expect(pet).toMatchObject({ timeToEvolve, evolutionTimingVersion: 4 });
  });

  it("cannot overwrite the pet's methods, but keeps unknown fields", () => {
    const pet = testPet();
    // The record is parsed from text because __proto__ in an object literal would set the
    // prototype, whereas JSON.parse makes it an ordinary key.
    pet.fromState(
      JSON.parse(
        '{"power":1,"update":2,"environment":3,"__proto__":{"isDead":true},"isFrozen":true,"_later":4}',
      ),
    );
    expect(pet.update(1)).toBeNull();
    expect(pet.environment.now()).toBe(TEST_NOON);
    expect(pet.isDead).toBe(false);
    expect(pet).toHaveProperty("_later", 4);
    expect(pet).not.toHaveProperty("isFrozen");
  });

  it.each([
    [
      "alien-crossover",
      { host: "pyrrel" },
      { origin: "lunnoch", host: "pyrrel", royal: false, succession: null },
    ],
    ["test-meadow", { host: "pyrrel" }, null],
  ])("of %s has the lineage of its roster", (id, alienLineage, expected) => {
    const pet = testPet("Brindle", { roster: { id } });
    pet.fromState({ alienLineage });
    expect(pet.alienLineage).toEqual(expected);
    // The host "pyrrel" also unlocks a story entry, filed under the crossover roster. The other
    // roster loses the lineage and so gets no unlock.
    expect(pet.questStoryUnlocks[id]).toEqual(expected ? ["host:pyrrel"] : undefined);
  });
});
