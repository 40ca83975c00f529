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

/** Looks up a stored pet in the catalogue and builds a `VPet` when a game rule has to run on it. */
export interface PetFactory {
  speciesOf(state: StoredRecord, name: string): SpeciesEntry | undefined;
  /** Builds a fresh pet of this species; null if the species is unknown. */
  build(state: StoredRecord, speciesName: string): VPet | null;
  /**
   * Builds a pet of this species and restores its stored state. Its roster and egg are found by any of their names, but
   * the pet always has the catalogue's.
   */
  loadPet(state: StoredRecord, speciesName: string): VPet | null;
}

export interface PetFactoryDeps {
  rosters: readonly RosterRecord[];
  now(): number;
  random: Random;
}

/** What a pet's `eggRouteId` can be. A roster with a single egg uses its own id. */
export function listEggRouteIds(rosters: readonly RosterRecord[]): string[] {
  return rosters.flatMap(({ id, eggOptions = [] }) => [id, ...eggOptions.map((egg) => egg.id)]);
}

export function createPetFactory({ rosters, now, random }: PetFactoryDeps): PetFactory {
  // Without `info`, which the rules use for messages to the browser console.
  const logger = { warn: console.warn, error: console.error };
  const environment = { now, random, createId: createUuid, logger };
  const eggRouteIds = new Set(listEggRouteIds(rosters));

  function find(id: unknown): RosterRecord | undefined {
    const rosterId = resolveRosterId(trimmedText(id));
    return rosters.find((roster) => roster.id === rosterId);
  }

  /** The pet's roster, including the species of its egg's line. */
  function rosterOf(state: StoredRecord): RosterRecord | undefined {
    const own = find(state.rosterId);
    const eggRoster = state.eggRosterId ? find(state.eggRosterId) : own;
    const roster = own && eggRouteRoster(own, eggRoster);
    return roster && attachLegacySpecies(roster, state, legacySpeciesRosters).rosterData;
  }
  function speciesIn(roster: RosterRecord | undefined, name: string): SpeciesEntry | undefined {
    const key = trimmedKey(name);
    return roster?.ombrixData.find((species) => trimmedKey(species.name) === key);
  }
  function build(state: StoredRecord, speciesName: string): VPet | null {
    const roster = rosterOf(state);
    const species = speciesIn(roster, speciesName);
    return roster && species
      ? new VPet(species, roster.ombrixData, roster.questsData, roster, environment)
      : null;
  }

  return {
    speciesOf: (state, name) => speciesIn(rosterOf(state), name),
    build,
    loadPet(state, speciesName) {
      const pet = build(state, speciesName);
      if (!pet) return null;
      const { rosterId, eggRosterId } = pet;
      const eggRoute = trimmedText(state.eggRouteId);
      const eggRouteId = eggRouteIds.has(eggRoute) ? eggRoute : null;
      pet.fromState({ ...state, rosterId, eggRosterId, eggRouteId });
      return pet;
    },
  };
}
