/*
 * Checks the layouts, hit tests and texts of the three shops on a small screen. The layout and hit
 * functions are called with plain view objects, so no canvas or renderer is needed.
 */
import { expect, test } from "vitest";
import { closedPopups } from "../../data/shop-popups";
import { bitsShopFooter, bitsShopLayout, formatBitsShort, hitBitsShop } from "./bits-shop";
import { careItemShopLayout, hitCareItemShop } from "./care-shop";
import { energyRefillLayout, hitEnergyRefill } from "./energy-refill";

const size = { width: 96, height: 96 };
const rect = (x: number, y: number, w: number, h: number) => ({ x, y, w, h });

test("the shops fit a 96 × 96 screen", () => {
  const bits = bitsShopLayout(size);
  expect(bits).toMatchObject({ panel: rect(1, 2, 94, 92), list: rect(5, 35, 86, 49), maxScroll: 31 });
  expect(bits.packs[0]?.buy).toEqual(rect(54, 44, 28, 14));
  // An offset of 99 is past the limit of 31, so the row's position shows that the layout clamps
  // it.
  expect(bitsShopLayout({ ...size, scrollY: 99 }).packs[2]?.row.y).toBe(60);

  const care = careItemShopLayout(size);
  expect(care).toMatchObject({ panel: rect(1, 1, 94, 94), list: rect(5, 28, 86, 56), maxScroll: 24 });
  expect(care.options[0]).toMatchObject({ row: rect(5, 28, 82, 38), buy: rect(57, 52, 28, 13) });

  // A fraction of a battery does not count as one: 0.7 leaves out the battery row.
  expect(energyRefillLayout({ ...size, batteryCount: 0.7 })).toMatchObject({
    panel: rect(1, 6, 94, 84),
    options: [{ row: rect(5, 42, 86, 20) }, { row: rect(5, 64, 86, 20) }],
    battery: undefined,
  });
  // With a battery the two options shrink from 20 to 17 pixels, and the third row ends at 75 + 20
  // = 95.
  expect(energyRefillLayout({ ...size, batteryCount: 2 })).toMatchObject({
    options: [{ row: rect(5, 37, 86, 17) }, { row: rect(5, 56, 86, 17) }],
    battery: rect(5, 75, 86, 20),
  });
});

// In the third case the scrolled buy button would span y 13 to 27 and contain the point, but the
// list starts at 35, so the panel is hit instead.
test.each([
  [hitBitsShop, { x: 60, y: 50 }, "BITS_SHOP_BUY:bits_pack"],
  [hitBitsShop, { x: 20, y: 50 }, "BITS_SHOP_LIST"],
  [hitBitsShop, { x: 60, y: 22, scrollY: 31 }, "BITS_SHOP_PANEL"],
  [hitCareItemShop, { x: 8, y: 30 }, "CARE_CLEANER_BUY:care_cleaner"],
  [hitCareItemShop, { x: 8, y: 90 }, "CARE_CLEANER_PANEL"],
  [hitEnergyRefill, { x: 8, y: 80 }, "LOW_ENERGY_BUY:energy_full"],
  [hitEnergyRefill, { x: 8, y: 80, batteryCount: 1 }, "LOW_ENERGY_USE_BATTERY"],
])("only what is visible under the point can be bought (%#)", (hit, point, expected) => {
  expect(hit({ ...size, ...point })).toBe(expected);
});

test("large balances are shortened without rounding up", () => {
  const balances = [999, 1500, 15_999, 1_250_000, 2_000_000];
  expect(balances.map(formatBitsShort)).toEqual(["999", "1,500", "15K", "1.2M", "2M"]);
});

test("an error in the footer expires together with its colour", () => {
  // The feedback ends at 1400, so 1401 is the first whole moment after it.
  const shop = {
    ...closedPopups().bitsShopPopup,
    paymentsEnabled: true,
    feedback: "ERROR",
    feedbackUntil: 1400,
    error: true,
  };
  expect(bitsShopFooter(shop, 1000)).toEqual({ text: "ERROR", error: true });
  expect(bitsShopFooter(shop, 1401)).toEqual({ text: "PICK PACK", error: false });
});
