import type { QuestAdventure } from "../../data/quests";
import type { RosterRecord } from "../../data/rosters";
import type { SpeciesIndex } from "./species-index";

/** All that the game knows of rosters and quests. What the server publishes is put into these same lists. */
export interface RosterCatalogue {
  /** Which source the rosters come from; "legacy-fallback": from the second, since the first was not sound. */
  readonly rosterDataSource: "canonical" | "legacy" | "legacy-fallback" | "unavailable";
  /** The adventures that all official rosters offer. */
  readonly questAdventures: QuestAdventure[];
  readonly rosters: RosterRecord[];
}

/** What lookups search. It is apart from the assembly, so that whatever takes part in that may look things up. */
let rosters: readonly RosterRecord[] = [];
let speciesIndex: SpeciesIndex = new Map();

/** Called by the assembly alone. */
export function setCurrentCatalogue(catalogue: RosterCatalogue, index: SpeciesIndex): void {
  rosters = catalogue.rosters;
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
