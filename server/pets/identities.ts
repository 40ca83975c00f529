import { evolutionSecondsOf } from "../../src/core/evolution/timing";
import type { SpeciesEntry } from "../../src/data/rosters";
import type { Identity } from "./pets";

/** Issues identities: a pet's species and when it may next evolve. */
export interface Identities {
  /** For a pet that becomes this species now, or did so `livedSeconds` ago. */
  begin(species: SpeciesEntry, livedSeconds?: number): Identity;
}

/** Ends the wait, for an evolution that a quest or a story has brought about. */
export function withoutWait(identity: Identity): Identity {
  return { ...identity, evolutionReadyAt: identity.changedAt };
}

export interface IdentitiesDeps {
  now(): number;
  /** Caps every evolution wait; useful for trying the game out. */
  maxWaitSeconds: number;
}

export function createIdentities({ now, maxWaitSeconds }: IdentitiesDeps): Identities {
  return {
    begin(species, livedSeconds = 0) {
      const waitSeconds = Math.min(Math.max(0, evolutionSecondsOf(species) - livedSeconds), maxWaitSeconds);
      return {
        speciesName: species.name,
        changedAt: new Date(now()).toISOString(),
        evolutionReadyAt: new Date(now() + waitSeconds * 1000).toISOString(),
        verified: true,
      };
    },
  };
}
