import { CARE_CONTRACT_VERSION, normalizePendingCareActions } from "../../src/core/saving/care-queue";
import { normalizePendingProgressionEvents } from "../../src/core/saving/progression-queue";
import type { StoredRecord } from "../../src/core/saving/save-record";
import { highestSequence } from "../../src/core/saving/server-queue";
import type { CareReceipt, ProgressionReceipt, QueueEntry } from "../../src/data/queues";
import { isRecord } from "../../src/shared/records";
import { distinctTexts, listOf, trimmedText } from "../../src/shared/stored-values";

/** The form of receipts that leaves evolutions to the creature's own counters. */
const PROGRESSION_VERSION = 2;

/** How the entries of one queue were settled, by id. */
interface Settlement {
  accepted: string[];
  duplicate: string[];
  rejected: string[];
  lastSequence: number;
}

export function settleCareActions(
  state: StoredRecord,
  lastSequence: number,
): Required<Omit<CareReceipt, "state">> {
  const sent = state._pendingCareActions;
  const settlement = settle(idsOf(sent), normalizePendingCareActions(sent), lastSequence);
  return {
    acceptedActionIds: settlement.accepted,
    duplicateActionIds: settlement.duplicate,
    rejectedActionIds: settlement.rejected,
    lastSequence: settlement.lastSequence,
    version: CARE_CONTRACT_VERSION,
  };
}

export function settleProgressionEvents(
  state: StoredRecord,
  lastSequence: number,
  now: number,
): Required<Omit<ProgressionReceipt, "counters" | "competitiveCounters">> {
  const sent = state._pendingProgressionEvents;
  const settlement = settle(idsOf(sent), normalizePendingProgressionEvents(sent), lastSequence);
  return {
    serverNow: new Date(now).toISOString(),
    acceptedEventIds: settlement.accepted,
    duplicateEventIds: settlement.duplicate,
    rejectedEventIds: settlement.rejected,
    lastSequence: settlement.lastSequence,
    version: PROGRESSION_VERSION,
  };
}

/** The page waits for word on every entry it has sent, also on one that no game can have written. */
function settle(ids: readonly string[], readable: readonly QueueEntry[], lastSequence: number): Settlement {
  const known = new Set(readable.map(({ id }) => id));
  const isNew = ({ sequence }: QueueEntry) => sequence > lastSequence;
  return {
    accepted: readable.filter(isNew).map(({ id }) => id),
    duplicate: readable.filter((entry) => !isNew(entry)).map(({ id }) => id),
    rejected: ids.filter((id) => !known.has(id)),
    lastSequence: highestSequence(readable, lastSequence),
  };
}

function idsOf(queue: unknown): string[] {
  return distinctTexts(listOf(queue, (entry) => (isRecord(entry) ? trimmedText(entry.id) : "")));
}

/** The newest entry of each queue: a page that never got an answer still has them when it saves again. */
export function newestEntries(state: StoredRecord): string[] {
  return [state._pendingCareActions, state._pendingProgressionEvents].flatMap((queue) =>
    idsOf(queue).slice(-1),
  );
}

export function holdsEntries(state: StoredRecord, entries: readonly string[]): boolean {
  const held = new Set([state._pendingCareActions, state._pendingProgressionEvents].flatMap(idsOf));
  return entries.every((id) => held.has(id));
}
