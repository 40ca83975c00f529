import type { RosterRecord } from "../../data/rosters";
import type { SpeciesIndex } from "./species-index";

/** What lookups search. It is apart from the assembly, so that whatever takes part in that may look things up. */
let rosters: readonly RosterRecord[] = [];
let speciesIndex: SpeciesIndex = new Map();

/** Called by the assembly alone. */
export function setCurrentCatalogue(list: readonly RosterRecord[], index: SpeciesIndex): void {
  rosters = list;
  speciesIndex = index;
}

export function currentRosters(): readonly RosterRecord[] {
  return rosters;
}

/** The species as they were assembled, also where the server has published another roster since. */
export function currentSpeciesIndex(): SpeciesIndex {
  return speciesIndex;
}

export function findRoster(id: string | null | undefined): RosterRecord | null {
  return rosters.find((roster) => roster.id === id) ?? null;
}
