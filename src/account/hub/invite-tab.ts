/*
 * Runs the invite tab: a searchable list of tamers above the live invitations. While the tab is
 * open, the watcher pushes invitation snapshots into `showSnapshot`, which redraws the invitations
 * and then reloads the tamers, because the invitations decide which tamers show as "Pending".
 * Typing in the search field reloads the tamers after a short pause. The buttons send, answer or
 * play invitations, and their progress goes to the status line.
 */
import type { LiveInviteSnapshot } from "../../cloud/battles/invitation-rules";
import type { InvitationAnswer } from "../../cloud/battles/invitation-watcher";
import { pendingSentInvitations } from "../../core/battles/player-lists";
import type { BattleTarget } from "../../data/online-battles";
import { FIRST_BATTLE_STAGE } from "../../data/pet-fields";
import { latestOnly } from "../../shared/flight";
import { isSameId } from "../../shared/ids";
import { html } from "../../shared/markup";
import { searchKey } from "../../shared/names";
import { renderEmptyState, renderErrorRow, renderList } from "./cloud-markup";
import type { HubContext, HubTab } from "./hub-tab";
import { renderInvitationRow, renderPlayerSearchRow } from "./player-cards";

const STATUS = "battle-invite-status";
const SEARCH = "battle-invite-search-input";
const TAMERS = "battle-invite-search-results";
const INVITATIONS = "battle-invitations";
const SEARCH_DEBOUNCE_MS = 180;

/**
 * The first text is shown while the request runs. The second is used only if the reply brings no
 * battle.
 */
const ANSWER_TEXTS: Readonly<Record<InvitationAnswer, readonly [during: string, after: string]>> = {
  accept: ["Accepting invite", "Accepted. Waiting for the challenger."],
  decline: ["Declining invite", "Invite declined."],
  cancel: ["Cancelling invite", "Invite cancelled."],
};

export const INVITE_PANEL = html`
  <p id="${STATUS}" class="cloud-status" role="status">Choose a tamer for a live battle.</p>
  <label class="cloud-search">Tamers Online
    <input id="${SEARCH}" type="search" placeholder="SEARCH" aria-label="Search tamers or partners" autocomplete="off" maxlength="40">
  </label>
  <div id="${TAMERS}" class="cloud-list"></div>
  <h3>Live Invites</h3>
  <div id="${INVITATIONS}" class="cloud-list"></div>`;

