/*
 * Checks the economy from stored data to spending: normalizing, merging a pet's energy, buying,
 * the refill countdown and using a battery. The functions take the time as an argument, so a fixed
 * `NOW` makes the expected timestamps exact.
 */
import { describe, expect, it } from "vitest";
import { energyRefillCountdown, mergeServerEconomy, normalizeEconomy } from "./economy";
import { applyInventoryItem } from "./item-effects";
import { applyStoragePurchase, applyStoreSku } from "./store-items";

const NOW = 1_800_000_000_000;

describe("the economy", () => {
  it("starts with full energy and normalizes each invalid field", () => {
    const fresh = normalizeEconomy(null, NOW);
    expect(fresh).toEqual({
      energy: 20,
      maxEnergy: 20,
      bits: 0,
      lastEnergyRefillAt: NOW,
      nextEnergyRefillAt: null,
      sleepEnergyProgressSeconds: 0,
      sleepEnergyTotalPoints: 0,
      revision: 0,
      storageSlots: 6,
      usedStorageSlots: 0,
      inventory: {},
      adFree: false,
    });
    // Energy 25 is cut to the default capacity of 20, because a capacity of 0 counts as missing.
    // The bar is then full, which drops the 40 seconds of sleep progress. Slots rise to the
    // minimum of 6, and only a real `true` makes the account ad-free.
    const broken = {
      energy: 25,
      maxEnergy: 0,
      bits: "12.9",
      sleepEnergyProgressSeconds: 40,
      storageSlots: 3,
      inventory: { care_cleaner: 2.7, battery: 0, battle_item_guard: -1 },
      adFree: "yes",
    };
    expect(normalizeEconomy(broken, NOW)).toEqual({ ...fresh, bits: 12, inventory: { care_cleaner: 2 } });
  });

  it("adopts the pet's energy only with allowIncrease", () => {
    const current = { energy: 20, lastEnergyRefillAt: 5, usedStorageSlots: 1 };
    // The capacity of 30 must be ignored without `allowIncrease`, while the used storage slots are
    // adopted either way.
    const update = { energy: 7.9, maxEnergy: 30, sleepEnergyProgressSeconds: 60, usedStorageSlots: 2 };
    expect(mergeServerEconomy(current, update, NOW)).toMatchObject({
      energy: 20,
      maxEnergy: 20,
      lastEnergyRefillAt: 5,
      usedStorageSlots: 2,
    });
    // Leaving a full bar starts the refill clock, so `lastEnergyRefillAt` moves from 5 to `NOW`.
    expect(mergeServerEconomy(current, { ...update, maxEnergy: 20, allowIncrease: true }, NOW)).toMatchObject(
      {
        energy: 7,
        lastEnergyRefillAt: NOW,
        sleepEnergyProgressSeconds: 60,
      },
    );
  });
});

describe("the local store", () => {
  // 18 + 5 energy stops at the capacity of 20, and a full bar clears the sleep progress. The
  // "constructor" row makes sure that a name inherited by plain objects is not taken for an item.
  // Each purchase function accepts only the SKUs of its own map.
  it.each([
    [
      applyStoreSku,
      "energy_small",
      { bits: 600, energy: 18 },
      { bits: 100, energy: 20, sleepEnergyProgressSeconds: 0 },
    ],
    [
      applyStoreSku,
      "energy_full",
      { bits: 1000, energy: 1 },
      { bits: 0, energy: 20, lastEnergyRefillAt: NOW },
    ],
    [applyStoreSku, "bits_pack", {}, { bits: 500 }],
    [applyStoreSku, "remove_ads", { bits: 1 }, { bits: 5001, adFree: true }],
    [
      applyStoreSku,
      "care_cleaner",
      { bits: 500, inventory: { care_cleaner: 1 } },
      { inventory: { care_cleaner: 2 } },
    ],
    [applyStoreSku, "energy_small", { bits: 499 }, "NO_BITS"],
    [applyStoreSku, "battery", { bits: 9999 }, "UNKNOWN_SKU"],
    [applyStoreSku, "constructor", {}, "UNKNOWN_SKU"],
    [applyStoragePurchase, "storage_slot_9", { bits: 10_000 }, { bits: 0, storageSlots: 15 }],
    [applyStoragePurchase, "energy_one", { bits: 10_000 }, "UNKNOWN_SKU"],
  ])("%o sells %s to %j", (buy, sku, stored, expected) => {
    const economy = { lastEnergyRefillAt: 5, sleepEnergyProgressSeconds: 30, ...stored };
    const result = buy(economy, sku, NOW);
    // A refused purchase returns the normalized economy with nothing deducted.
    if (typeof expected === "object") expect(result).toMatchObject({ ok: true, economy: expected });
    else expect(result).toEqual({ ok: false, reason: expected, economy: normalizeEconomy(economy, NOW) });
  });
});

// With a capacity of 20, a point takes 21,600 / 20 = 1080 seconds. 13 missing points take 14,040
// seconds, less 300 already slept, which is 03:49:00. Half a second left rounds up to "01".
it.each([
  [7, 20, 300, "03:49:00 until full energy"],
  [0, 20, 0, "06:00:00 until full energy"],
  [19, 20, 0, "18:00 until full energy"],
  [19, 20, 1079.5, "01 until full energy"],
  [20, 20, 0, ""],
])("counts down from %d of %d energy after %d seconds of sleep", (energy, maxEnergy, progress, text) => {
  expect(energyRefillCountdown(energy, maxEnergy, progress)).toBe(text);
});

// The last battery removes its key instead of leaving a 0. A full bar or a missing battery gives
// null, hence undefined here.
it.each([
  [{ battery: 3, care_cleaner: 1 }, 5, { battery: 2, care_cleaner: 1 }],
  [{ battery: 1 }, 5, {}],
  [{ battery: 1 }, 20, undefined],
  [{}, 5, undefined],
])("using a battery from %j at %d energy leaves %j", (inventory, energy, left) => {
  const economy = normalizeEconomy({ inventory, energy }, NOW);
  expect(applyInventoryItem("battery", { economy, state: {} }, NOW)?.economy.inventory).toEqual(left);
});
