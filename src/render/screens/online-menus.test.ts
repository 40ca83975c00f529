/*
 * Drives the invite list and the ranked ladder through simulated taps, drags and drawing, using a
 * fake renderer and a pet whose online state each test adjusts. Hit tests name the control found
 * at a pixel, taps also run its action, and the drawing tests look for exact filled rectangles.
 * The ten players are numbered from 1 in list order, so the player at index 3 has user id 4.
 */
import { describe, expect, it } from "vitest";
import { newOnlineBattleState } from "../../core/battles/online-menus";
import { testPet } from "../../core/testing";
import type { OnlineBattleState, RankedState } from "../../data/online-battles";
import type { DeviceScreens } from "../device-screen";
import { testRenderer, testTapper } from "../testing";
import { pixelFontName } from "../text/text-fitting";
import { onlineInvites } from "./online-invites";
import { rankedLadder } from "./ranked-ladder";

const SCREENS: DeviceScreens = { ONLINE_INVITE_LIST: onlineInvites, ONLINE_RANKED_LIST: rankedLadder };
const { renderer } = testRenderer();
const finger = testTapper(SCREENS, renderer);
const PLAYERS = Array.from({ length: 10 }, (_, place) => ({
  userId: place + 1,
  activeOmbrix: { name: "Fenwick" },
}));

/**
 * Builds a pet on the given screen with the ten players as targets. The changes are spread last,
 * so a test can replace the targets or the selection.
 */
function onlinePet(
  screen: "ONLINE_INVITE_LIST" | "ONLINE_RANKED_LIST",
  changes: Partial<OnlineBattleState> = {},
) {
  const onlineBattle = { ...newOnlineBattleState(), targets: PLAYERS, ...changes };
  const pet = testPet("Brindle", { state: { screen, onlineBattle } });
  return {
    pet,
    hitAt: (x: number, y: number) => finger.hitAt(pet, x, y),
    tap: (x: number, y: number) => finger.tap(pet, x, y),
  };
}

describe("the player list", () => {
  it("shows the selected player in the last row", () => {
    const { hitAt } = onlinePet("ONLINE_INVITE_LIST", { selection: 5 });
    // Two rows fit between the search field and the buttons. With index 5 selected, the list
    // scrolls just far enough for rows 4 and 5 to show.
    expect([hitAt(50, 20), hitAt(50, 40), hitAt(50, 60), hitAt(20, 85), hitAt(60, 85)]).toEqual([
      "ONLINE_SEARCH",
      "ONLINE_ROW_4",
      "ONLINE_ROW_5",
      "BACK",
      "ONLINE_SEND_INVITE",
    ]);
  });

  it("offers a refresh when it is empty", () => {
    const { pet, hitAt, tap } = onlinePet("ONLINE_INVITE_LIST", { targets: [] });
    expect([hitAt(50, 40), hitAt(60, 85)]).toEqual([null, "ONLINE_REFRESH"]);
    tap(60, 85);
    expect(pet.pendingCanvasOnlineAction).toEqual({ type: "refresh-invite" });
  });

  it("cancels invitations when closed by an outside tap", () => {
    const { pet, tap } = onlinePet("ONLINE_INVITE_LIST");
    // The point x 1 lies left of the list's panel, so the tap closes the menu just as the close
    // button would.
    expect(tap(1, 50)).toMatchObject({ handled: true, menuIndex: -1 });
    expect([pet.screen, pet.pendingCanvasOnlineAction?.type]).toEqual(["GAME", "cancel-outgoing-invites"]);
  });

  it("scrolls by whole rows", () => {
    const { pet } = onlinePet("ONLINE_INVITE_LIST");
    // Short drags add up: the first two of 8 pixels report no movement and the third does. The −6
    // is again too little for a row, and −60 takes the selection back to 0.
    const moved = [8, 8, 8, -6, -60].map((pixels) => onlineInvites.scroll?.(pixels, pet, renderer));
    expect(moved).toEqual([false, false, true, false, true]);
    expect(pet.onlineBattle?.selection).toBe(0);
  });
});

// Accents are stripped and inner spaces kept. A name left without a letter the font can draw gives
// the fallback, even if its hyphens would remain.
it.each([
  ["Éva  Smith", "EVA  SMITH"],
  ["Маша", "TAMER"],
  ["- 大 -", "TAMER"],
])("shows the name %s as %s", (name, shown) => {
  expect(pixelFontName(name, "TAMER")).toBe(shown);
});