export function createInviteTab({
  view,
  cloudClient,
  online,
  getPet,
  save,
  syncEconomy,
}: HubContext): HubTab {
  const { watcher, battles } = online;
  const field = view.find<HTMLInputElement>(SEARCH);
  const beginLoad = latestOnly();
  // The latest invitations, kept for marking invited tamers and for finding the one to play. Empty
  // until the first snapshot arrives.
  let snapshot: LiveInviteSnapshot = { invitations: [], user: null };
  let searchTimer: ReturnType<typeof setTimeout> | undefined;

  function drawTamers(targets: readonly BattleTarget[]): void {
    // Reads the field anew, so a reply that lands while the player is still typing is filtered by
    // the newer text. An empty query matches every tamer.
    const query = searchKey(field.value);
    const sent = pendingSentInvitations({ ...snapshot, currentUserId: snapshot.user?.id ?? null });
    // Matches on the player's name and the partner's name together, so either finds the row.
    const rows = targets
      .filter(({ player, activeOmbrix }) =>
        searchKey(`${player?.name ?? ""} ${activeOmbrix?.name ?? ""}`).includes(query),
      )
      .map((target) => {
        const isInvited = sent.some(({ recipientUserId }) => isSameId(recipientUserId, target.userId));
        return renderPlayerSearchRow(target, { isInvited });
      });
    view.show(TAMERS, renderList(rows, query ? "No tamers found" : "No tamers online"));
  }

  async function loadTamers(): Promise<void> {
    const isLatest = beginLoad();
    // One character is too short for the server: "p" filters the list of online players here,
    // while "py" goes to `searchUsers`.
    const query = searchKey(field.value);
    try {
      // The list of online players is bounded, so a search has to ask the server.
      const { users = [] } = await (query.length > 1
        ? cloudClient.searchUsers(query)
        : cloudClient.listBattleTargets());
      // With several loads under way, only the one started last may draw. The same goes for its
      // error.
      if (isLatest()) drawTamers(users);
    } catch (error) {
      if (isLatest()) view.show(TAMERS, renderErrorRow(error));
    }
  }

  function showSnapshot(next: LiveInviteSnapshot): void {
    // Must be stored before the tamers load, since `drawTamers` works out the pending ones from
    // it.
    snapshot = next;
    const rows = next.invitations.map((invitation) => renderInvitationRow(invitation, next.user?.id));
    view.show(INVITATIONS, renderList(rows, "No invitations yet"));
    // Not awaited, as the invitations are already on screen. `loadTamers` handles its own failure,
    // so nothing is left unhandled.
    void loadTamers();
  }

  async function answerInvitation(id: string, answer: InvitationAnswer): Promise<void> {
    const [during, after] = ANSWER_TEXTS[answer];
    const isAccepting = answer === "accept";
    view.say(STATUS, during);
    // Only accepting leads to a battle, so only then is `save` handed to the watcher. Declining
    // and cancelling leave the stored pet alone.
    const invitation = await watcher.respond(id, answer, isAccepting ? { before: save } : {});
    view.say(STATUS, invitation.challenge ? "Battle accepted." : after);
    if (isAccepting) await syncEconomy(invitation);
    // A reply that already holds the challenge is played at once. Otherwise the invitation waits
    // for the challenger.
    if (invitation.challenge) await battles.playOnce(invitation);
  }

  field.addEventListener("input", () => {
    clearTimeout(searchTimer);
    // Shown at the first keystroke, so the old rows do not pass for results of the new text.
    view.show(TAMERS, renderEmptyState("Searching"));
    // Each keystroke restarts the wait. Typing "pyr" with less than 180 ms between the letters
    // starts one load, not three.
    searchTimer = setTimeout(loadTamers, SEARCH_DEBOUNCE_MS);
  });
  view.onAction(STATUS, {
    async "invite-user"(userId) {
      view.say(STATUS, "Sending invite");
      await save();
      const invitation = await cloudClient.createBattleInvitation(userId);
      view.say(STATUS, `Invite sent to ${invitation.recipient?.name || "tamer"}.`);
      // Neither needs the other, so they run side by side. The action ends, and frees the buttons,
      // when both are done or one fails.
      await Promise.all([syncEconomy(invitation), watcher.refresh()]);
    },
    "accept-invite": (id) => answerInvitation(id, "accept"),
    "decline-invite": (id) => answerInvitation(id, "decline"),
    "cancel-invite": (id) => answerInvitation(id, "cancel"),
    "play-invite-result"(id) {
      // No active pet counts as stage 0. The thrown message is what the player reads, because
      // `onAction` writes it to the status line.
      if ((getPet()?.stage ?? 0) < FIRST_BATTLE_STAGE)
        throw new Error("Your active partner must reach stage 3 before it can battle.");
      const invitation = snapshot.invitations.find((other) => isSameId(other.id, id));
      // Returned so that `onAction` can wait for it. An invitation that has left the snapshot
      // since the row was drawn gives undefined, and nothing plays.
      return invitation && battles.play(invitation);
    },
  });

  return {
    async enter() {
      view.show(TAMERS, renderEmptyState("Loading tamers"));
      view.show(INVITATIONS, renderEmptyState("Loading invitations"));
      // Watching starts before the first load, so a change that arrives in the meantime is not
      // missed.
      watcher.watchClosely(showSnapshot);
      try {
        showSnapshot(await watcher.loadInvitationSnapshot());
      } catch (error) {
        // The tamers load only after a snapshot, so without one neither list would ever leave its
        // loading row.
        for (const id of [TAMERS, INVITATIONS]) view.show(id, renderErrorRow(error));
      }
    },
    // Passing null takes `showSnapshot` off the watcher, so a tab that is not showing is no longer
    // redrawn.
    leave: () => watcher.watchClosely(null),
  };
}
