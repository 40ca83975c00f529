import {
  CARE_CONTRACT_VERSION,
  normalizePendingCareActions,
  unsettledCareActions,
} from "../../src/core/queues/care-queue";
import { normalizePendingProgressionEvents } from "../../src/core/queues/progression-queue";
import { highestSequence } from "../../src/core/queues/server-queue";
import type { StoredRecord } from "../../src/core/saving/save-record";
import type { CareReceipt, ProgressionReceipt, QueueEntry } from "../../src/data/queues";
import { isRecord } from "../../src/shared/records";
import { listOf, trimmedText, uniqueStrings } from "../../src/shared/stored-values";
import type { PetAuthority } from "./pets";

/** The receipt version in which evolution uses the pet's own counters. */
const PROGRESSION_VERSION = 2;

/** How many saves back a client can still check whether its care actions arrived. */
const REMEMBERED_SAVES = 100;

/** How the entries of one queue were settled, by id. */
interface Settlement {
  accepted: string[];
  duplicate: string[];
  rejected: string[];
  lastSequence: number;
}

export function settleCareActions(
  state: StoredRecord,
  { careSequence, settledCare }: Pick<PetAuthority, "careSequence" | "settledCare">,
): Required<Omit<CareReceipt, "state">> {
  const sent = state._pendingCareActions;
  const actions = normalizePendingCareActions(sent);
  const settlement = settle(idsOf(sent), actions, unsettledCareActions(actions, settledCare), careSequence);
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
  const events = normalizePendingProgressionEvents(sent);
  const isNew = ({ sequence }: QueueEntry) => sequence > lastSequence;
  const settlement = settle(idsOf(sent), events, events.filter(isNew), lastSequence);
  return {
    serverNow: new Date(now).toISOString(),
    acceptedEventIds: settlement.accepted,
    duplicateEventIds: settlement.duplicate,
    rejectedEventIds: settlement.rejected,
    lastSequence: settlement.lastSequence,
    version: PROGRESSION_VERSION,
  };
}

/** Every id sent gets a verdict, even a malformed entry's, since the client keeps it queued until then. */
function settle(
  ids: readonly string[],
  readable: readonly QueueEntry[],
  fresh: readonly QueueEntry[],
  lastSequence: number,
): Settlement {
  const known = new Set(readable.map(({ id }) => id));
  const accepted = new Set(fresh.map(({ id }) => id));
  return {
    accepted: [...accepted],
    duplicate: [...known].filter((id) => !accepted.has(id)),
    rejected: ids.filter((id) => !known.has(id)),
    lastSequence: highestSequence(readable, lastSequence),
  };
}

function idsOf(queue: unknown): string[] {
  return uniqueStrings(listOf(queue, (entry) => (isRecord(entry) ? trimmedText(entry.id) : "")));
}

/** Appends this save's last accepted action to the settled list. */
export function rememberCare(settledCare: readonly string[], { acceptedActionIds }: CareReceipt): string[] {
  return [...settledCare, ...acceptedActionIds.slice(-1)].slice(-REMEMBERED_SAVES);
}

/** The newest entry of each queue. A client that missed the response still has them in its next save. */
export function newestEntries(state: StoredRecord): string[] {
  return [state._pendingCareActions, state._pendingProgressionEvents].flatMap((queue) =>
    idsOf(queue).slice(-1),
  );
}

export function holdsEntries(state: StoredRecord, entries: readonly string[]): boolean {
  const held = new Set([state._pendingCareActions, state._pendingProgressionEvents].flatMap(idsOf));
  return entries.every((id) => held.has(id));
}
