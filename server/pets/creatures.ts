import { eggRouteRoster } from "../../src/core/evolution/egg-route";
import { resolveRosterId } from "../../src/core/roster-ids";
import type { StoredRecord } from "../../src/core/saving/save-record";
import { VPet } from "../../src/core/vpet";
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
  /** The creature as this species; null when the catalogue does not know it. */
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
    const roster = find(state.rosterId);
    const eggRoster = state.eggRosterId ? find(state.eggRosterId) : roster;
    return roster && eggRouteRoster(roster, eggRoster);
  }
  function speciesIn(roster: RosterRecord | undefined, name: string): SpeciesEntry | undefined {
    return roster?.ombrixData.find((species) => trimmedKey(species.name) === trimmedKey(name));
  }

  return {
    rosterOf,
    speciesOf: (state, name) => speciesIn(rosterOf(state), name),
    bringToLife(state, speciesName) {
      const roster = rosterOf(state);
      const species = speciesIn(roster, speciesName);
      if (!roster || !species) return null;
      const pet = new VPet(species, roster.ombrixData, roster.questsData, roster, environment);
      pet.fromState(state);
      return pet;
    },
  };
}
