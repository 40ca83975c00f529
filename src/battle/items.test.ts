import { describe, expect, it } from "vitest";
import { consumedItemCounts, resolveBattleItemLoadout } from "./items";

describe("battle items", () => {
  const loadout = ["Overclock", "overclock", "mystery", { id: " guard-patch " }, "recovery-patch"];
  const inventory = { battle_item_overclock: 1, battle_item_guard: 2, battle_item_recovery: 5 };

  it("come along only as far as they are in stock, three at most", () => {
    expect(resolveBattleItemLoadout(loadout, inventory)).toEqual([
      "overclock",
      "guard-patch",
      "recovery-patch",
    ]);
    expect(resolveBattleItemLoadout(loadout, {})).toEqual([]);
  });

  it("come along unseen when the loadout is trusted", () => {
    expect(resolveBattleItemLoadout(loadout, {}, { trusted: true })).toEqual([
      "overclock",
      "overclock",
      "guard-patch",
    ]);
  });

  it("are counted by their store id once used", () => {
    expect(consumedItemCounts(["overclock", "mystery", "overclock", "guard-patch"])).toEqual({
      battle_item_overclock: 2,
      battle_item_guard: 1,
    });
  });
});
