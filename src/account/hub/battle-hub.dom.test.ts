/*
 * Drives the battle hub in a DOM against fake cloud clients and checks what the player sees.
 * `showHub` builds a real hub, opens its tabs in turn and hands back a `receive` function that
 * plays the part of the invitation watcher. The tests then press buttons through `click`, which
 * finds them by `data-action`, and read the resulting text, buttons or the dialog's `data-unread`
 * mark. The last test skips the hub and renders invitation rows directly. Tests that depend on the
 * mark running out use fake timers.
 */
import { afterEach, expect, it, onTestFinished, vi } from "vitest";
import type { OnlineBattles } from "../../cloud/battles/online-battles";
import type { CloudClient } from "../../cloud/client/cloud-client";
import type { BattleInvitationResponse } from "../../cloud/client/responses";
import { createBattleHub } from "./battle-hub";
import { renderInvitationRow } from "./player-cards";

afterEach(() => document.body.replaceChildren());

/** Shows every tab, with `rows` as the content of every list. */
async function showHub(rows: object[], requests: object = {}) {
  // The first row doubles as the player's own ranked entry, the next opponent and the last battle,
  // so an empty `rows` also means not participating and nothing played.
  const [first = null] = rows;
  // One reply carries the lists under their different names, so the same function can stand behind
  // each request and a tab picks out the key it needs.
  const lists = { users: rows, opponents: rows, ranking: rows, challenges: rows, invitations: rows };
  const list = async () => ({ ...lists, participating: first !== null, me: first, nextOpponent: first });
  const cloudClient = {
    listBattleTargets: list,
    listOpponents: list,
    listBattleRanking: list,
    listChallenges: list,
    getRankedBattleState: list,
    ...requests,
  };
  let onSnapshot: ((snapshot: object) => void) | null = null;
  // Keeps the listener that the invite tab registers, so that a test can push a snapshot by hand.
  // Leaving that tab sets it back to null.
  const watchClosely = (listener: typeof onSnapshot) => {
    onSnapshot = listener;
  };
  const online = {
    watcher: { loadInvitationSnapshot: list, watchClosely },
    // The challenge is the whole row, so hostile fields in a row reach the spotlight too.
    lastPlayed: () => first && { challenge: first },
  };
  const hub = createBattleHub({
    host: document.body,
    cloudClient: cloudClient as unknown as CloudClient,
    online: online as unknown as OnlineBattles,
    getPet: () => null,
    getPetId: () => 1,
    getUser: () => null,
    save: async () => {},
    syncEconomy: async () => {},
    paintAvatars() {},
    playSound() {},
  });
  // Awaiting each mode lets a tab finish loading before the next one opens. The defender tab is
  // left showing, and the invite tab has been left again.
  for (const mode of ["invite", "ranked", "defender"] as const) await hub.showBattleHubModal(mode);
  // The current user is number 1, which decides whether an invitation counts as sent or received.
  // Without a registered listener `receive` does nothing.
  return { hub, receive: (invitations: object[]) => onSnapshot?.({ invitations, user: { id: 1 } }) };
}
const click = (action: string) => document.querySelector<HTMLElement>(`[data-action=${action}]`)?.click();

it("shows empty lists when there are no other players", async () => {
  await showHub([]);
  // The texts come in document order: two lists of the invite tab, one of the ranked tab, then
  // opponents, ranking and results of the defender tab.
  expect([...document.querySelectorAll(".cloud-empty-state")].map((row) => row.textContent)).toEqual([
    "No tamers online",
    "No invitations yet",
    "No ranked tamers yet",
    "No defenders online",
    "No ranked players",
    "No results yet",
  ]);
});

it("shows hostile names as text everywhere", async () => {
  // The quotes would end an attribute and the `>` would end a tag, so the name tests both
  // attribute values and element text.
  const name = `"'><script>alert(1)</script><u onclick="x">`;
  const pet = { name, rosterId: name, asset: name };
  const player = { name, avatarAppearance: { hair: name } };
  const sides = { attackerSnapshot: pet, defenderSnapshot: pet, requester: player, recipient: player };
  // A single row serves as target, ranking entry, challenge and invitation, so it sets the name in
  // the fields that any of those renderers read.
  await showHub([
    { ...pet, ...sides, id: name, userId: name, phase: name, attribute: name, player, activeOmbrix: pet },
  ]);
  // The preview is drawn only once an opponent is selected, so this click brings one more place
  // with names into the check.
  click("challenge");
  expect(document.querySelector(".battle-preview-side.defender strong")?.textContent).toBe(name);
  expect(document.querySelectorAll("script, u, [onclick]")).toHaveLength(0);
});

