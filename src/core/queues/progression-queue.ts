/*
 * Turns game signals into numbered events that wait in the pet's queue until a server receipt
 * settles them. `recordProgressionEvent` looks up the signal's converter, checks for room, then
 * appends the event and advances the pet's sequence counter. Converters reduce free-form signal
 * data to a few bounded values. A queue loaded from storage passes through
 * `normalizePendingProgressionEvents` instead.
 */
import type { Pet } from "../../data/pet";
import type { ServerAndEventFields } from "../../data/pet-fields";
import type { ProgressionEvent, ProgressionEventType } from "../../data/queues";
import type { GameSignal, SignalPayload } from "../../data/signals";
import { clamp, toInteger } from "../../shared/numbers";
import { QUEUE_LIMIT, readQueue, serverNow } from "./server-queue";

/**
 * Stored events of a type not listed here are dropped on loading, so a new event type must be
 * added here as well as to the converters.
 */
const PROGRESSION_EVENT_TYPES: readonly ProgressionEventType[] = [
  "training.completed",
  "care.mistake",
  "care.overfed",
  "sleep.disturbed",
];

const MAX_REASON_LENGTH = 32;

type ProgressionRecord = Pick<ProgressionEvent, "type" | "payload">;

/** Maps each signal to a progression event, or to null if it changes none of the server's counters. */
const PROGRESSION_RECORDS: Partial<Record<GameSignal, (signal: SignalPayload) => ProgressionRecord | null>> =
  {
    "training.completed": ({ difficulty, mode, success }) => ({
      type: "training.completed",
      payload: {
        difficulty: clamp(toInteger(difficulty), 0, 2),
        mode: clamp(toInteger(mode), 0, 2),
        success: Boolean(success),
      },
    }),
    "care.mistake": ({ reason }) => ({
      type: "care.mistake",
      payload: {
        reason: String(reason || "unknown")
          .trim()
          .toLowerCase()
          .slice(0, MAX_REASON_LENGTH),
      },
    }),
    "care.fed": ({ overfeedDelta }) =>
      overfeedDelta === 1 ? { type: "care.overfed", payload: { foodType: "meat" } } : null,
    "sleep.ended": (signal) => disturbance(signal, "sleep.ended"),
    "lights.changed": (signal) => disturbance(signal, "lights.changed"),
  };

/**
 * Only a literal `true` counts as disturbed. Without a reason, the signal's own name is sent, so
 * the server can still tell the cases apart.
 */
function disturbance({ disturbed, reason }: SignalPayload, signal: GameSignal): ProgressionRecord | null {
  if (disturbed !== true) return null;
  return {
    type: "sleep.disturbed",
    payload: { reason: String(reason || signal).slice(0, MAX_REASON_LENGTH) },
  };
}

export function normalizePendingProgressionEvents(stored: unknown): ProgressionEvent[] {
  return readQueue(stored, PROGRESSION_EVENT_TYPES);
}

/** Whether another event fits while leaving `reserve` slots free. */
export function hasProgressionQueueRoom(pet: ServerAndEventFields, { reserve = 0 } = {}): boolean {
  return pet._pendingProgressionEvents.length < QUEUE_LIMIT - reserve;
}

/** Queues a progression event for the server. Returns null if the signal is not one, or the queue is full. */
export function recordProgressionEvent(
  pet: Pet,
  signal: GameSignal,
  payload: SignalPayload = {},
): ProgressionEvent | null {
  const record = PROGRESSION_RECORDS[signal]?.(payload);
  if (!record) return null;
  // A full queue refuses the new event rather than dropping an old one, and the flag records that
  // a sync is needed.
  if (!hasProgressionQueueRoom(pet)) {
    pet._progressionSyncRequired = true;
    return null;
  }
  // The sequence comes from the pet's own counter, not from the queue's length, so numbers are not
  // reused once receipts have emptied the queue.
  const event: ProgressionEvent = {
    ...record,
    id: pet.environment.createId(),
    sequence: pet._progressionEventSequence + 1,
    occurredAt: serverNow(pet),
  };
  pet._pendingProgressionEvents.push(event);
  pet._progressionEventSequence = event.sequence;
  pet._needsSave = true;
  return event;
}
