import { findBattleItem } from "../../src/battle/items";
import { questFamilyOf } from "../../src/core/quests/families";
import type { PetFields } from "../../src/data/pet-fields";
import type { RosterRecord } from "../../src/data/rosters";
import { trimmedKey } from "../../src/shared/names";

type Reader<Value> = (value: Value) => Value | undefined;
type Readers = { readonly [Field in keyof PetFields]?: Reader<PetFields[Field]> };

/** Returns a value as it is stored; undefined if it names nothing in the catalogue. */
export type ReadNames = (field: string, value: unknown) => unknown;

/**
 * For the page's own fields that name something in the catalogue. The rules find much of it in any spelling, so without
 * this a pet would keep whatever was sent.
 */
export function createNameReader(rosters: readonly RosterRecord[]): ReadNames {
  const adventures = rosters.flatMap(({ questAdventures = [] }) => questAdventures);
  const adventure = finder(adventures.map(({ id }) => id));
  const family = finder(adventures.map(questFamilyOf));
  const species = finder(rosters.flatMap(({ ombrixData }) => ombrixData.map(({ name }) => name)));
  const event = finder(
    rosters.flatMap(({ events = [], randomEncounters = [] }) => [...events, ...randomEncounters].map(idOf)),
  );

  const readers: Readers = {
    questAdventureId: adventure,
    questAdventureFamily: family,
    battleItemLoadout: (ids) => ids.flatMap((id) => findBattleItem(id)?.id ?? []),
    wendalPendingEventId: (id) => id && event(id),
    gilovPendingEventId: (id) => id && event(id),
    gilovCompletedEvents: (ids) => ids.flatMap((id) => event(id) ?? []),
    gilovUnlockedSpecies: (names) => names.flatMap((name) => species(name) ?? []),
    zurgoPendingEncounter: (encounter) => {
      const opponent = encounter && species(encounter.opponent);
      return opponent ? { ...encounter, opponent } : null;
    },
  };
  const byField = new Map(Object.entries(readers)) as ReadonlyMap<string, Reader<unknown>>;
  return (field, value) => {
    const read = value === undefined ? undefined : byField.get(field);
    return read ? read(value) : value;
  };
}

const idOf = ({ id = "" }: { id?: string }) => id;

function finder(names: readonly string[]): (name: string) => string | undefined {
  const byKey = new Map(names.map((name) => [trimmedKey(name), name]));
  return (name) => byKey.get(trimmedKey(name));
}