it("says why a result cannot be played without a grown partner", async () => {
  // A completed invitation needs a `challenge` to get its "Play" button. The hub's `getPet`
  // returns null, which counts as stage 0.
  await showHub([{ id: 2, status: "accepted", phase: "completed", challenge: {} }]);
  click("play-invite-result");
  await expect
    .poll(() => document.querySelector("#battle-invite-status")?.textContent)
    .toContain("must reach stage 3");
});

it("sends one challenge for a double click, and shows its refusal", async () => {
  const createChallenge = vi.fn(() => Promise.reject(new Error("Not enough energy")));
  await showHub([{ id: 2, name: "Pyrrel" }], { createChallenge });
  click("challenge");
  // `challenge` holds the view's one-action lock until its await resumes. This gives that
  // microtask its turn; otherwise the next click would be dropped as a second action.
  await Promise.resolve();
  click("confirm-challenge");
  // The first click is still waiting for its request here, so the lock drops this one.
  click("confirm-challenge");
  await expect
    .poll(() => document.querySelector("#battle-publish-status")?.textContent)
    .toBe("Not enough energy");
  expect(createChallenge).toHaveBeenCalledTimes(1);
});

it("ignores the second click when a response changes the button below it", async () => {
  vi.useFakeTimers();
  // Registered before anything can fail, so that the real timers come back for the next test even
  // after a failed assertion.
  onTestFinished(() => void vi.useRealTimers());
  const updateRankedBattleParticipation = async () => ({ participating: true });
  await showHub([], { updateRankedBattleParticipation });
  const dialog = document.querySelector("#battle-hub-modal")!;
  // Lets the mark from opening the dialog run out. The mark found at the end must then come from
  // the response to the click.
  vi.advanceTimersByTime(1000);
  expect(dialog.matches("[data-unread]")).toBe(false);
  click("toggle-ranked");
  await vi.waitFor(() =>
    expect(document.querySelector("#btn-ranked-toggle")?.textContent).toBe("Leave Ranked"),
  );
  expect(dialog.matches("[data-unread]")).toBe(true);
});

it("ignores presses for a moment when an invitation moves the buttons, and only then", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { hub, receive } = await showHub([]);
  // `showHub` ended on another tab, which unregistered the listener. Without going back, `receive`
  // would reach nobody.
  await hub.showBattleHubModal("invite");
  const dialog = document.querySelector("#battle-hub-modal")!;
  const [sent, received] = [
    { id: 2, recipientUserId: 3 },
    { id: 4, recipientUserId: 1 },
  ];
  const isUnreadAfter = (invitations: object[]) => {
    // Clears the mark of the previous step first, so each result speaks for one snapshot only.
    vi.advanceTimersByTime(1000);
    receive(invitations.map((invitation) => ({ status: "pending", ...invitation })));
    return dialog.matches("[data-unread]");
  };
  // The three steps go from no buttons to "Cancel" for 2, then to the same button with a new power
  // chip, then to "Accept" and "Decline" for 4 above it. Only the first and last change the
  // buttons.
  expect(isUnreadAfter([sent])).toBe(true);
  expect(isUnreadAfter([{ ...sent, attackerSnapshot: { power: 9 } }])).toBe(false);
  expect(isUnreadAfter([received, sent])).toBe(true);
});

// User 1 sent the invitation and user 2 received it, so each row of the table reads as a state, a
// side and the buttons that side gets.
it.each<[Partial<BattleInvitationResponse>, number, string[]]>([
  [{ status: "pending" }, 2, ["Accept", "Decline"]],
  [{ status: "pending" }, 1, ["Cancel"]],
  [{ status: "accepted", phase: "waiting_ready" }, 1, ["Cancel"]],
  [{ status: "accepted", phase: "waiting_ready" }, 2, []],
  [{ status: "accepted", phase: "completed", challenge: {} }, 2, ["Play"]],
  [{ status: "expired" }, 1, []],
])("offers for %o and user %i the buttons %o", (fields, userId, expected) => {
  const invitation = { id: 5, requesterUserId: 1, recipientUserId: 2, ...fields };
  document.body.innerHTML = String(renderInvitationRow(invitation, userId));
  expect([...document.querySelectorAll("button")].map((button) => button.textContent)).toEqual(expected);
});
