/*
 * Exercises the status window through its public calls on a 96 by 96 screen, along with the
 * layout, the counter rows and the friend list. A helper creates a fresh pet and renderer for each
 * opening, while one window object serves all tests, so page and scroll state must live in the pet
 * and renderer. Tap coordinates are literal pixels and depend on the layout checked in the first
 * test.
 */
import { describe, expect, test } from "vitest";
import { testPet } from "../../core/testing";
import type { VPet } from "../../core/vpet";
import type { RosterRecord } from "../../data/rosters";
import { testRenderer } from "../../render/testing";
import { recruitedFriends } from "./friends";
import { statusWindowLayout } from "./layout";
import { createStatusWindow } from "./status-window";
import { getEvolutionVitalsRows } from "./vitals-rows";

const SIZE = { width: 96, height: 96 };
const [OVERVIEW, VITALS, EVOLUTION] = [0, 1, 2];
const statusWindow = createStatusWindow({});

function openStatus(menuPage: number, state: Partial<VPet> = {}) {
  const { renderer } = testRenderer();
  const pet = testPet("Brindle", { state: { screen: "STATUS", menuPage, ...state } });
  return {
    renderer,
    pet,
    tap: (x: number, y: number) => statusWindow.hit?.({ x, y, ...SIZE }, pet, renderer),
    scroll: (pixels: number) => statusWindow.scroll?.(pixels, pet, renderer),
  };
}

test("the window leaves a margin of the home screen visible", () => {
  // 92 is floor(96 * 0.96) and 88 is floor(96 * 0.92). The content starts at 4 + 13 + 16 = 33, and
  // tabs 20 wide with a gap of 1 repeat every 21 pixels.
  const { panel, content, tabs } = statusWindowLayout(SIZE);
  expect([panel, content]).toEqual([
    { x: 2, y: 4, w: 92, h: 88 },
    { x: 4, y: 33, w: 88, h: 57 },
  ]);
  expect(tabs.map(({ x }) => x)).toEqual([6, 27, 48, 69]);
});

test("tapping a tab opens its page scrolled to the top", () => {
  const { tap, pet, renderer } = openStatus(OVERVIEW);
  // The second point lies above the panel, which starts at y 4. The later tap at (50, 20) falls in
  // the third tab, which covers x 48 to 67.
  expect([tap(84, 10), tap(50, 1)]).toEqual(["CLOSE", null]);
  const tab = tap(50, 20);
  expect(tab).toBe("TAB_2");
  expect(tab && statusWindow.act?.(tab, pet, renderer)).toMatchObject({ resetStatusScroll: true });
  expect(pet.menuPage).toBe(EVOLUTION);
});

test("only an overflowing page scrolls, and no further than its end", () => {
  expect(openStatus(OVERVIEW).scroll(10)).toBe(false);
  const { scroll, renderer, pet } = openStatus(VITALS);
  expect(scroll(10_000)).toBe(true);
  const end = renderer.evolveScrollY;
  scroll(1);
  expect(renderer.evolveScrollY).toBe(end);
  pet.menuPage = OVERVIEW;
  // Both pages share one offset. Drawing the overview, which fits its viewport, clamps the offset
  // left by the vitals page to 0.
  statusWindow.draw(renderer, pet);
  expect(renderer.evolveScrollY).toBe(0);
});

test("care mistakes can be cleared once there are any", () => {
  const clearTap = (careMistakes: number) => {
    const { tap, scroll } = openStatus(VITALS, { careMistakes });
    // Brings the button under the tap: the viewport starts at y 34, so with an offset of 235 a tap
    // at y 58 reaches 259 pixels into the page.
    scroll(235);
    return tap(75, 58);
  };
  expect([clearTap(0), clearTap(2)]).toEqual([null, "CARE_MISTAKES_CLEAR"]);
});

describe("the evolution page", () => {
  test("links a card to its own species, by tap and by key", () => {
    const { tap, pet, renderer } = openStatus(EVOLUTION, { careMistakes: 0, trainingCount: 20 });
    const hit = tap(40, 70);
    expect(hit && statusWindow.act?.(hit, pet, renderer)?.fieldGuideProfile).toEqual({
      rosterId: "test-meadow",
      name: "Gallowan",
    });
    expect(statusWindow.pressKey?.("i", pet, renderer)).toBe(hit);
  });

  test("offers the evolve button only when a manual evolution is available", () => {
    const { tap, pet } = openStatus(EVOLUTION);
    expect(tap(40, 50)).toBeNull();
    // This override alone changes the second result, as the hit test asks the pet again on each
    // tap.
    pet.canRequestManualEvolution = () => true;
    expect(tap(40, 50)).toBe("EVOLUTION_MANUAL_TRIGGER");
  });
});

describe("counters", () => {
  const rows = (state: Partial<VPet>, roster: Partial<RosterRecord> = {}) =>
    new Map(
      getEvolutionVitalsRows(testPet("Brindle", { roster, state })).map(({ label, value }) => [label, value]),
    );

  test.each([
    [1, undefined],
    [2, "A"],
    [40, "Z"],
  ])("with path %i open, the last cleared area is %s", (maxPathUnlocked, area) => {
    // On path 1 nothing is cleared yet, so the lookup gives undefined; path 40 stops at the last
    // letter.
    expect(rows({ maxPathUnlocked }).get("Cleared Area")).toBe(area);
  });

  test("name the last area of a finished quest", () => {
    const questAdventures = [{ id: "isle", areas: [{ id: 1, encounters: [{ name: "Slouch" }] }] }];
    expect(rows({ pathsProgress: [1] }, { questAdventures }).get("Cleared Area")).toBe("A");
  });

  test("are whole and never negative", () => {
    // Fractions round down, negatives become 0, and the highest unlocked slot counts, not the last
    // in the list.
    const counted = rows({ trainingCount: 2.9, overfeedCount: -1, unlockedSlots: [2, 5, 3] });
    expect(["Training", "Overfeeds", "Unlocked Slot"].map((label) => counted.get(label))).toEqual([
      "2",
      "0",
      "5",
    ]);
  });

  test("include device-specific rows", () => {
    expect([...rows({}, { deviceType: "zurgo" }).keys()].slice(0, 4)).toEqual([
      "Kelsites",
      "Kelsite Level",
      "Protein OD",
      "Traited Egg",
    ]);
    // A level of 0 reads as LV 1, and a roll of 0 shows a dash.
    const rolled = rows({ gilovDailyWubo: 4, gilovQuestWubo: 0, gilovLevel: 0 }, { deviceType: "gilov" });
    expect(["GILOV Level", "Daily WUBO", "Quest WUBO"].map((label) => rolled.get(label))).toEqual([
      "LV 1",
      "4  VIEW",
      "-",
    ]);
  });
});

test("fusion-device friends are listed once, ignoring case and whitespace", () => {
  const events = [
    { rewards: { friends: ["Fenwick", " fenwick "] } },
    { rewards: { friends: ["Stranger", ""] } },
  ];
  const state = { wendalFriends: ["FENWICK"] };
  // The two spellings of Fenwick merge and the blank name drops out. Stranger keeps a tile without
  // a species, as the roster has no entry by that name.
  const friends = recruitedFriends(testPet("Brindle", { roster: { id: "wendal", events }, state }));
  expect(friends.map(({ species, isOwned }) => [species?.name, isOwned])).toEqual([
    ["Fenwick", true],
    [undefined, false],
  ]);
  expect(recruitedFriends(testPet("Brindle", { roster: { events }, state }))).toEqual([]);
});
