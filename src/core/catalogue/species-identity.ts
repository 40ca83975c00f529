import type { EntryIdentity } from "../../data/roster-identity";
import { rosterIdentityMap } from "../../data/roster-runtime-data";
import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { speciesKey, speciesSlug } from "../../shared/names";
import { resolveRosterId } from "../roster-ids";
import { speciesKeys } from "./species-index";

type EntriesByKey = ReadonlyMap<string, readonly EntryIdentity[]>;

const knownEntries: ReadonlyMap<string, EntriesByKey> = new Map(
  rosterIdentityMap.rosters.map(({ canonicalRosterId, entries }) => [canonicalRosterId, byKey(entries)]),
);

function byKey(entries: readonly EntryIdentity[]): EntriesByKey {
  const keys = new Map<string, EntryIdentity[]>();
  for (const entry of entries) {
    for (const key of new Set(entry.aliases["zelvo"]?.map(speciesKey))) {
      keys.set(key, [...(keys.get(key) ?? []), entry]);
    }
  }
  return keys;
}

/** Gives a roster and its species the ids that every source and every save knows them by. */
export function identifyRoster(roster: RosterRecord): RosterRecord {
  const canonicalRosterId = roster.canonicalRosterId?.trim() || resolveRosterId(roster.id.trim());
  const entries = knownEntries.get(canonicalRosterId);
  const identify = (species: SpeciesEntry): SpeciesEntry => {
    const known = findIdentity(species, entries);
    const speciesId = known?.speciesId || species.speciesId || species.canonicalSpeciesId;
    const { name, dubName, profile } = species;
    const derivedId = speciesSlug(name || dubName || profile || "unknown-species");
    return {
      ...species,
      speciesId: speciesId || derivedId,
      _speciesIdDerived: !speciesId,
      entryId: known?.entryId || species.entryId || speciesId || derivedId,
      canonicalRosterId: species.canonicalRosterId || canonicalRosterId,
    };
  };
  return { ...roster, canonicalRosterId, ombrixData: roster.ombrixData.map(identify) };
}

/** Only a name that is one entry's alone tells which that is. */
function findIdentity(species: SpeciesEntry, entries: EntriesByKey | undefined): EntryIdentity | undefined {
  const [identity, ...others] = new Set(speciesKeys(species).flatMap((key) => entries?.get(key) ?? []));
  return others.length === 0 ? identity : undefined;
}
