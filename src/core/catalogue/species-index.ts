import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { matchingFirst } from "../../shared/lists";
import { speciesKey } from "../../shared/names";

/** A species where a roster lists it. */
export interface ListedSpecies {
  roster: RosterRecord;
  entry: SpeciesEntry;
}

/** By species key: everywhere that a species goes by it. */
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

/** Every key of a species, the most certain first. */
export function speciesKeys(species: SpeciesNames): string[] {
  const { speciesId, canonicalSpeciesId, entryId, name, dubName, localizedName, profile, sourceCode } =
    species;
  const names = [speciesId, canonicalSpeciesId, entryId, name, dubName, localizedName, profile, sourceCode];
  // Most names are the same text, which need not be folded again.
  return distinct(distinct(names.concat(species.aliases ?? [])).map(speciesKey));
}

/** Each text once; the lists are so short that a set costs more than it saves. */
function distinct(texts: readonly (string | undefined)[]): string[] {
  return texts.filter((text, place): text is string => !!text && texts.indexOf(text) === place);
}

/** Ids decide, unless one was only made from a name; then any common name does. */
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

/** Everywhere that one of the species' names is listed. */
export function speciesIndexCandidates(index: SpeciesIndex, species: SpeciesNames): readonly ListedSpecies[] {
  const lists = speciesKeys(species).flatMap((key) => [index.get(key) ?? []]);
  return lists.length === 1 && lists[0] ? lists[0] : [...new Set(lists.flat())];
}

/** The species of exactly this name: that of the roster, else of the first roster that lists it. */
export function findNamesake(index: SpeciesIndex, name: string, rosterId = ""): ListedSpecies | undefined {
  const key = speciesKey(name);
  const namesakes = (index.get(key) ?? []).filter(({ entry }) => speciesKey(entry.name) === key);
  return namesakes.find(({ roster }) => roster.id === rosterId) ?? namesakes[0];
}

export function preferDeviceTypeFirst(
  listed: readonly ListedSpecies[],
  deviceType: string | undefined,
): readonly ListedSpecies[] {
  return deviceType ? matchingFirst(listed, ({ roster }) => roster.deviceType === deviceType) : listed;
}
