/*
 * Takes an invitation from sending through acceptance to the battle, and decides when a ranked
 * challenge is fought at once without waiting for the opponent. The store keeps the phase and
 * terms, and each step writes a new phase and reads the row back. Terms hold only a pet id and a
 * form for each side, so both pets are entered afresh when the battle starts. Energy is checked at
 * each entry but charged only in the fight. Duels decide the result, and the ladder then settles
 * ranks if the challenge was ranked.
 */
import { CodedError } from "../../src/shared/errors";
import { MINUTE_MS } from "../../src/shared/time";
import type { Database } from "../data/database";
import { conflict } from "../errors";
import type { InvitationNotice } from "../push/push";
import { assertNoKeepsake, type Duelist, type Duels, type PresentDuelist } from "./duels";
import { createInvitationStore, type Entry, type Invitation, type Terms } from "./invitation-store";
import type { Ladder } from "./ladder";
import type { PairEvents } from "./pair-events";
import { type Players, partnerOf } from "./players";
import type { Presence } from "./presence";

const PROTOCOL_VERSION = 2;
/**
 * Has to stay below the 20 invitations that the store keeps for each requester, so that a full
 * store still has a closed one to delete.
 */
const MAX_OPEN_SENT = 10;
/** Battles are large, so a list carries only the latest few. */
const MAX_LISTED_BATTLES = 3;
/** How often one player's invitations may notify another. */
const NOTICE_INTERVAL_MS = 5 * MINUTE_MS;

export interface InvitationsDeps {
  database: Database;
  duels: Duels;
  ladder: Ladder;
  players: Players;
  pairEvents: PairEvents;
  presence: Presence;
  /** Called last in a command. */
  notify(notice: InvitationNotice): void;
  now(): number;
}

