import rosters from "../generated/rosters";
import type { RosterRecord } from "../rosters";

/** Every built-in roster in one form, by id. */
export const canonicalRosters: readonly RosterRecord[] = rosters;
