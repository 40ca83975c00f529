/*
 * Checks the roster selection by calling its state functions directly and passing points to the
 * hit test, with no drawing. Tests that need a state build a fresh one, open a category and then
 * search, step, scroll or press. The expected scroll positions and hits follow from a 96 by 96
 * canvas, rows 20 high and a list viewport 67 high.
 */
import { describe, expect, test } from "vitest";
import type { RosterRecord } from "../../data/rosters";
import { hitRosterSelect } from "./hits";
import { visibleRosterCategories } from "./roster-list";
import {
  applyRosterSelectHit,
  backToRosterList,
  createRosterSelectState,
  filterRosterList,
  openEggUnlockInfo,
  openRosterCategory,
  type RosterSelectOptions,
  scrollRosterList,
  selectedEggOption,
  setRosterSearchQuery,
  stepRosterSelection,
} from "./roster-selection";

/**
 * Fills in just a few fields; the changes are spread last so that they replace the defaults.
 */
const roster = (id: string, changes: Partial<RosterRecord> = {}): RosterRecord => ({
  id,
  startOmbrix: `${id} egg`,
  ombrixData: [{ name: `${id} egg`, stage: 0 }],
  ...changes,
});

/**
 * The official list has 8 entries: the two bazok rosters become one device, followed by quac-kdt
 * and the six lone ones. The vaddorin roster belongs to the original category.
 */
const ROSTERS = [
  roster("bazok-v1", { ombrixData: [{ name: "Brûlo", stage: 1 }] }),
  roster("bazok-v2", { eggUnlock: { battleWins: 10, deviceId: "ombrix" } }),
  roster("quac-kdt"),
  ...Array.from({ length: 6 }, (_, index) => roster(`lone-${index}`)),
  roster("vaddorin", { rosterCategory: "original", eggOptions: [] }),
];

function listOf(category: string, options: Partial<RosterSelectOptions> = {}) {
  const state = createRosterSelectState({ rosters: ROSTERS, ...options });
  openRosterCategory(state, category);
  return state;
}

const at = (x: number, y: number) => ({ x, y, width: 96, height: 96 });

describe("the list", () => {
  // A blank query keeps the whole list. Accents and case are ignored, and every word must occur in
  // the same entry, so "brulo quac" finds nothing although each word has a match.
  test.each([
    ["  ", 8],
    ["brulo", 1],
    ["BRÛLO bazok", 1],
    ["brulo quac", 0],
    ["lone", 6],
  ])("a search for %j finds %i", (query, count) => {
    const state = listOf("official");
    setRosterSearchQuery(state, query);
    expect(filterRosterList(state)).toHaveLength(count);
  });

  test("repeating a search keeps the cursor", () => {
    const state = listOf("official");
    expect(setRosterSearchQuery(state, "lone".padEnd(40, "-"))).toBe(true);
    expect(state.searchQuery).toHaveLength(32);
    setRosterSearchQuery(state, "lone");
    stepRosterSelection(state, 2);
    // An equal query returns before the cursor is reset, so index 2 survives.
    expect(setRosterSearchQuery(state, "lone")).toBe(false);
    expect(state.selectedIndex).toBe(2);
  });

  test.each([true, false])("custom rosters have a price only with the marketplace (%s)", (isOpen) => {
    // Owning a custom roster keeps the custom card visible in both cases, so only its description
    // differs.
    const rosters = [roster("mine", { isCustom: true })];
    const cards = visibleRosterCategories({ rosters, customRosterMarketplaceEnabled: isOpen });
    expect(cards.some(({ description }) => description.includes("$"))).toBe(isOpen);
  });

  test("custom rosters are offered to owners and where they can be commissioned", () => {
    const ids = (options: Partial<RosterSelectOptions>) =>
      visibleRosterCategories(listOf("official", options)).map(({ id }) => id);
    expect(ids({})).toEqual(["official", "original"]);
    expect(ids({ customRosterMarketplaceEnabled: true })).toContain("custom");
    expect(ids({ rosters: [roster("mine", { isCustom: true })] })).toContain("custom");
    expect(openRosterCategory(listOf("official"), "custom")).toBe(false);
  });

  test("the cursor stops at both ends and stays visible", () => {
    const state = listOf("official");
    stepRosterSelection(state, 99);
    // Row 7 ends at 160, so a viewport of 67 must scroll to 93 to show all of it.
    expect(state).toMatchObject({ selectedIndex: 7, scrollY: 8 * 20 - 67 });
    stepRosterSelection(state, -99);
    expect(state).toMatchObject({ selectedIndex: 0, scrollY: 0 });
    expect(scrollRosterList(state, -5)).toBe(false);
  });

  test("the hit test accounts for scrolling", () => {
    const state = listOf("official");
    scrollRosterList(state, 30);
    expect(hitRosterSelect(state, at(40, 40))).toEqual({ type: "row", index: 2 });
    // A y of 60 falls on row 1, but this category has a single roster.
    expect(hitRosterSelect(listOf("original"), at(40, 60))).toBeNull();
    expect(hitRosterSelect(state, at(89, 6))).toEqual({ type: "close" });
    expect(hitRosterSelect(state, at(20, 20))).toEqual({ type: "search" });
  });
});

describe("opening a row", () => {
  test("a device's eggs wrap around, and a locked one shows its requirement", () => {
    const state = listOf("official");
    applyRosterSelectHit(state, { type: "row", index: 0 });
    expect(state).toMatchObject({ mode: "egg", selectedEggIndex: 0 });
    expect(openEggUnlockInfo(state)).toBe(false);
    // Stepping back from egg 0 wraps to the last one, bazok-v2, which is locked without the 10
    // wins.
    stepRosterSelection(state, -1);
    expect(selectedEggOption(state)).toMatchObject({
      rosterId: "bazok-v2",
      requirement: "WIN 10 BATTLES WITH THIS DEVICE",
    });
    expect(openEggUnlockInfo(state)).toBe(true);
    // The same point closes the screen when no dialog is open.
    expect(hitRosterSelect(state, at(89, 6))).toBeNull();
    expect(hitRosterSelect(state, at(48, 72))).toEqual({ type: "unlock-info-close" });
    backToRosterList(state);
    expect(state).toMatchObject({ mode: "list", unlockDialog: false, eggOptions: [] });
  });

  test.each([
    ["v2", "bazok-v2"],
    ["ombrix", "bazok-v1"],
  ])("after a search for %j, a device opens at the egg of %s", (query, rosterId) => {
    const state = listOf("official");
    setRosterSearchQuery(state, query);
    // For "v2" the only matching egg is locked, and it is still chosen over the unlocked bazok-v1.
    applyRosterSelectHit(state, { type: "row", index: 0 });
    expect(selectedEggOption(state)?.rosterId).toBe(rosterId);
  });

  test("a roster with one egg opens its detail page", () => {
    const state = listOf("official");
    // Index 99 is clamped to the last row, so there is a previous roster but no next one, and the
    // last point below hits nothing.
    expect(applyRosterSelectHit(state, { type: "row", index: 99 })).toBe(true);
    expect(state.mode).toBe("detail");
    const controls = [at(60, 94), at(10, 84), at(20, 50), at(80, 50)];
    expect(controls.map((point) => hitRosterSelect(state, point)?.type)).toEqual([
      "hatch",
      "back",
      "prev",
      undefined,
    ]);
  });
});
