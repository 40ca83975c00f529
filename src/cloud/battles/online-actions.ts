/*
 * Carries out what the player chose in the online menus: refreshing lists, sending, accepting and
 * cancelling invitations, and ranked play. The returned function takes the queued action off the
 * pet and runs it, then writes the outcome to the menu or hands a failure to reportFailure. Runs
 * may overlap, so each one reaches the menu through its own check, which gives null once a newer
 * run has begun. Server requests already under way are not stopped by that. Sends are also
 * chained, and the invitation list and the cancelling wait for that chain.
 */
import { ensureOnlineBattleState, showOnlineResult, showRankedState } from "../../core/battles/online-menus";
import { pendingSentInvitations } from "../../core/battles/player-lists";
import { isEnergyShortage } from "../../core/economy/economy";
import type { VPet } from "../../core/vpet";
import type { OnlineAction, OnlineBattleState } from "../../data/online-battles";
import { latestOnly } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";
import type { EconomyResponse, BattleInvitationResponse as Invitation, PetId } from "../client/responses";
import type { InvitationBattles } from "./invitation-battles";
import type { InvitationWatcher } from "./invitation-watcher";
import { normalizeOnlineError } from "./online-errors";

const MIN_SEARCH_LENGTH = 2;

/** Returns the pet while this run is the latest one, and null once it is stale. */
type Current = () => VPet | null;

export interface OnlineActionsDeps {
  cloudClient: CloudClient;
  watcher: Pick<InvitationWatcher, "respond" | "refresh" | "schedule">;
  battles: Pick<InvitationBattles, "playOnce">;
  getPet(): VPet | null;
  getPetId(): number | null;
  save(): Promise<unknown>;
  syncEconomy(response: EconomyResponse): Promise<unknown>;
  openLowEnergyPopup(): unknown;
  /** Shows a line over the device's screen, for results that no list row shows. */
  showNotice(text: string): void;
  logger: Logger;
}

