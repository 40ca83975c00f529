import { CARE_CALL_LIMIT_SECONDS } from "../../src/core/care/care-calls";
import { CARE_CONTRACT_VERSION, normalizePendingCareActions } from "../../src/core/queues/care-queue";
import { COMPETITIVE_VERSION, writeProgressionCounters } from "../../src/core/queues/progression-counters";
import { normalizePendingProgressionEvents } from "../../src/core/queues/progression-queue";
import { highestSequence, unsettledEntries } from "../../src/core/queues/server-queue";
import type { StoredRecord } from "../../src/core/saving/save-record";
import type {
  CareAction,
  CareReceipt,
  ProgressionEvent,
  ProgressionReceipt,
  QueueEntry,
} from "../../src/data/queues";
import { isRecord } from "../../src/shared/records";
import { listOf, trimmedText, uniqueStrings } from "../../src/shared/stored-values";
import type { PetAuthority } from "./pets";

/** How many saves back a client can still check whether its queue entries arrived. */
const REMEMBERED_SAVES = 100;

/** How the entries of one queue were settled. */
export interface Settlement<Entry extends QueueEntry> {
  accepted: Entry[];
  duplicateIds: string[];
  rejectedIds: string[];
  lastSequence: number;
  /** The last entry of each recent save, this one included. */
  settledIds: string[];
}

type Verdict = "accepted" | "duplicate" | "rejected";

export function settleCareActions(
  { _pendingCareActions: sent }: StoredRecord,
  { careSequence, settledCare }: PetAuthority,
): Settlement<CareAction> {
  return settle(sent, normalizePendingCareActions(sent), careSequence, settledCare, () => "accepted");
}

interface EventRules {
  pageId: string;
  /** How many trainings that the server has not judged may count. */
  maxTrainings: number;
}

export function settleProgressionEvents(
  { _pendingProgressionEvents: sent }: StoredRecord,
  authority: PetAuthority,
  { pageId, maxTrainings }: EventRules,
): Settlement<ProgressionEvent> & Pick<PetAuthority, "lastMistakes"> {
  const lastMistakes = { ...authority.lastMistakes };
  let trainings = 0;

  /** Two open pages both see the pet miss the same call. */
  function judgeMistake({ occurredAt, payload }: ProgressionEvent): Verdict {
    const call = Object.entries(CARE_CALL_LIMIT_SECONDS).find(([reason]) => reason === payload.reason);
    if (!call) return "accepted";
    const [reason, limitSeconds] = call;
    const last = authority.lastMistakes[reason];
    const isSameCall = last && last.pageId !== pageId && Math.abs(occurredAt - last.at) < limitSeconds * 1000;
    if (isSameCall) return "duplicate";
    lastMistakes[reason] = { pageId, at: occurredAt };
    return "accepted";
  }

  function judge(event: ProgressionEvent): Verdict {
    if (event.type === "care.mistake") return judgeMistake(event);
    if (event.type !== "training.completed") return "accepted";
    trainings += 1;
    return trainings <= maxTrainings ? "accepted" : "rejected";
  }

  const events = normalizePendingProgressionEvents(sent);
  return { ...settle(sent, events, authority.eventSequence, authority.settledEvents, judge), lastMistakes };
}

/** Every id sent gets a verdict, even a malformed entry's, since the client keeps it queued until then. */
function settle<Entry extends QueueEntry>(
  sent: unknown,
  readable: readonly Entry[],
  lastSequence: number,
  settledIds: readonly string[],
  judge: (entry: Entry) => Verdict,
): Settlement<Entry> {
  const fresh = unsettledEntries(readable, settledIds);
  const verdicts = new Map<string, Verdict>(readable.map(({ id }) => [id, "duplicate"]));
  for (const entry of fresh) verdicts.set(entry.id, judge(entry));
  const idsWith = (verdict: Verdict) =>
    idsOf(sent).filter((id) => (verdicts.get(id) ?? "rejected") === verdict);
  return {
    accepted: fresh.filter(({ id }) => verdicts.get(id) === "accepted"),
    duplicateIds: idsWith("duplicate"),
    rejectedIds: idsWith("rejected"),
    lastSequence: highestSequence(readable, lastSequence),
    settledIds: [...settledIds, ...lastIdOf(fresh)].slice(-REMEMBERED_SAVES),
  };
}

export function careReceiptOf(settlement: Settlement<CareAction>): CareReceipt {
  return {
    acceptedActionIds: idsOf(settlement.accepted),
    duplicateActionIds: settlement.duplicateIds,
    rejectedActionIds: settlement.rejectedIds,
    lastSequence: settlement.lastSequence,
    version: CARE_CONTRACT_VERSION,
  };
}

export function progressionReceiptOf(
  settlement: Settlement<ProgressionEvent>,
  state: StoredRecord,
  now: number,
): ProgressionReceipt {
  const counters = writeProgressionCounters(state);
  return {
    serverNow: new Date(now).toISOString(),
    acceptedEventIds: idsOf(settlement.accepted),
    duplicateEventIds: settlement.duplicateIds,
    rejectedEventIds: settlement.rejectedIds,
    // Only verified progress is ever counted, so the two sets are the same.
    counters,
    competitiveCounters: counters,
    lastSequence: settlement.lastSequence,
    version: COMPETITIVE_VERSION,
  };
}

/** A longer id is neither remembered nor returned; the game's own are UUIDs. */
const MAX_ID_LENGTH = 64;

function idsOf(queue: unknown): string[] {
  const ids = listOf(queue, (entry) => (isRecord(entry) ? trimmedText(entry.id) : ""));
  return uniqueStrings(ids.filter((id) => id.length <= MAX_ID_LENGTH));
}

const lastIdOf = (queue: unknown) => idsOf(queue).slice(-1);

/** The newest entry of each queue. A client that missed the response still has them in its next save. */
export function newestEntries(state: StoredRecord): string[] {
  return [state._pendingCareActions, state._pendingProgressionEvents].flatMap(lastIdOf);
}

export function holdsEntries(state: StoredRecord, entries: readonly string[]): boolean {
  const held = new Set([state._pendingCareActions, state._pendingProgressionEvents].flatMap(idsOf));
  return entries.every((id) => held.has(id));
}
