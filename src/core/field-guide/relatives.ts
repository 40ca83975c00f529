import type { RosterRecord, SpeciesEntry } from "../../data/rosters";
import { distinctBy } from "../../shared/lists";
import { alphanumericKey } from "../../shared/names";

/** An evolution may name a species that its roster lacks; then only the name is known. */
export type Relative = Partial<SpeciesEntry> & { name: string };

export interface Relatives {
  priorEntries: Relative[];
  nextEntries: Relative[];
}

/** The species of a roster that evolve into this one, and those that it evolves into, by any kind of route. */
export function relativesOf({ ombrixData }: RosterRecord, species: SpeciesEntry): Relatives {
  const isNamed = (name: string) => (other: { name: string }) =>
    alphanumericKey(other.name) === alphanumericKey(name);
  const distinct = (list: Relative[]) =>
    distinctBy(list, ({ localizedName, name }) => alphanumericKey(localizedName) || alphanumericKey(name));
  return {
    priorEntries: distinct(ombrixData.filter((other) => other.nextEvolutions?.some(isNamed(species.name)))),
    nextEntries: distinct(
      (species.nextEvolutions ?? []).map(({ name }) => ombrixData.find(isNamed(name)) ?? { name }),
    ),
  };
}
