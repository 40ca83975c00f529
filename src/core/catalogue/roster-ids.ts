import { rosterAliases } from "../../data/built-in/roster-tables";

const DEFAULT_ROSTER_ID = "bazok-v1";
const currentIds = new Map(Object.entries(rosterAliases));

/** Maps a legacy roster id from an older save to the current id. */
export function resolveRosterId(id: string | null | undefined): string {
  return id ? (currentIds.get(id) ?? id) : DEFAULT_ROSTER_ID;
}
