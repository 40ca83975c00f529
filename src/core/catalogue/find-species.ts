import { RENAMED_SPECIES } from "../../data/renamed-species";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { matchingFirst } from "../../shared/lists";
import { speciesKey } from "../../shared/names";
import { fileStem } from "../../shared/urls";
import { currentSpeciesIndex } from "./current-catalogue";
import { type ListedSpecies, speciesIndexCandidates, speciesKeys } from "./species-index";

/** The identifying fields of a stored pet or an enemy; any of them may be missing. */
export interface SpeciesRequest {
  speciesId?: string | null;
  entryId?: string | null;
  name?: string | null;
  asset?: string | null;
}

/** Matches by id first, then by any name, including a former one and the image's file name. */
export function findRosterEntry(roster: RosterRecord, request: SpeciesRequest): SpeciesEntry | null {
  const { speciesId, entryId, name, asset } = request;
  const id = speciesId?.trim() || entryId?.trim();
  const withId = id && roster.ombrixData.find((entry) => entry.speciesId === id || entry.entryId === id);
  if (withId) return withId;

  const newName = RENAMED_SPECIES.get(name ?? "");
  const keys = new Set([speciesId, entryId, name, newName, fileStem(asset ?? "")].map(speciesKey));
  keys.delete("");
  return roster.ombrixData.find((entry) => speciesKeys(entry).some((key) => keys.has(key))) ?? null;
}

/** Returns every roster entry of the species that has an image, exact name matches first. */
export function sameSpeciesOtherRosters({ name, speciesId, entryId }: SpeciesRequest): ListedSpecies[] {
  const names = { name: name ?? "", speciesId: speciesId ?? "", entryId: entryId ?? "" };
  const listed = speciesIndexCandidates(currentSpeciesIndex(), names).filter(({ entry }) => entry.asset);
  const key = speciesKey(name);
  return matchingFirst(listed, ({ entry }) => speciesKey(entry.name) === key);
}