/** Live battles: the recipient accepts, then the requester reports ready, and the server fights for both. */
export function createInvitations({
  database,
  duels,
  ladder,
  players,
  pairEvents,
  presence,
  notify,
  now,
}: InvitationsDeps) {
  const store = createInvitationStore(database, now);
  const isoTime = (time: number) => new Date(time).toISOString();

  function view(invitation: Invitation, { withBattle = true } = {}) {
    const { id, requesterId, recipientId, terms } = invitation;
    // Expiry replaces the stored phase before the status is derived. An invitation that ran out in
    // waiting_ready is therefore shown as expired, not accepted.
    const phase = invitation.isExpired ? "expired" : invitation.phase;
    const isFought = phase === "completed";
    return {
      id,
      status: isFought || phase === "waiting_ready" ? "accepted" : phase,
      phase,
      requesterUserId: requesterId,
      recipientUserId: recipientId,
      requester: players.profile(requesterId),
      recipient: players.profile(recipientId),
      handshake: { requesterReady: isFought },
      challenge: isFought && withBattle ? store.battleOf(invitation) : null,
      attackerSnapshot: terms.partner,
      autoAccepted: terms.autoAccepted,
      protocolVersion: PROTOCOL_VERSION,
      isRanked: terms.isRanked,
      battleType: terms.isRanked ? "ranked" : "casual",
      createdAt: isoTime(terms.createdAt),
      updatedAt: isoTime(invitation.updatedAt),
    };
  }

  function announce({ id, requesterId, recipientId }: Invitation, event: InvitationNotice["event"]): void {
    // An invited notice goes to the recipient and names the requester; an accepted notice goes the
    // other way.
    const [from, to] = event === "invited" ? [requesterId, recipientId] : [recipientId, requesterId];
    notify({ accountId: to, invitationId: id, opponentName: players.nameOf(from) ?? "", event });
  }

  // Describes a casual invitation; a ranked challenge overrides isRanked afterwards. The pet id
  // and form are kept so that ready can tell whether the same pet is still entered.
  function termsOf({ snapshot, entry }: PresentDuelist): Terms {
    const attacker = { petId: entry.pet.id, battleForm: entry.battleForm };
    return { isRanked: false, autoAccepted: false, createdAt: now(), partner: partnerOf(snapshot), attacker };
  }

  // Keeps the store's order, newest first, which isEvading relies on to find the latest
  // invitation.
  const sentTo = (requesterId: number, recipientId: number) =>
    store.sentBy(requesterId).filter((invitation) => invitation.recipientId === recipientId);

  // Looks in both directions, so two players have to resolve one open invitation before either
  // starts another casual one.
  const openBetween = (one: number, other: number) =>
    [...sentTo(one, other), ...sentTo(other, one)].find(({ isOpen }) => isOpen);

  // An open invitation of the requester's own and of the same kind is returned unchanged, with the
  // new terms dropped and no second notice. Any other open one blocks a casual invitation but
  // gives way to a ranked one: the requester's own casual invitation is cancelled, and one from
  // the opponent is declined.
  function open(requesterId: number, recipientId: number, terms: Terms): Invitation {
    const existing = openBetween(requesterId, recipientId);
    const isOwn = existing?.requesterId === requesterId;
    if (isOwn && existing.terms.isRanked === terms.isRanked) return existing;
    if (existing && !terms.isRanked) throw conflict("INVITATION_OPEN", "Invite still open");
    // A ranked challenge takes precedence, or the opponent could fend it off with an invitation of their own.
    if (existing) store.advance(existing, isOwn ? "cancelled" : "declined");
    // Counted after the replaced invitation was closed, so swapping a casual invitation for a
    // ranked one frees its own place. With 9 open another is allowed; with 10 it is refused.
    if (store.sentBy(requesterId).filter(({ isOpen }) => isOpen).length >= MAX_OPEN_SENT) {
      throw conflict("TOO_MANY_INVITATIONS", "Too many invites");
    }
    const invitation = store.add(requesterId, recipientId, terms);
    // The invitation exists either way; only the notice is held back. If the last notice was 3
    // minutes ago, 3 < 5 and none is sent. Only sent notices are recorded, so suppressed ones do
    // not lengthen the wait.
    if (now() - pairEvents.lastAt("notified", requesterId, recipientId) >= NOTICE_INTERVAL_MS) {
      pairEvents.record("notified", requesterId, recipientId);
      announce(invitation, "invited");
    }
    return invitation;
  }

  function fight(invitation: Invitation, attacker: PresentDuelist, defender: Duelist): Invitation {
    const { isRanked } = invitation.terms;
    const duel = duels.fight(attacker, defender, { isRanked });
    // Ranks are touched only for a ranked battle. A false answer from the ladder is saved in the
    // terms, where the requester's next ranked challenge looks for it.
    const hadMoved =
      isRanked && !ladder.settle(attacker.accountId, defender.accountId, duel.result.attackerWon);
    const terms = { ...invitation.terms, ...(hadMoved && { hadMoved }) };
    return store.advance({ ...invitation, terms }, "completed", duel);
  }

  /** The duelist that a player entered. Null if that pet is no longer active, fit, affordable or eligible. */
  function stillEntered(
    accountId: number,
    entry: Entry | undefined,
    { isRanked }: Terms,
  ): PresentDuelist | null {
    try {
      // Enters again in the agreed form, so the battle uses the pet as it is now, not as it was
      // when the invitation was sent or accepted.
      const duelist = duels.enter(accountId, entry?.battleForm);
      if (isRanked) assertNoKeepsake(duelist);
      // Switching to another pet since then counts as not being entered. A missing entry has no
      // pet id to match and also gives null.
      return duelist.entry.pet.id === entry?.petId ? duelist : null;
    } catch (error) {
      // Only refusals by the rules mean that a player has dropped out; an unexpected failure goes
      // on to the caller.
      if (error instanceof CodedError) return null;
      throw error;
    }
  }

  /** Nobody can keep a rank by staying away, turning challenges down or trading places with a friend. */
  function isEvading(challengerId: number, opponentId: number): boolean {
    if (!presence.isOnline(opponentId) || !players.battleReadyPet(opponentId)) return true;
    // Takes the requester's latest ranked challenge to anyone. If the ladder could not settle that
    // one, the next is fought at once instead of waiting for an answer again.
    if (store.sentBy(challengerId).find(({ terms }) => terms.isRanked)?.terms.hadMoved) return true;
    // Only the latest invitation to this opponent matters. Declining it, or letting it run out
    // unanswered, counts as evading; one that was cancelled, or that expired after being accepted,
    // does not.
    const [last] = sentTo(challengerId, opponentId);
    return last?.phase === "declined" || (last?.phase === "pending" && last.isExpired);
  }

  function accept(invitation: Invitation, battleForm: string | undefined): Invitation {
    // Checks that the recipient can fight and pay now, but charges nothing. Only the pet id and
    // form are kept for ready.
    const duelist = duels.enter(invitation.recipientId, battleForm);
    if (invitation.terms.isRanked) assertNoKeepsake(duelist);
    const { entry } = duelist;
    const defender = { petId: entry.pet.id, battleForm: entry.battleForm };
    const terms = { ...invitation.terms, defender };
    // Advancing renews updatedAt, so the two minutes for getting ready start here. An invitation
    // accepted 4 minutes after it was sent stays open until minute 6.
    const accepted = store.advance({ ...invitation, terms }, "waiting_ready");
    announce(accepted, "accepted");
    return accepted;
  }

  return {
    list(accountId: number, limit: number) {
      const invitations = store.list(accountId, limit);
      // Completed invitations are closed, so the store lists them newest first and the slice keeps
      // the latest three. The includes test below works because both lists share the same objects.
      const fought = invitations.filter(({ phase }) => phase === "completed").slice(0, MAX_LISTED_BATTLES);
      return invitations.map((invitation) => view(invitation, { withBattle: fought.includes(invitation) }));
    },

    send(accountId: number, recipientId: number, battleForm?: string) {
      // Entering comes first, so a sender whose own pet cannot fight learns that before anything
      // about the recipient.
      const terms = termsOf(duels.enter(accountId, battleForm));
      if (recipientId === accountId || !players.battleReadyPet(recipientId)) {
        throw conflict("RECIPIENT_CANNOT_BATTLE", "Rival not ready");
      }
      return view(open(accountId, recipientId, terms));
    },

    challengeNextRank(accountId: number, battleForm?: string) {
      const attacker = duels.enter(accountId, battleForm);
      assertNoKeepsake(attacker);
      const opponent = ladder.nextOpponent(accountId);
      // The later isRanked replaces the false that termsOf sets.
      const terms = { ...termsOf(attacker), isRanked: true };
      if (!isEvading(accountId, opponent.accountId)) return view(open(accountId, opponent.accountId, terms));
      // An invitation still open to this opponent is cancelled first, so that it cannot be
      // accepted after the battle below has replaced it.
      const overtaken = sentTo(accountId, opponent.accountId).find(({ isOpen }) => isOpen);
      if (overtaken) store.advance(overtaken, "cancelled");
      // Stored as pending and completed by the fight in the same call. It bypasses open, so the
      // opponent gets no invited notice.
      const invitation = store.add(accountId, opponent.accountId, { ...terms, autoAccepted: true });
      return view(fight(invitation, attacker, opponent));
    },

    respond(accountId: number, id: number, action: "accept" | "decline" | "cancel", battleForm?: string) {
      const invitation = store.find(accountId, id);
      // Cancelling belongs to the requester, while accepting and declining belong to the
      // recipient.
      if (accountId !== (action === "cancel" ? invitation.requesterId : invitation.recipientId)) {
        throw new CodedError("Not your invite", { status: 403, code: "INVITATION_FORBIDDEN" });
      }
      const current = view(invitation);
      // True for declined, cancelled and expired invitations. A completed one is left out, so
      // declining or cancelling after the battle fails below instead of appearing to work.
      const isCalledOff = !invitation.isOpen && invitation.phase !== "completed";
      // Nothing is left to do for a repeat, or for calling off what has already fallen through.
      if (action === "accept" ? current.status === "accepted" : isCalledOff) return current;
      // Cancelling is possible while pending and also after acceptance. Accepting and declining
      // need a pending invitation, so a recipient who has accepted can no longer decline.
      assertOpen(invitation, action === "cancel" || invitation.phase === "pending");
      if (action === "accept") return view(accept(invitation, battleForm));
      return view(store.advance(invitation, action === "cancel" ? "cancelled" : "declined"));
    },

    /** The requester's call runs the battle. A retry returns the same result. */
    ready(accountId: number, id: number) {
      let invitation = store.find(accountId, id);
      const { requesterId, recipientId, terms } = invitation;
      // A completed invitation skips the whole block, so a retry neither fights nor charges again
      // and returns the stored battle.
      if (invitation.phase !== "completed") {
        assertOpen(invitation, invitation.phase === "waiting_ready");
        // The recipient's call starts nothing and only reports one player ready; the battle waits
        // for the requester.
        if (accountId === recipientId) return { ...view(invitation), handshake: { readyCount: 1 } };
        const attacker = stillEntered(requesterId, terms.attacker, terms);
        // Backing out after accepting does not protect a rank.
        const absent = terms.isRanked ? ladder.holderOf(recipientId) : null;
        // The recipient's own entry comes first. Without it, a ranked battle goes on against what
        // the ladder holds for the recipient, while a casual one has no defender.
        const defender = stillEntered(recipientId, terms.defender, terms) ?? absent;
        // The phase shows who dropped out: cancelled for the requester, declined for the
        // recipient. If both did, it is cancelled.
        if (!attacker || !defender)
          return view(store.advance(invitation, attacker ? "declined" : "cancelled"));
        invitation = fight(invitation, attacker, defender);
      }
      // A completed invitation is not advanced again, so battleStartAt is the same on each retry
      // while serverNow moves on.
      const times = { battleStartAt: isoTime(invitation.updatedAt), serverNow: isoTime(now()) };
      return {
        ...view(invitation),
        handshake: { requesterReady: true, synced: true, readyCount: 2, ...times },
      };
    },
  };
}

function assertOpen({ isOpen, isExpired }: Invitation, isInPhase: boolean): void {
  // Checked first, because an expired invitation is not open either and would otherwise be
  // reported as closed.
  if (isExpired) throw conflict("INVITATION_EXPIRED", "Invite expired");
  if (!isOpen || !isInPhase) throw conflict("INVITATION_CLOSED", "Invite not open");
}
