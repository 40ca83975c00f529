import { describe, expect, it } from "vitest";
import { newOnlineBattleState } from "../../core/battles/online-menus";
import { testPet } from "../../core/testing";
import type { OnlineBattleState, RankedState } from "../../data/online-battles";
import type { DeviceScreens } from "../device-screen";
import { testFinger, testRenderer } from "../testing";
import { shownName } from "../text/text-fitting";
import { onlineInvites } from "./online-invites";
import { rankedLadder } from "./ranked-ladder";

const SCREENS: DeviceScreens = { ONLINE_INVITE_LIST: onlineInvites, ONLINE_RANKED_LIST: rankedLadder };
const { renderer } = testRenderer();
const finger = testFinger(SCREENS, renderer);
const PLAYERS = Array.from({ length: 10 }, (_, place) => ({
  userId: place + 1,
  activeOmbrix: { name: "Fenwick" },
}));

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

describe("the list of players", () => {
  it("shows the selected one last", () => {
    const { hitAt } = onlinePet("ONLINE_INVITE_LIST", { selection: 5 });
    expect([hitAt(50, 20), hitAt(50, 40), hitAt(50, 60), hitAt(20, 85), hitAt(60, 85)]).toEqual([
      "ONLINE_SEARCH",
      "ONLINE_ROW_4",
      "ONLINE_ROW_5",
      "BACK",
      "ONLINE_SEND_INVITE",
    ]);
  });

  it("asks again where there is nobody", () => {
    const { pet, hitAt, tap } = onlinePet("ONLINE_INVITE_LIST", { targets: [] });
    expect([hitAt(50, 40), hitAt(60, 85)]).toEqual([null, "ONLINE_REFRESH"]);
    tap(60, 85);
    expect(pet.pendingCanvasOnlineAction).toEqual({ type: "refresh-invite" });
  });

  it("takes invitations back when it is left by a tap beside it", () => {
    const { pet, tap } = onlinePet("ONLINE_INVITE_LIST");
    expect(tap(1, 50)).toMatchObject({ handled: true, menuIndex: -1 });
    expect([pet.screen, pet.pendingCanvasOnlineAction?.type]).toEqual(["GAME", "cancel-outgoing-invites"]);
  });

  it("scrolls by whole rows", () => {
    const { pet } = onlinePet("ONLINE_INVITE_LIST");
    const moved = [8, 8, 8, -6, -60].map((pixels) => onlineInvites.scroll?.(pixels, pet, renderer));
    expect(moved).toEqual([false, false, true, false, true]);
    expect(pet.onlineBattle?.selection).toBe(0);
  });
});

it.each([
  ["Éva  Smith", "EVA  SMITH"],
  ["Маша", "TAMER"],
  ["- 大 -", "TAMER"],
])("shows the name %s as %s", (name, shown) => {
  expect(shownName(name, "TAMER")).toBe(shown);
});

describe("the ladder", () => {
  const rankedState: RankedState = { ranking: PLAYERS, participating: true, me: { userId: 1, rank: 1 } };

  it("is hit where its places are now", () => {
    const { hitAt } = onlinePet("ONLINE_RANKED_LIST", { rankedState });
    expect([hitAt(45, 35), hitAt(15, 40), hitAt(50, 80), hitAt(50, 88)]).toEqual([
      "ONLINE_ROW_0",
      "ONLINE_ROW_1",
      "ONLINE_ROW_3",
      // Nobody is above the first.
      null,
    ]);
    const scrolled = onlinePet("ONLINE_RANKED_LIST", { rankedState, selection: 9 });
    expect([scrolled.hitAt(45, 35), scrolled.hitAt(50, 75)]).toEqual(["ONLINE_ROW_7", "ONLINE_ROW_9"]);
  });

  it("lies behind the card of a player", () => {
    const { pet, hitAt, tap } = onlinePet("ONLINE_RANKED_LIST", { rankedState });
    tap(45, 35);
    expect([hitAt(45, 35), hitAt(82, 66), hitAt(90, 6)]).toEqual([
      null,
      "ONLINE_RANKED_DETAIL_SCROLL_DOWN",
      "CLOSE",
    ]);
    tap(82, 66);
    expect(pet.onlineBattle?.rankedDetailScroll).toBe(2);
    tap(78, 26);
    expect(hitAt(45, 35)).toBe("ONLINE_ROW_0");
  });
});
