import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { fileStem } from "../../shared/addresses";
import { matchingFirst } from "../../shared/lists";
import { speciesKey } from "../../shared/names";
import { currentSpeciesIndex } from "./current-catalogue";
import { type ListedSpecies, speciesIndexCandidates, speciesKeys } from "./species-index";

/** What is known of a species that is looked for: a stored creature or an enemy. */
export interface SpeciesRequest {
  speciesId?: string | null;
  entryId?: string | null;
  name?: string | null;
  asset?: string | null;
}

/** The species of a roster with this id, else with any of these names; a picture's name counts too. */
export function findRosterEntry(roster: RosterRecord, request: SpeciesRequest): SpeciesEntry | null {
  const { speciesId, entryId, name, asset } = request;
  const id = speciesId?.trim() || entryId?.trim();
  const withId = id && roster.ombrixData.find((entry) => entry.speciesId === id || entry.entryId === id);
  if (withId) return withId;

  const keys = new Set([speciesId, entryId, name, fileStem(asset ?? "")].map(speciesKey));
  keys.delete("");
  return roster.ombrixData.find((entry) => speciesKeys(entry).some((key) => keys.has(key))) ?? null;
}

/** Everywhere that the species can be seen, those of exactly this name first. */
export function sameSpeciesOtherRosters({ name, speciesId, entryId }: SpeciesRequest): ListedSpecies[] {
  const names = { name: name ?? "", speciesId: speciesId ?? "", entryId: entryId ?? "" };
  const listed = speciesIndexCandidates(currentSpeciesIndex(), names).filter(({ entry }) => entry.asset);
  const key = speciesKey(name);
  return matchingFirst(listed, ({ entry }) => speciesKey(entry.name) === key);
}
