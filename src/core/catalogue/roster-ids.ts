import { rosterAliases } from "../../data/built-in/roster-tables";

const FIRST_ROSTER = "bazok-v1";
const presentIds = new Map(Object.entries(rosterAliases));

/** The present id of a roster that older saves know by another one. */
export function resolveRosterId(id: string | null | undefined): string {
  return id ? (presentIds.get(id) ?? id) : FIRST_ROSTER;
}
