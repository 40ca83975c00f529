import type { QuestAdventure } from "../../data/quests";
import type { RosterRecord } from "../../data/rosters";
import type { SpeciesIndex } from "./species-index";

/** All rosters and quests. Published content is merged into these lists in place. */
export interface RosterCatalogue {
  /** Where the rosters came from; "legacy-fallback" means that the canonical list was invalid. */
  readonly rosterDataSource: "canonical" | "legacy" | "legacy-fallback" | "unavailable";
  /** The adventures that all official rosters offer. */
  readonly questAdventures: QuestAdventure[];
  readonly rosters: RosterRecord[];
}

/** Kept apart from `roster-catalogue.ts`, so that the modules it imports can use lookups without a cycle. */
let rosters: readonly RosterRecord[] = [];
let speciesIndex: SpeciesIndex = new Map();

/** Only `buildRosterCatalog` should call this. */
export function setCurrentCatalogue(catalogue: RosterCatalogue, index: SpeciesIndex): void {
  rosters = catalogue.rosters;
  speciesIndex = index;
}

export function currentRosters(): readonly RosterRecord[] {
  return rosters;
}

/** The index is built once at startup and does not include rosters published later. */
export function currentSpeciesIndex(): SpeciesIndex {
  return speciesIndex;
}

export function findRoster(id: string | null | undefined): RosterRecord | null {
  return rosters.find((roster) => roster.id === id) ?? null;
}