describe("the ladder", () => {
  const rankedState: RankedState = { ranking: PLAYERS, participating: true, me: { userId: 1, rank: 1 } };

  it("hit-tests entries at their scrolled positions", () => {
    // The podium holds the first places, with index 0 in the middle and index 1 to its left, and
    // ordinary rows follow below.
    const { hitAt } = onlinePet("ONLINE_RANKED_LIST", { rankedState });
    expect([hitAt(45, 35), hitAt(15, 40), hitAt(50, 80), hitAt(50, 88)]).toEqual([
      "ONLINE_ROW_0",
      "ONLINE_ROW_1",
      "ONLINE_ROW_3",
      // The top player has nobody to challenge.
      null,
    ]);
    const scrolled = onlinePet("ONLINE_RANKED_LIST", { rankedState, selection: 9 });
    // With the last player selected the podium has scrolled away, so the point that gave index 0
    // now gives index 7.
    expect([scrolled.hitAt(45, 35), scrolled.hitAt(50, 75)]).toEqual(["ONLINE_ROW_7", "ONLINE_ROW_9"]);
  });

  it("ignores taps while a player's card is open", () => {
    const { pet, hitAt, tap } = onlinePet("ONLINE_RANKED_LIST", { rankedState });
    tap(45, 35);
    // The tap above opened the card of index 0, so the same point no longer reaches the row
    // beneath it.
    expect([hitAt(45, 35), hitAt(82, 66), hitAt(90, 6)]).toEqual([
      null,
      "ONLINE_RANKED_DETAIL_SCROLL_DOWN",
      "CLOSE",
    ]);
    tap(82, 66);
    expect(pet.onlineBattle?.rankedDetailScroll).toBe(2);
    // This tap closes the card, after which the podium answers again.
    tap(78, 26);
    expect(hitAt(45, 35)).toBe("ONLINE_ROW_0");
  });

  /** Draws the ladder for the player at an index and returns the rectangles that were filled. */
  function fillsFor(index: number, changes: Partial<OnlineBattleState> = {}, missingImage = "none") {
    // A clock fixed at 0 makes drawing that depends on time repeatable between calls.
    const { renderer, filled } = testRenderer({ now: () => 0 });
    const { imageAt } = renderer.assets;
    // Images whose URL contains the given text are reported as not loaded; the others go to the
    // original lookup.
    renderer.assets.imageAt = (url) => (url.includes(missingImage) ? null : imageAt(url));
    const me = { userId: index + 1, rank: index + 1 };
    const { pet } = onlinePet("ONLINE_RANKED_LIST", { rankedState: { ...rankedState, me }, ...changes });
    rankedLadder.draw(renderer, pet);
    return filled;
  }

  it.each([
    ["a bar in the row", 3, { selection: 3 }, "#31d86a 4,66,1,14"],
    ["a badge in the row", 3, { selection: 3 }, "#31d86a 71,70,20,6"],
    ["a highlight on the podium", 0, {}, "rgba(42, 210, 104, 0.18) 39,27,18,18"],
    ["a badge on the card", 3, { rankedDetailIndex: 3 }, "#31d86a 12,25,20,6"],
    ["a highlight on the card", 3, { rankedDetailIndex: 3 }, "rgba(42, 210, 104, 0.18) 12,36,18,18"],
  ])("marks only the player's own entry with %s", (_, index, changes, fill) => {
    expect(fillsFor(index, changes)).toContain(fill);
    // Drawing the same view for the player at index 9 must lose the fill, which proves that it
    // marks the player and not the selected or opened entry.
    expect(fillsFor(9, changes)).not.toContain(fill);
  });

  it.each([
    ["RankedBg2.png", /^#00ff66 8,\d+,1,32$/],
    ["Podium.png", /^#b8c2cc 34,\d+,28,15$/],
    ["RankedYou.png", /^#000000 40,-?\d+,16,8$/],
    ["RankedFrame.png", /^#cdd1d7 1,0,94,1$/],
  ])("draws a fallback only if %s is missing", (file, fill) => {
    // The patterns leave y open because selecting index 4 scrolls the ladder, which can even move
    // the podium's marker above the screen. Calling this without a file keeps the default and
    // serves as the control case.
    const hasFallback = (missing?: string) =>
      fillsFor(0, { selection: 4 }, missing).some((one) => fill.test(one));
    expect([hasFallback(file), hasFallback()]).toEqual([true, false]);
  });
});
