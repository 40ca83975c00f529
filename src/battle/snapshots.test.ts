/*
 * Checks how snapshots are built for both combatants, then runs one full battle through
 * simulatePetBattle with them.
 */
import { describe, expect, it } from "vitest";
import { simulatePetBattle } from "./simulation";
import { buildAttackerSnapshot, type Fighter, normalizeDefenderSnapshot } from "./snapshots";

/**
 * The loadout asks for two guard patches but the inventory holds one, so the snapshot should list
 * a single patch.
 */
const FIGHTER: Fighter = {
  name: "Brindle",
  asset: "brindle.png",
  rosterId: "bazok-v1",
  stage: 3,
  attribute: "Data",
  type: "",
  power: 37,
  basePower: 30,
  strength: 3,
  effort: 2,
  conditionHearts: 4,
  careScore: 60,
  hunger: 1,
  minWeight: 10,
  weight: 14,
  trainingCount: 12,
  trainingMastery: 9,
  trainingPowerMastery: 5,
  trainingShootMastery: 3,
  trainingReflexMastery: 1,
  skill: 4,
  skillId: null,
  effectAssetRef: null,
  wendalActiveBattleForm: null,
  battleItemLoadout: ["guard-patch", "guard-patch"],
  accountInventory: { battle_item_guard: 1 },
};

describe("a combatant's snapshot", () => {
  it("takes the pet's power, training and the items in stock", () => {
    expect(buildAttackerSnapshot(FIGHTER)).toMatchObject({
      name: "Brindle",
      rosterId: "bazok-v1",
      power: 37,
      trainingFocus: { power: 5, shoot: 3, reflex: 1 },
      items: ["guard-patch"],
      battleForm: null,
    });
  });

  // Power falls back to basePower and then to 1, but a power of 0 counts as given and is raised to
  // 1, not replaced by 15. Likewise a weight of 0 is kept even though minWeight is 8.
  it.each([
    { record: {}, completed: { name: "Opponent", power: 1, basePower: 0, weight: 0, items: [] } },
    { record: { basePower: 12, minWeight: 8 }, completed: { power: 12, basePower: 12, weight: 8 } },
    { record: { power: 20, weight: 0, minWeight: 8 }, completed: { power: 20, basePower: 20, weight: 0 } },
    { record: { power: 0, basePower: 15 }, completed: { power: 1, basePower: 15 } },
  ])("of an opponent fills in defaults for $record", ({ record, completed }) => {
    expect(normalizeDefenderSnapshot(record)).toMatchObject(completed);
  });

  it("is used for a pet's battle", () => {
    const { attackerSnapshot, defenderSnapshot, result } = simulatePetBattle(
      FIGHTER,
      { name: "Bog-Imp", power: 3 },
      1735000000000,
    );
    // The result's seed isn't the one passed in: 1980696871 is the remainder of 1735000000000
    // divided by 2147483647.
    expect(result).toMatchObject({ seed: 1980696871, winner: "attacker" });
    expect(attackerSnapshot.name).toBe("Brindle");
    // With neither weight nor minWeight given, the weight becomes 0.
    expect(defenderSnapshot).toMatchObject({ name: "Bog-Imp", weight: 0 });
  });
});
