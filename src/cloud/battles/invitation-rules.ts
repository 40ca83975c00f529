/*
 * Holds the rules for syncing battle invitations as functions that keep no state. A raw response
 * goes through validateInvitationDeltaResponse, which checks its outer shape, and then
 * applyLiveInviteDeltaPage, which checks the entries and merges them into a new snapshot without
 * changing the old one. The remaining functions decide when to ask again: how long to wait between
 * polls, how long after a failure, and when to hold off entirely. Times are in milliseconds.
 */
import { isRankedBattle } from "../../core/battles/player-lists";
import type { Pet } from "../../data/pet";
import { CodedError } from "../../shared/errors";
import { isSameId } from "../../shared/ids";
import { clamp, finiteOr, toInteger } from "../../shared/numbers";
import type { Random } from "../../shared/random";
import { isRecord } from "../../shared/records";
import { trimmedText } from "../../shared/stored-values";
import type { BattleInvitationResponse as Invitation, InvitationChanges, PetId } from "../client/responses";

const ACTIVE_POLL_MS = 12_000;
const IDLE_POLL_MS = 60_000;
/**
 * Serves both as the idle poll delay while push is enabled and as the ceiling for backoffs.
 */
const MAX_DELAY_MS = 300_000;
const FIRST_BACKOFF_MS = 15_000;
const MIN_BACKOFF_MS = 1000;
/** How long after a battle no other one starts. */
export const QUIET_MS = 8000;
const MAX_INVITATIONS = 50;
const MAX_CURSOR_LENGTH = 2048;
const MAX_ETAG_LENGTH = 256;

const PAUSING_SCREENS: readonly string[] = ["BATTLE", "TRAINING_EASY", "TRAINING_MEDIUM", "TRAINING_HARD"];

/** Changes with every ranked battle that is decided, and so whenever the ladder may have changed. */
export function rankedBattlesKey(invitations: readonly Invitation[]): string {
  // An undecided ranked invitation has no challenge yet, so it enters the key only once its battle
  // exists.
  const decided = invitations.filter((invitation) => invitation.challenge && isRankedBattle(invitation));
  // The key follows list order, so decided battles 7 and 5 give "7,5", and a reordering changes it
  // too.
  return decided.map(({ id }) => id).join();
}

export interface LiveInviteSnapshot {
  /** Newest first. */
  invitations: Invitation[];
  user: { id: PetId } | null;
}

export interface BattleInvitationDeltaPage extends Required<Omit<InvitationChanges, "userId">> {
  userId: PetId | null;
  etag: string;
}

export function deltaError(reason: string): CodedError {
  return new CodedError(`Invalid battle invitation delta: ${reason}`, {
    code: "INVALID_BATTLE_INVITATION_DELTA",
  });
}

/** Returns "" for anything that cannot be sent back in a request. */
function opaqueText(value: unknown, maxLength: number): string {
  // Trimming comes first, so a trailing line break is harmless, while one inside the text makes
  // the result "".
  const text = typeof value === "string" ? value.trim() : "";
  return text.length > maxLength || /[\r\n]/.test(text) ? "" : text;
}

export const normalizeEtag = (etag: unknown) => opaqueText(etag, MAX_ETAG_LENGTH);

/**
 * Entries of the two arrays are not checked here, since applyLiveInviteDeltaPage rejects those
 * without a usable id.
 */
export function validateInvitationDeltaResponse(response: unknown): BattleInvitationDeltaPage {
  if (!isRecord(response)) throw deltaError("response must be an object");
  const { schemaVersion, reset, hasMore, invitations, removedIds } = response;
  if (schemaVersion !== 1) throw deltaError("schemaVersion must be 1");
  if (typeof reset !== "boolean" || typeof hasMore !== "boolean") {
    throw deltaError("reset and hasMore must be booleans");
  }
  if (!Array.isArray(invitations) || !Array.isArray(removedIds)) {
    throw deltaError("invitations and removedIds must be arrays");
  }
  const nextCursor = opaqueText(response["nextCursor"], MAX_CURSOR_LENGTH);
  if (!nextCursor) throw deltaError("nextCursor must be a non-empty opaque string");
  // Null means that the page names no user, and the merge then keeps the known one.
  const userId = trimmedText(response["userId"]) || null;
  const etag = normalizeEtag(response["etag"]);
  return { schemaVersion, userId, reset, hasMore, invitations, removedIds, nextCursor, etag };
}

