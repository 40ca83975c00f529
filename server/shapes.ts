import * as v from "valibot";
import { isRecord } from "../src/shared/records";

/** Names and ids that the page gives: of species, rosters, frames, presentations. */
export const Name = v.pipe(v.string(), v.trim(), v.minLength(1), v.maxLength(200));

export const Count = v.pipe(v.number(), v.safeInteger(), v.minValue(0));
/** The page keeps the number as text. */
export const PetId = v.pipe(
  v.union([v.string(), v.number()]),
  v.transform(Number),
  v.safeInteger(),
  v.minValue(1),
);

/** Plain data that the game's own readers check before a rule uses it. */
export const PlainRecord = v.custom<Record<string, unknown>>(isRecord, "Expected a record");
