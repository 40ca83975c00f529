import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { alphanumericKey } from "../../shared/names";
import { cachedByObject } from "../../shared/object-cache";
import { trimmedText, uniqueStrings } from "../../shared/stored-values";

export type FusionRoster = Pick<RosterRecord, "id" | "ombrixData"> & Partial<RosterRecord>;

export interface ResolvedSpecies {
  roster: FusionRoster;
  species: SpeciesEntry;
}

const VARIANT_SUFFIX = /\s*\((?:spade|heart)\)\s*$/i;
const NAME_FIELDS = [
  "name",
  "localizedName",
  "dubName",
  "profile",
  "sourceCode",
  "speciesId",
  "entryId",
  "aliases",
] as const;

/** A variant such as "Brindle (Spade)" also goes by the name of its species. */
function nameKeys(name: string): string[] {
  return uniqueStrings([name, name.replace(VARIANT_SUFFIX, "")].map(alphanumericKey));
}

/** Returns a test for the names that share a key with this one. */
export function matchesName(name: string): (other: string) => boolean {
  const keys = nameKeys(name);
  return (other) => nameKeys(other).some((key) => keys.includes(key));
}

/** A roster is indexed when it is first searched. */
const indexes = cachedByObject<readonly SpeciesEntry[], Map<string, SpeciesEntry>>();

function indexOf({ ombrixData }: FusionRoster): Map<string, SpeciesEntry> {
  return indexes(ombrixData, () => {
    const index = new Map<string, SpeciesEntry>();
    for (const species of ombrixData.toReversed()) {
      const names = NAME_FIELDS.flatMap((field) => species[field]).map(trimmedText);
      for (const key of names.flatMap(nameKeys)) index.set(key, species);
    }
    return index;
  });
}

/** Finds a species by any of its names, searching the preferred rosters first. */
export function resolveSpecies(
  rosters: readonly FusionRoster[],
  name: string,
  preferredIds: readonly (string | null | undefined)[] = [],
): ResolvedSpecies | null {
  const preferred = preferredIds.map((id) => rosters.filter((roster) => roster.id === id));
  const keys = nameKeys(name);
  for (const group of [...preferred, rosters]) {
    for (const key of keys) {
      for (const roster of group) {
        const species = indexOf(roster).get(key);
        if (species) return { roster, species };
      }
    }
  }
  return null;
}
