import * as v from "valibot";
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

/** The entries that identify the page that sent a save. */
export const SaveOrigin = { pageId: v.optional(Name), paused: v.optional(v.boolean()) };

/** Limits the JSON length of a value that is stored as it is sent. */
export function maxJsonLength<Value>(maxLength: number) {
  return v.check((value: Value) => (JSON.stringify(value) ?? "").length <= maxLength, "This is too large");
}
