import type { Pet } from "../../data/pet";
import type { QueueEntry } from "../../data/queues";
import { toInteger } from "../../shared/numbers";
import { isRecord } from "../../shared/records";
import { trimmedText } from "../../shared/stored-values";

/** The max number of entries in a queue. */
export const QUEUE_LIMIT = 2048;

/** Parses the newest `QUEUE_LIMIT` entries of a stored queue, dropping invalid ones. */
export function readQueue<Type extends string>(stored: unknown, types: readonly Type[]): QueueEntry<Type>[] {
  if (!Array.isArray(stored)) return [];
  return stored.slice(-QUEUE_LIMIT).flatMap((entry) => readEntry(entry, types) ?? []);
}

function readEntry<Type extends string>(stored: unknown, types: readonly Type[]): QueueEntry<Type> | null {
  if (!isRecord(stored)) return null;
  const id = trimmedText(stored.id);
  const type = types.find((known) => known === trimmedText(stored.type));
  const sequence = toInteger(stored.sequence);
  const occurredAt = toInteger(stored.occurredAt);
  if (!id || !type || sequence <= 0 || occurredAt <= 0) return null;
  return { id, sequence, type, occurredAt, payload: isRecord(stored.payload) ? { ...stored.payload } : {} };
}

/** The highest sequence number in use. */
export function highestSequence(queue: readonly QueueEntry[], ...known: unknown[]): number {
  return Math.max(0, ...known.map(toInteger), ...queue.map(({ sequence }) => sequence));
}

/** The estimated server time, in whole milliseconds. */
export function serverTime(localNow: number, offsetMs: number): number {
  const time = Math.trunc(localNow + offsetMs);
  return time > 0 ? time : Math.trunc(localNow);
}

/** The server's time by the pet's clock offset. Comparable between devices, whose own clocks may differ. */
export function serverNow(pet: Pet): number {
  return serverTime(pet.environment.now(), pet._progressionClockOffsetMs);
}

/**
 * Returns the entries after the last settled one. The server processes a queue in order, so all earlier ones are
 * settled too.
 */
export function unsettledEntries<Entry extends QueueEntry>(
  queue: readonly Entry[],
  settledIds: readonly string[],
): Entry[] {
  return queue.slice(queue.findLastIndex(({ id }) => settledIds.includes(id)) + 1);
}
