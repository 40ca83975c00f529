/*
 * Checks the online battle menus: the invite list, the search, the ladder and the scrolling of
 * their rows. Row builders are called with a bare state, while menu actions run on a test pet and
 * are judged by what they leave on it. An action that needs the server puts its request in
 * `pendingCanvasOnlineAction`, so no network is involved.
 */
import { describe, expect, it } from "vitest";
import type { BattleTarget, OnlineBattleState } from "../../data/online-battles";
import { testPet } from "../testing";
import {
  confirmInviteSelection,
  leaveInviteList,
  leaveRankedList,
  moveOnlineSelection,
  newOnlineBattleState,
  runRankedPrimaryAction,
  setOnlineSearchQuery,
  setOnlineSelection,
} from "./online-menus";
import {
  buildInviteTargetRows,
  buildRankedRows,
  describeRankedPrimaryAction,
  scrollWindowStart,
} from "./player-lists";

const tamer = (userId: number, name: string, partner = "Torvane"): BattleTarget => ({
  userId,
  player: { name },
  activeOmbrix: { name: partner },
});

/**
 * Only the first two can be listed: the third is marked as not battleable and the fourth has no
 * pet. The accent and the double space in the first name are there for the search cases.
 */
const TARGETS = [
  tamer(1, "Éva  Smith"),
  tamer(2, "Bo", "Fenmaw"),
  { ...tamer(3, "Away"), battleable: false },
  { userId: 4, player: { name: "Alone" } },
];
/**
 * Seen from user 9, only "mine" is an outgoing invitation that is still open. "old" was declined
 * and "theirs" comes from the other player, so neither may block an invitation to player 1. The
 * mixed number and string ids and the capital in "Pending" check that the comparison ignores such
 * differences.
 */
const INVITATIONS = [
  { id: "old", requesterUserId: 9, recipientUserId: "1", status: "declined" },
  { id: "mine", requesterUserId: "9", recipientUserId: "2", status: "Pending" },
  { id: "theirs", requesterUserId: 1, recipientUserId: 9, status: "pending" },
];

/**
 * The merge is shallow: a given `rankedState` replaces the default as a whole.
 */
function stateOf(changes: Partial<OnlineBattleState>): OnlineBattleState {
  return { ...newOnlineBattleState(), ...changes };
}

function onlinePet(screen: "ONLINE_INVITE_LIST" | "ONLINE_RANKED_LIST", changes: Partial<OnlineBattleState>) {
  return testPet("Brindle", { state: { screen, onlineBattle: stateOf(changes) } });
}

describe("the invite list", () => {
  // A query of only spaces and punctuation filters nothing, like an empty one. "eva-smith" finds
  // "Éva  Smith" although accent, case and separator differ, and "FENM" matches the beginning of a
  // pet's name. "alone" names a player without a pet, so the list has no rows at all.
  it.each([
    { searchQuery: "", found: ["1", "2"] },
    { searchQuery: " -!", found: ["1", "2"] },
    { searchQuery: "eva-smith", found: ["1"] },
    { searchQuery: "FENM", found: ["2"] },
    { searchQuery: "alone", found: [] },
  ])("matches player and pet names: $searchQuery", ({ searchQuery, found }) => {
    const rows = buildInviteTargetRows(stateOf({ targets: TARGETS, searchQuery }));
    expect(rows.map((row) => row.kind === "target" && row.id)).toEqual(found);
  });

  it("invites a player only once", () => {
    const pet = onlinePet("ONLINE_INVITE_LIST", {
      targets: TARGETS,
      invitations: INVITATIONS,
      currentUserId: 9,
    });
    confirmInviteSelection(pet);
    expect(pet.pendingCanvasOnlineAction).toEqual({ type: "send-invite", targetUserId: "1" });
    // Ends the loading state and moves to the second row, player 2, whom "mine" already invites.
    // Confirming must then leave the request null and only show a status.
    Object.assign(pet.onlineBattle ?? {}, { loading: false, selection: 1 });
    pet.pendingCanvasOnlineAction = null;
    confirmInviteSelection(pet);
    expect([pet.pendingCanvasOnlineAction, pet.onlineBattle?.status]).toEqual([null, "INVITE PENDING"]);

    // Leaving withdraws the open outgoing invitation, but neither the declined nor the incoming
    // one.
    leaveInviteList(pet);
    expect(pet.pendingCanvasOnlineAction).toEqual({
      type: "cancel-outgoing-invites",
      invitationIds: ["mine"],
    });
    expect(pet.screen).toBe("BATTLE_MODE_SELECT");
  });

  // Loading takes precedence over an old error, and both hide the available players. Confirming on
  // an error asks for a refresh.
  it("shows the loading or error status instead of players", () => {
    const [loading] = buildInviteTargetRows(stateOf({ targets: TARGETS, loading: true, error: "OLD" }));
    expect(loading).toMatchObject({ title: "LOADING", meta: "CLOUD SYNC" });
    const pet = onlinePet("ONLINE_INVITE_LIST", { error: "LOGIN REQUIRED" });
    confirmInviteSelection(pet);
    expect(pet.pendingCanvasOnlineAction).toEqual({ type: "refresh-invite" });
  });
});

