import rosters from "../generated/rosters";
import type { RosterRecord } from "../rosters";

/** All built-in rosters in canonical form, sorted by id. */
export const canonicalRosters: readonly RosterRecord[] = rosters;
