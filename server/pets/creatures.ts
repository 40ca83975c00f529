import { resolveRosterId } from "../../src/core/catalogue/roster-ids";
import { eggRouteRoster } from "../../src/core/eggs/egg-route";
import { attachLegacySpecies } from "../../src/core/saving/legacy-species";
import type { StoredRecord } from "../../src/core/saving/save-record";
import { VPet } from "../../src/core/vpet";
import { legacySpeciesRosters } from "../../src/data/built-in/roster-tables";
import type { RosterRecord, SpeciesEntry } from "../../src/data/rosters";
import { createUuid } from "../../src/shared/ids";
import { trimmedKey } from "../../src/shared/names";
import type { Random } from "../../src/shared/random";
import { trimmedText } from "../../src/shared/stored-values";

/** Finds the catalogue's side of a stored creature, and brings it to life where a rule of the game has to act on it. */
export interface Creatures {
  /** The roster as the creature lives in it, with the species of its egg's line. */
  rosterOf(state: StoredRecord): RosterRecord | undefined;
  speciesOf(state: StoredRecord, name: string): SpeciesEntry | undefined;
  /** A creature of this species that has not lived yet; null when the catalogue does not know it. */
  build(state: StoredRecord, speciesName: string): VPet | null;
  /** The creature as it was stored, as this species. */
  bringToLife(state: StoredRecord, speciesName: string): VPet | null;
}

export interface CreaturesDeps {
  rosters: readonly RosterRecord[];
  now(): number;
  random: Random;
}

export function createCreatures({ rosters, now, random }: CreaturesDeps): Creatures {
  const environment = { now, random, createId: createUuid, logger: console };
  const find = (id: unknown) => rosters.find((roster) => roster.id === resolveRosterId(trimmedText(id)));

  function rosterOf(state: StoredRecord): RosterRecord | undefined {
    const own = find(state.rosterId);
    const eggRoster = state.eggRosterId ? find(state.eggRosterId) : own;
    const roster = own && eggRouteRoster(own, eggRoster);
    return roster && attachLegacySpecies(roster, state, legacySpeciesRosters).rosterData;
  }
  function speciesIn(roster: RosterRecord | undefined, name: string): SpeciesEntry | undefined {
    return roster?.ombrixData.find((species) => trimmedKey(species.name) === trimmedKey(name));
  }
  function build(state: StoredRecord, speciesName: string): VPet | null {
    const roster = rosterOf(state);
    const species = speciesIn(roster, speciesName);
    return roster && species
      ? new VPet(species, roster.ombrixData, roster.questsData, roster, environment)
      : null;
  }

  return {
    rosterOf,
    speciesOf: (state, name) => speciesIn(rosterOf(state), name),
    build,
    bringToLife(state, speciesName) {
      const pet = build(state, speciesName);
      pet?.fromState(state);
      return pet;
    },
  };
}