// Of the 25 letters, 18 are kept. The selection returns to 0, since row 4 may not exist in the
// newly filtered list.
it("truncates a long search query", () => {
  const pet = onlinePet("ONLINE_INVITE_LIST", { selection: 4 });
  setOnlineSearchQuery(pet, "abcdefghijklmnopqrstuvwxy");
  expect(pet.onlineBattle).toMatchObject({ searchQuery: "abcdefghijklmnopqr", selection: 0 });
});

describe("the ladder", () => {
  // Ranks 1 to 8 belong to pets 10 to 17, all of the same user, so marking rows by user instead of
  // by pet would mark the whole ladder.
  const ranking = Array.from({ length: 8 }, (_, place) => ({
    rank: place + 1,
    petId: place + 10,
    userId: 5,
  }));

  it("marks the player's entered pet, but not their other pets", () => {
    const state = stateOf({
      rankedState: { ranking, me: { petId: "12", userId: 5 }, nextOpponent: { petId: 11 } },
    });
    const marked = buildRankedRows(state).flatMap((row) =>
      row.kind === "ranked" && (row.isMe || row.isNext) ? [[row.id, row.isMe]] : [],
    );
    expect(marked).toEqual([
      ["11", false],
      ["12", true],
    ]);
  });

  // `canChallenge` decides first, even at rank 1 without a next opponent. Otherwise a missing
  // opponent gives "TOP" and a known one "WAIT". Those two labels offer nothing to run, so the
  // action returns false.
  it.each([
    { of: "has no ranked state yet", rankedState: null, label: "JOIN" },
    {
      of: "can challenge, even at rank 1",
      rankedState: { participating: true, canChallenge: true, me: { rank: 1 } },
      label: "FIGHT",
    },
    { of: "has nobody above", rankedState: { participating: true, me: { rank: 2 } }, label: "TOP" },
    {
      of: "must wait",
      rankedState: { participating: true, me: { rank: 2 }, nextOpponent: {} },
      label: "WAIT",
    },
  ])("offers $label to a player who $of", ({ rankedState, label }) => {
    const pet = onlinePet("ONLINE_RANKED_LIST", { rankedState });
    expect(describeRankedPrimaryAction(stateOf({ rankedState })).label).toBe(label);
    expect(runRankedPrimaryAction(pet)).toBe(label === "JOIN" || label === "FIGHT");
  });

  // Moving up from row 0 is refused, while moving down by 9 stops at row 7, the last of eight.
  // With the card of row 3 open, the same calls scroll the card and keep the selection: two steps
  // reach its end at 4 and the third returns false. The first leave only closes the card.
  it("opens a detail card, which captures scrolling and closes before the ladder", () => {
    const pet = onlinePet("ONLINE_RANKED_LIST", { rankedState: { ranking } });
    expect([moveOnlineSelection(pet, -1), moveOnlineSelection(pet, 9), pet.onlineBattle?.selection]).toEqual([
      false,
      true,
      7,
    ]);
    setOnlineSelection(pet, 3);
    const scrolled = [1, 1, 1].map((step) => moveOnlineSelection(pet, step));
    expect(scrolled).toEqual([true, true, false]);
    expect(pet.onlineBattle).toMatchObject({ selection: 3, rankedDetailIndex: 3, rankedDetailScroll: 4 });
    leaveRankedList(pet);
    expect([pet.onlineBattle?.rankedDetailIndex, pet.transitionTarget]).toEqual([null, null]);
    leaveRankedList(pet);
    expect(pet.transitionTarget).toBe("BATTLE_MODE_SELECT");
  });
});

// Row 5 of 8 is shown as the lower of rows 4 and 5. A selection beyond the end or an empty list
// gives 0, never a negative start.
it.each([
  [8, 5, 4],
  [8, 0, 0],
  [1, 3, 0],
  [0, 0, 0],
])("with %i rows and row %i selected, shows two rows starting at %i", (count, selection, first) => {
  expect(scrollWindowStart(count, selection, 2)).toBe(first);
});
