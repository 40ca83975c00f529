import type { QueueEntry } from "../../data/queues";
import { wholePart } from "../../shared/numbers";
import { isRecord } from "../../shared/records";

/** So many entries may wait for the server. */
export const QUEUE_LIMIT = 2048;

/** Reads a stored queue: its newest entries, and of them those that hold together. */
export function readQueue<Type extends string>(stored: unknown, types: readonly Type[]): QueueEntry<Type>[] {
  if (!Array.isArray(stored)) return [];
  return stored.slice(-QUEUE_LIMIT).flatMap((entry) => readEntry(entry, types) ?? []);
}

function readEntry<Type extends string>(stored: unknown, types: readonly Type[]): QueueEntry<Type> | null {
  if (!isRecord(stored)) return null;
  const id = String(stored.id ?? "").trim();
  const type = types.find((known) => known === String(stored.type).trim());
  const sequence = wholePart(stored.sequence);
  const occurredAt = wholePart(stored.occurredAt);
  if (!id || !type || sequence <= 0 || occurredAt <= 0) return null;
  return { id, sequence, type, occurredAt, payload: isRecord(stored.payload) ? { ...stored.payload } : {} };
}

/** The highest sequence that is known to be taken. */
export function highestSequence(queue: readonly QueueEntry[], ...known: unknown[]): number {
  return Math.max(0, ...known.map(wholePart), ...queue.map(({ sequence }) => sequence));
}

/** The server's clock as far as the page knows it, in whole milliseconds. */
export function serverTime(localNow: number, offsetMs: number): number {
  const time = Math.trunc(localNow + offsetMs);
  return time > 0 ? time : Math.trunc(localNow);
}
