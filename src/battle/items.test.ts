/*
 * Checks how a loadout is reduced to known items, and how used items are counted.
 */
import { describe, expect, it } from "vitest";
import { consumedItemCounts, resolveBattleItemLoadout } from "./items";

describe("battle items", () => {
  // Two spellings of one item test that stock is counted per SKU: with one in stock the second is
  // skipped. When trusted, both are accepted, so the limit of three is reached before the recovery
  // patch.
  const loadout = ["Overclock", "overclock", "mystery", { id: " guard-patch " }, "recovery-patch"];
  const inventory = { battle_item_overclock: 1, battle_item_guard: 2, battle_item_recovery: 5 };

  it("are limited to those in stock, three at most", () => {
    expect(resolveBattleItemLoadout(loadout, inventory)).toEqual([
      "overclock",
      "guard-patch",
      "recovery-patch",
    ]);
    expect(resolveBattleItemLoadout(loadout, {})).toEqual([]);
  });

  it("skip the stock check when the loadout is trusted", () => {
    expect(resolveBattleItemLoadout(loadout, {}, { trusted: true })).toEqual([
      "overclock",
      "overclock",
      "guard-patch",
    ]);
  });

  it("are counted by SKU once used", () => {
    expect(consumedItemCounts(["overclock", "mystery", "overclock", "guard-patch"])).toEqual({
      battle_item_overclock: 2,
      battle_item_guard: 1,
    });
  });
});
