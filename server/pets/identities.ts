import { getRoutePaths } from "../../src/core/evolution/routes";
import { evolutionSecondsOf } from "../../src/core/evolution/timing";
import type { StoredRecord } from "../../src/core/saving/save-record";
import type { SpeciesEntry } from "../../src/data/rosters";
import { trimmedKey } from "../../src/shared/names";
import { conflict } from "../errors";
import type { PetFactory } from "./pet-factory";
import type { Identity, StoredPet } from "./pets";

/** Issues identities: a pet's species and when it may next evolve. */
export interface Identities {
  /** For a pet that becomes this species now, or did so `livedSeconds` ago. */
  begin(species: SpeciesEntry, livedSeconds?: number): Identity;
  /** For a new or reborn egg. */
  ofEgg(state: StoredRecord, name: string): Identity;
  /** For a species change that arrives in a save. Throws unless a story route allows it. */
  changed(pet: StoredPet, state: StoredRecord, name: string): Identity;
}

export interface IdentitiesDeps {
  petFactory: PetFactory;
  now(): number;
  /** Caps every evolution wait; useful for trying the game out. */
  maxWaitSeconds: number;
}

export function createIdentities({ petFactory, now, maxWaitSeconds }: IdentitiesDeps): Identities {
  function begin(species: SpeciesEntry, livedSeconds = 0): Identity {
    const waitSeconds = Math.min(Math.max(0, evolutionSecondsOf(species) - livedSeconds), maxWaitSeconds);
    return {
      speciesName: species.name,
      changedAt: new Date(now()).toISOString(),
      evolutionReadyAt: new Date(now() + waitSeconds * 1000).toISOString(),
      verified: true,
    };
  }

  return {
    begin,
    ofEgg(state, name) {
      const species = petFactory.speciesOf(state, name);
      if (species?.stage !== 0) {
        throw conflict("PET_SPECIES_TRANSITION_CONFLICT", "There is no such egg");
      }
      return begin(species);
    },
    changed({ authority: { identity } }, state, name) {
      const species = petFactory.speciesOf(state, name);
      const routes = getRoutePaths(petFactory.speciesOf(state, identity.speciesName));
      const isStory = routes.some(
        (route) =>
          route.routeKind !== "natural" &&
          route.routeKind !== "kinvex" &&
          trimmedKey(route.name) === trimmedKey(name),
      );
      if (species && isStory) return begin(species);
      throw conflict("PET_EVOLUTION_AUTHORIZATION_REQUIRED", "This evolution was not authorized");
    },
  };
}
