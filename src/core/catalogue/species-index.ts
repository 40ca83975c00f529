import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { matchingFirst } from "../../shared/lists";
import { speciesKey } from "../../shared/names";

/** A species entry together with its roster. */
export interface ListedSpecies {
  roster: RosterRecord;
  entry: SpeciesEntry;
}

/** Maps a species key to all entries that have that id or name. */
export type SpeciesIndex = ReadonlyMap<string, readonly ListedSpecies[]>;

/** The ids and names by which a species can be recognised. */
export type SpeciesNames = Partial<
  Pick<
    SpeciesEntry,
    | "speciesId"
    | "canonicalSpeciesId"
    | "entryId"
    | "name"
    | "dubName"
    | "localizedName"
    | "profile"
    | "sourceCode"
    | "aliases"
    | "_speciesIdDerived"
  >
>;

/** Returns all lookup keys of a species, most reliable first. */
export function speciesKeys(species: SpeciesNames): string[] {
  const { speciesId, canonicalSpeciesId, entryId, name, dubName, localizedName, profile, sourceCode } =
    species;
  const names = [speciesId, canonicalSpeciesId, entryId, name, dubName, localizedName, profile, sourceCode];
  // Most of the names are identical, so deduplicate before normalising.
  return distinct(distinct(names.concat(species.aliases ?? [])).map(speciesKey));
}

/** Removes duplicates and blanks. The lists are short enough that a Set would be slower. */
function distinct(texts: readonly (string | undefined)[]): string[] {
  return texts.filter((text, index): text is string => !!text && texts.indexOf(text) === index);
}

/** Compares ids. If an id is missing or was derived from a name, any shared name is a match. */
export function isSameSpecies(one: SpeciesNames, other: SpeciesNames): boolean {
  if (one.speciesId && one.speciesId === other.speciesId) return true;
  const [id, otherId] = [one, other].map(({ speciesId, canonicalSpeciesId }) =>
    speciesKey(speciesId || canonicalSpeciesId),
  );
  if (id && otherId) {
    if (id === otherId) return true;
    if (!one._speciesIdDerived && !other._speciesIdDerived) return false;
  }
  const keys = speciesKeys(other);
  return speciesKeys(one).some((key) => keys.includes(key));
}

export function buildSpeciesIndex(rosters: readonly RosterRecord[]): SpeciesIndex {
  const index = new Map<string, ListedSpecies[]>();
  for (const roster of rosters) {
    for (const entry of roster.ombrixData) {
      const listed = { roster, entry };
      for (const key of speciesKeys(entry)) {
        const known = index.get(key);
        if (known) known.push(listed);
        else index.set(key, [listed]);
      }
    }
  }
  return index;
}

/** Returns all entries that share an id or name with the species. */
export function speciesIndexCandidates(index: SpeciesIndex, species: SpeciesNames): readonly ListedSpecies[] {
  const lists = speciesKeys(species).flatMap((key) => [index.get(key) ?? []]);
  return lists.length === 1 && lists[0] ? lists[0] : [...new Set(lists.flat())];
}

/** Finds an exact name match, preferring the given roster. */
export function findSpeciesByName(
  index: SpeciesIndex,
  name: string,
  rosterId = "",
): ListedSpecies | undefined {
  const key = speciesKey(name);
  const matches = (index.get(key) ?? []).filter(({ entry }) => speciesKey(entry.name) === key);
  return matches.find(({ roster }) => roster.id === rosterId) ?? matches[0];
}

export function preferDeviceTypeFirst(
  listed: readonly ListedSpecies[],
  deviceType: string | undefined,
): readonly ListedSpecies[] {
  return deviceType ? matchingFirst(listed, ({ roster }) => roster.deviceType === deviceType) : listed;
}
