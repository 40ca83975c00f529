/*
 * Turns the online battle state into what the list screens draw: rows for invitations, defenders
 * and the ranking, the label and action of the ranked button, and the first visible row of a
 * scrolled list. The row builders first ask for a status row, and while the state is loading or
 * holds an error that row replaces the whole list. Otherwise each row wraps its record with a
 * string id. The functions only read the state passed to them, so they can be called again after a
 * change to it.
 */
import type {
  BattleDefender,
  BattleInvitation,
  BattleTarget,
  OnlineBattleState,
  RankedEntry,
  RankedState,
} from "../../data/online-battles";
import { isSameId } from "../../shared/ids";
import { speciesKey, trimmedKey } from "../../shared/names";
import { clamp } from "../../shared/numbers";

/** The only row of a list that is loading or failed to load. */
export interface StatusRow {
  kind: "status";
  title: string;
  meta: string;
}

export interface TargetRow {
  kind: "target";
  id: string;
  target: BattleTarget;
  /** The player's pending invitation to this target. */
  pendingInvitation: BattleInvitation | null;
}

export interface DefenderRow {
  kind: "opponent";
  id: string;
  opponent: BattleDefender;
}

export interface RankedRow {
  kind: "ranked";
  id: string;
  entry: RankedEntry;
  isMe: boolean;
  isNext: boolean;
}

export const isPending = ({ status }: BattleInvitation) => trimmedKey(status) === "pending";

/**
 * Either sign is enough: a battle with isRanked false and the battleType "ranked" still counts as
 * ranked.
 */
export const isRankedBattle = ({ isRanked, battleType }: { isRanked?: boolean; battleType?: string }) =>
  isRanked === true || battleType === "ranked";

/**
 * Loading is checked first, so a retry shows LOADING even while the previous error is still set.
 * Null, also for an empty error text, tells the builder to go on to its real rows.
 */
function statusRow({ loading, error }: OnlineBattleState, what: string): StatusRow | null {
  if (loading) return { kind: "status", title: "LOADING", meta: `${what} SYNC` };
  return error ? { kind: "status", title: "ERROR", meta: error } : null;
}

/** The players who can be invited, filtered by the search query. */
export function buildInviteTargetRows(state: OnlineBattleState): (TargetRow | StatusRow)[] {
  const status = statusRow(state, "CLOUD");
  if (status) return [status];
  const query = speciesKey(state.searchQuery);
  const pending = pendingSentInvitations(state);
  // Only an explicit false excludes a target; a missing battleable flag lets it through. A target
  // whose active ombrix has no name is left out.
  return state.targets
    .filter(({ battleable, activeOmbrix }) => battleable !== false && Boolean(activeOmbrix?.name))
    .filter(({ player, activeOmbrix }) =>
      speciesKey(`${player?.name ?? ""} ${activeOmbrix?.name ?? ""}`).includes(query),
    )
    .map((target) => {
      // The id becomes an empty string if the target carries neither id.
      const id = String(target.userId ?? target.player?.id ?? "");
      const pendingInvitation = pending.find(({ recipientUserId }) => isSameId(recipientUserId, id)) ?? null;
      return { kind: "target", id, target, pendingInvitation };
    });
}

export function defenderListRows(state: OnlineBattleState): (DefenderRow | StatusRow)[] {
  const status = statusRow(state, "CLOUD");
  if (status) return [status];
  return state.opponents.map((opponent) => ({ kind: "opponent", id: String(opponent.id), opponent }));
}

export function buildRankedRows(state: OnlineBattleState): (RankedRow | StatusRow)[] {
  const status = statusRow(state, "RANKED");
  if (status) return [status];
  // Without a ranked state the list is empty, with no status row to explain it.
  const { ranking = [], me, nextOpponent } = state.rankedState ?? {};
  return ranking.map((entry) => ({
    kind: "ranked",
    id: String(entry.petId ?? entry.userId ?? ""),
    entry,
    isMe: isEntryOf(entry, me) || Boolean(entry.isMe || entry.me || entry.isCurrentUser),
    isNext: isEntryOf(entry, nextOpponent),
  }));
}

/** Compares by pet id, falling back to the user id. */
export function isEntryOf({ petId, userId }: RankedEntry, player: RankedState["me"]): boolean {
  if (!player) return false;
  // The user id counts only if the player has no pet id. A player with pet 7 and user 3 does not
  // match an entry with pet 8 and user 3.
  return player.petId ? isSameId(petId, player.petId) : isSameId(userId, player.userId);
}

export function pendingSentInvitations({
  invitations,
  currentUserId,
}: Pick<OnlineBattleState, "invitations" | "currentUserId">): BattleInvitation[] {
  return invitations.filter(
    (invitation) =>
      invitation.id && isSameId(invitation.requesterUserId, currentUserId) && isPending(invitation),
  );
}

export interface RankedButton {
  label: "WAIT" | "FIGHT" | "TOP" | "JOIN";
  /** Null while the button is disabled. */
  action: "join" | "challenge" | null;
}

/** The state of the ladder's main button. */
export function describeRankedPrimaryAction({ loading, rankedState }: OnlineBattleState): RankedButton {
  if (loading) return { label: "WAIT", action: null };
  if (!rankedState?.participating) return { label: "JOIN", action: "join" };
  if (rankedState.canChallenge) return { label: "FIGHT", action: "challenge" };
  const { me, nextOpponent } = rankedState;
  // A participant without an entry of their own gets WAIT, even if no next opponent is known.
  const isAtTop = me?.rank === 1 || (me && !nextOpponent);
  return { label: isAtTop ? "TOP" : "WAIT", action: null };
}

/** The first row to draw so that the selected row is visible; in a long list it is the bottom row. */
export function scrollWindowStart(count: number, selection: number, visible: number): number {
  const selected = clamp(selection, 0, count - 1);
  // With 10 rows, 4 visible and selection 6, the start is 6 - 4 + 1 = 3, which shows rows 3 to 6.
  // Selection 1 gives -2, which is raised to 0.
  return clamp(selected - visible + 1, 0, count - visible);
}
