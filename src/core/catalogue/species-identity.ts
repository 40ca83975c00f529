/*
 * Gives a species its ids with the help of a built-in identity map. When the module loads, the map
 * becomes one lookup per canonical roster id, from alias key to entries. `identifySpecies` needs
 * that canonical id, such as `canonicalIdOf` returns, and prefers a known entry, then the species'
 * own ids, then a slug of its name.
 */
import { rosterIdentityMap } from "../../data/built-in/roster-tables";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import type { EntryIdentity } from "../../data/runtime-tables";
import { speciesKey, speciesSlug } from "../../shared/names";
import { resolveRosterId } from "./roster-ids";
import { speciesKeys } from "./species-index";

type EntriesByKey = ReadonlyMap<string, readonly EntryIdentity[]>;

const knownEntries: ReadonlyMap<string, EntriesByKey> = new Map(
  rosterIdentityMap.rosters.map(({ canonicalRosterId, entries }) => [canonicalRosterId, byKey(entries)]),
);

function byKey(entries: readonly EntryIdentity[]): EntriesByKey {
  const keys = new Map<string, EntryIdentity[]>();
  for (const entry of entries) {
    // The Set keeps an entry from being listed twice under a key when two of its aliases normalise
    // alike.
    for (const key of new Set(entry.aliases["zelvo"]?.map(speciesKey))) {
      keys.set(key, [...(keys.get(key) ?? []), entry]);
    }
  }
  return keys;
}

type SpeciesIds = Pick<SpeciesEntry, "speciesId" | "_speciesIdDerived" | "entryId" | "canonicalRosterId">;

/** The roster id that is stable across sources and saves. */
export function canonicalIdOf({ id, canonicalRosterId }: RosterRecord): string {
  return canonicalRosterId?.trim() || resolveRosterId(id.trim());
}

/** The species ids that are stable across sources and saves. */
export function identifySpecies(species: SpeciesEntry, canonicalRosterId: string): SpeciesIds {
  const known = findIdentity(species, knownEntries.get(canonicalRosterId));
  const speciesId = known?.speciesId || species.speciesId || species.canonicalSpeciesId;
  // `_speciesIdDerived` is true only when this slug is used; `isSameSpecies` then lets names
  // decide.
  const derivedId =
    speciesId || speciesSlug(species.name || species.dubName || species.profile || "unknown-species");
  return {
    speciesId: derivedId,
    _speciesIdDerived: !speciesId,
    entryId: known?.entryId || species.entryId || derivedId,
    canonicalRosterId: species.canonicalRosterId || canonicalRosterId,
  };
}

/** Returns undefined if the names match more than one entry. */
function findIdentity(species: SpeciesEntry, entries: EntriesByKey | undefined): EntryIdentity | undefined {
  // Several keys may lead to the same entry; the Set merges those, so `others` holds only
  // different entries.
  const [identity, ...others] = new Set(speciesKeys(species).flatMap((key) => entries?.get(key) ?? []));
  return others.length === 0 ? identity : undefined;
}