const idCollator = new Intl.Collator("en", { numeric: true, sensitivity: "base" });
/**
 * A missing or unreadable date counts as 0 and so sorts last.
 */
const timeOf = ({ updatedAt, createdAt }: Invitation) => Date.parse(updatedAt ?? createdAt ?? "") || 0;
/**
 * Equal times fall back to the higher id first, compared as numbers: "10" comes before "9".
 */
const newestFirst = (one: Invitation, other: Invitation) =>
  timeOf(other) - timeOf(one) || idCollator.compare(trimmedText(other.id), trimmedText(one.id));

export function applyLiveInviteDeltaPage(
  snapshot: LiveInviteSnapshot | null,
  page: BattleInvitationDeltaPage,
  { maxItems = MAX_INVITATIONS } = {},
): LiveInviteSnapshot {
  // A reset page replaces the whole list. An incremental one needs a snapshot, though an empty
  // list will do.
  const base = page.reset ? [] : snapshot?.invitations;
  if (!base) throw deltaError("incremental page requires a local snapshot");
  const removed = new Set(page.removedIds.map(trimmedText));
  if (removed.has("")) throw deltaError("removedIds contains an invalid id");

  const byId = new Map(base.map((invitation) => [trimmedText(invitation.id), invitation]));
  // Stored invitations without a usable id all share the key "", so they are dropped along with
  // the removed ones.
  for (const id of ["", ...removed]) byId.delete(id);
  for (const invitation of page.invitations) {
    const id = trimmedText(invitation?.id);
    if (!id) throw deltaError("invitation is missing id");
    if (removed.has(id)) throw deltaError(`invitation ${id} cannot be removed and updated together`);
    // Replaces the stored invitation whole, without merging fields. If a page repeats an id, the
    // later entry wins.
    byId.set(id, invitation);
  }

  const known = snapshot?.user ?? null;
  // Sorting must precede the cut, so that the oldest invitations are the ones lost beyond
  // maxItems.
  return {
    invitations: [...byId.values()]
      .sort(newestFirst)
      .slice(0, clamp(toInteger(maxItems), 0, MAX_INVITATIONS)),
    user: page.userId === null || isSameId(page.userId, known?.id) ? known : { id: page.userId },
  };
}

export function getLiveInvitePollDelay(
  pet: Pick<Pet, "screen"> | null,
  { activeInvitation = false, battleHubActive = false, pushEnabled = false, backoffMs = 0 } = {},
): number {
  const isActive = activeInvitation || battleHubActive || pet?.screen.startsWith("ONLINE_");
  const idleDelay = pushEnabled ? MAX_DELAY_MS : IDLE_POLL_MS;
  // A backoff can lengthen the delay but not shorten it: 15 seconds overrides the active 12, but
  // not the idle 60.
  return Math.max(isActive ? ACTIVE_POLL_MS : idleDelay, clamp(toInteger(backoffMs), 0, MAX_DELAY_MS));
}

/** Doubles with each failure, ±20%, unless the server named a delay. */
export function getLiveInviteRetryBackoff(
  failures: number,
  { random = Math.random, retryAfterMs = 0 }: { random?: Random; retryAfterMs?: number | undefined } = {},
): number {
  if (toInteger(retryAfterMs) > 0) return clamp(toInteger(retryAfterMs), MIN_BACKOFF_MS, MAX_DELAY_MS);
  // One failure gives 15 seconds, two give 30, five give 240, and the sixth would give 480 but is
  // capped at 300.
  const base = Math.min(MAX_DELAY_MS, FIRST_BACKOFF_MS * 2 ** clamp(toInteger(failures) - 1, 0, 10));
  const jitter = 0.8 + 0.4 * clamp(finiteOr(random(), 0.5), 0, 1);
  // Clamped again because jitter could lift a 300-second base to 360.
  return clamp(Math.round(base * jitter), MIN_BACKOFF_MS, MAX_DELAY_MS);
}

export function shouldPauseLiveInvitePolling(
  pet: Pick<Pet, "screen" | "_lastBattleEndedAtMs"> | null,
  { hidden }: { hidden: boolean },
  now: number,
): boolean {
  // Zero stands for no finished battle. The absolute difference keeps an end time far ahead of the
  // clock from pausing polls until that time comes.
  const endedAt = pet?._lastBattleEndedAtMs ?? 0;
  return (
    hidden ||
    PAUSING_SCREENS.includes(pet?.screen ?? "") ||
    (endedAt > 0 && Math.abs(now - endedAt) < QUIET_MS)
  );
}