/** Returns a function that runs the action queued by the online menus. The newest run owns the menu. */
export function createOnlineActions(deps: OnlineActionsDeps): () => Promise<void> {
  const { cloudClient, watcher, battles, getPet, getPetId, save, syncEconomy, showNotice, logger } = deps;
  // Each call starts a run and returns the test that tells whether it is still the newest.
  const beginRun = latestOnly();
  /** The invitation being sent. Lists wait for it, so that they show it and can cancel it. */
  let sending: Promise<unknown> = Promise.resolve();

  function show(current: Current, result: Partial<OnlineBattleState>): void {
    const pet = current();
    if (pet) showOnlineResult(pet, result);
  }

  async function refreshInviteList(current: Current, status: string): Promise<void> {
    // Cannot reject, because the stored promise has its failure swallowed.
    await sending;
    const pet = current();
    if (!pet) return;
    const query = ensureOnlineBattleState(pet).searchQuery.trim();
    // The search text is trimmed first, so a single letter between spaces still lists the usual
    // targets instead of searching.
    const [{ invitations = [], userId = null }, { users: targets = [] }] = await Promise.all([
      cloudClient.listBattleInvitations(),
      query.length >= MIN_SEARCH_LENGTH ? cloudClient.searchUsers(query) : cloudClient.listBattleTargets(),
    ]);
    // Checks for staleness again, since a newer run may have begun while the requests were in
    // flight.
    show(current, {
      mode: "invite",
      status,
      currentUserId: userId ?? cloudClient.userId,
      invitations,
      targets,
    });
  }

  async function refreshRankedState(current: Current, status: string): Promise<void> {
    const rankedState = await cloudClient.getRankedBattleState(getPetId());
    const pet = current();
    if (pet) showRankedState(pet, rankedState, status);
  }

  async function sendInvite(targetUserId: PetId, battleForm: string | undefined): Promise<void> {
    // If saving fails, no invitation is created.
    await save();
    const invitation = await cloudClient.createBattleInvitation(targetUserId, battleForm);
    await syncEconomy(invitation);
    // Asks for the pet directly rather than through the run's check: a newer action on the same
    // screen must not cancel the invitation, but leaving the screen does.
    if (getPet()?.screen === "ONLINE_INVITE_LIST") return void watcher.refresh();
    // A failed cancel is only logged, so the send itself still counts as done.
    await watcher
      .respond(invitation.id, "cancel")
      .catch((error) => logger.warn("Failed to cancel invite after leaving invite menu:", error));
  }

  /** The menu's ids may be out of date, so the server's list is added. Returns how many there were. */
  async function cancelOutgoingInvitations(knownIds: readonly PetId[]): Promise<number> {
    // An invitation still being sent would be missing from the server's list and so escape the
    // cancelling.
    await sending;
    // If the list cannot be read, the ids known to the menu are still cancelled.
    const invitations = await cloudClient.listBattleInvitations().then(
      (response) => response.invitations ?? [],
      () => [],
    );
    const sent = pendingSentInvitations({ invitations, currentUserId: cloudClient.userId });
    // Compared as text, so 12 from the menu and "12" from the server count once. Known ids 12 and
    // 15 with 15 and 18 sent give three.
    const ids = [...new Set([...knownIds, ...sent.map(({ id }) => id)].map(String))];
    // One failed cancel neither stops the others nor rejects the whole.
    await Promise.allSettled(ids.map((id) => watcher.respond(id, "cancel")));
    return ids.length;
  }

  /** The battle has been paid for and counted, so it is played even if the run is stale. */
  function playDecided(current: Current, invitation: Invitation): Promise<void> {
    show(current, { status: invitation.autoAccepted ? "AUTO ACCEPTED" : "BATTLE READY" });
    return battles.playOnce(invitation);
  }

  async function executeOnlineAction(action: OnlineAction, current: Current): Promise<void> {
    switch (action.type) {
      case "refresh-invite":
        // A search saves only if the pet has unsaved changes, while opening or refreshing the list
        // saves regardless.
        if (!action.isSearch || getPet()?._needsSave) await save();
        // The poll delay depends on the screen, so the timer is restarted with the delay that fits
        // now.
        if (!action.isSearch) watcher.schedule();
        return refreshInviteList(current, "UPDATED");
      case "send-invite": {
        // Starts after the previous send has settled, so two quick sends reach the server one
        // after the other.
        const sent = sending.then(() => sendInvite(action.targetUserId, action.battleForm));
        // The stored copy swallows the failure so that later sends and lists still run. The
        // original promise is awaited below, so this run still reports it.
        sending = sent.catch(() => {});
        await sent;
        return refreshInviteList(current, "INVITE SENT");
      }
      case "accept-invite": {
        const { invitationId, battleForm } = action;
        // Saving happens inside respond, so the popup is already held back while the save runs.
        const invitation = await watcher.respond(invitationId, "accept", { battleForm, before: save });
        await syncEconomy(invitation);
        // A challenge in the response means that the battle is decided. Without one the invitation
        // is accepted but still waits for the other player.
        if (invitation.challenge) return playDecided(current, invitation);
        showNotice("WAITING FOR RIVAL");
        return refreshInviteList(current, "INVITE ACCEPTED");
      }
      case "cancel-outgoing-invites": {
        const count = await cancelOutgoingInvitations(action.invitationIds);
        return refreshInviteList(current, count > 1 ? "INVITES CANCELLED" : "INVITE CANCELLED");
      }
      case "refresh-ranked":
        await save();
        return refreshRankedState(current, "UPDATED");
      case "toggle-ranked": {
        await save();
        const rankedState = await cloudClient.updateRankedBattleParticipation(
          action.participating,
          getPetId(),
        );
        const pet = current();
        if (pet) showRankedState(pet, rankedState, action.participating ? "JOINED RANKED" : "LEFT RANKED");
        return;
      }
      case "challenge-ranked": {
        await save();
        const invitation = await cloudClient.createRankedBattleChallenge(getPetId(), action.battleForm);
        await syncEconomy(invitation);
        if (invitation.challenge) return playDecided(current, invitation);
        // Reads the invitations again at once, without holding up the ranked list.
        void watcher.refresh();
        showNotice("INVITE SENT");
        return refreshRankedState(current, "INVITE SENT");
      }
      default:
        return show(current, { error: "USE BATTLE HUB" });
    }
  }

  function reportFailure(action: OnlineAction, current: Current, failure: unknown): void {
    logger.warn("Canvas online battle action failed:", failure);
    const error = normalizeOnlineError(failure);
    // Undefined for a stale run or a missing pet, which then counts as having no row for the
    // error.
    const hasErrorRow = current()?.screen.startsWith("ONLINE_");
    const isBattleAction = "targetUserId" in action || "invitationId" in action;
    show(current, { error });
    // The low-energy popup takes the place of the notice, so the player does not get both.
    if (isEnergyShortage(failure)) deps.openLowEnergyPopup();
    else if (isBattleAction && !hasErrorRow) showNotice(error);
  }

  return async function runPendingOnlineAction() {
    const pet = getPet();
    const action = pet?.pendingCanvasOnlineAction;
    if (!pet || !action) return;
    // Cleared before the first wait, so that another call does not run the same action twice.
    pet.pendingCanvasOnlineAction = null;
    // Comes after the early return, so a call with nothing queued does not make a running action
    // stale.
    const isLatest = beginRun();
    const current = () => (isLatest() ? getPet() : null);
    await executeOnlineAction(action, current).catch((failure) => reportFailure(action, current, failure));
  };
}
