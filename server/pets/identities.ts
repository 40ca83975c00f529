import { routePathsOf } from "../../src/core/evolution/routes";
import { evolutionSecondsOf } from "../../src/core/evolution/timing";
import type { StoredRecord } from "../../src/core/saving/save-record";
import type { SpeciesEntry } from "../../src/data/rosters";
import { trimmedKey } from "../../src/shared/names";
import { refusal } from "../refusals";
import type { Creatures } from "./creatures";
import type { Identity, StoredPet } from "./pets";

/** Says which species a creature is and when it may become another. */
export interface Identities {
  /** Of a creature that becomes this species now, or has been it for some seconds. */
  begin(species: SpeciesEntry, livedSeconds?: number): Identity;
  /** Of an egg that is laid or reborn with this state. */
  ofEgg(state: StoredRecord, name: string): Identity;
  /** Of a creature that a page says has become this species without asking; throws unless a story may have done it. */
  changed(pet: StoredPet, state: StoredRecord, name: string): Identity;
}

export interface IdentitiesDeps {
  creatures: Creatures;
  now(): number;
  /** Shortens every wait, for trying the game out. */
  longestWaitSeconds: number;
}

export function createIdentities({ creatures, now, longestWaitSeconds }: IdentitiesDeps): Identities {
  function begin(species: SpeciesEntry, livedSeconds = 0): Identity {
    const waitSeconds = Math.min(Math.max(0, evolutionSecondsOf(species) - livedSeconds), longestWaitSeconds);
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
      const species = creatures.speciesOf(state, name);
      if (species?.stage !== 0) {
        throw refusal("PET_SPECIES_TRANSITION_CONFLICT", "There is no such egg");
      }
      return begin(species);
    },
    changed({ authority: { identity } }, state, name) {
      const species = creatures.speciesOf(state, name);
      const routes = routePathsOf(creatures.speciesOf(state, identity.speciesName));
      const isStory = routes.some(
        (route) =>
          route.routeKind !== "natural" &&
          route.routeKind !== "kinvex" &&
          trimmedKey(route.name) === trimmedKey(name),
      );
      if (species && isStory) return begin(species);
      throw refusal("PET_EVOLUTION_AUTHORIZATION_REQUIRED", "The server knows nothing of this evolution");
    },
  };
}
