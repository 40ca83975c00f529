import * as v from "valibot";
import type { PetFields } from "../src/data/pet-fields";
import { isRecord } from "../src/shared/records";

/** A client-supplied name or id, such as a species, roster, frame or presentation. */
export const Name = v.pipe(v.string(), v.trim(), v.minLength(1), v.maxLength(200));

export const Count = v.pipe(v.number(), v.safeInteger(), v.minValue(0));
/** Accepts a string too, since the client stores the id as one. */
export const PetId = v.pipe(
  v.union([v.string(), v.number()]),
  v.transform(Number),
  v.safeInteger(),
  v.minValue(1),
);

/** Any object; the game's own normalizers validate its contents before use. */
export const PlainRecord = v.custom<Record<string, unknown>>(isRecord, "Expected a record");

/** These list every action of days without a connection. */
const QUEUES: ReadonlySet<string> = new Set<keyof PetFields>([
  "_pendingCareActions",
  "_pendingProgressionEvents",
]);

/** A grown pet has about 500, and one that has seen everything a few thousand. */
const MAX_STATE_COST = 16_384;

/** The rules copy and expand each value. A list or a record takes them about four times as long as a number. */
function costOf(value: unknown): number {
  if (typeof value !== "object" || value === null) return 1;
  let cost = 4;
  if (Array.isArray(value)) for (const entry of value) cost += costOf(entry);
  // Every save comes through here, and this is much faster than making a list of the values.
  else for (const key in value) cost += costOf((value as Record<string, unknown>)[key]);
  return cost;
}

/** A pet's state as a page sends it. */
export const PetState = v.pipe(
  PlainRecord,
  v.check((state) => {
    let cost = 0;
    for (const field in state) if (!QUEUES.has(field)) cost += costOf(state[field]);
    return cost <= MAX_STATE_COST;
  }, "This save is too complex"),
);

/** The entries that identify the page that sent a save. */
export const SaveOrigin = { pageId: v.optional(Name), paused: v.optional(v.boolean()) };

/** Limits the JSON length of a value that is stored as it is sent. */
export function maxJsonLength<Value>(maxLength: number) {
  return v.check((value: Value) => (JSON.stringify(value) ?? "").length <= maxLength, "This is too large");
}
