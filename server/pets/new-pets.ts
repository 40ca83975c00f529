import { speciesEntryOfPet } from "../../src/core/evolution/clock";
import { buildInitialSave } from "../../src/core/saving/initial-save";
import { readSaveRecord, type StoredRecord } from "../../src/core/saving/save-record";
import type { RosterRecord } from "../../src/data/rosters";
import type { PetSaveRecord } from "../../src/data/save-record";
import { conflict } from "../errors";
import type { EggLocks } from "./egg-locks";
import type { Identities } from "./identities";
import { keepsakeOf } from "./keepsake";
import type { PetFactory } from "./pet-factory";
import { newAuthority, type PetAuthority } from "./pets";
import { sanitizeState } from "./saved-state";

export interface NewPet {
  state: StoredRecord;
  authority: PetAuthority;
}

export interface NewPetsDeps {
  rosters: readonly RosterRecord[];
  petFactory: PetFactory;
  identities: Identities;
  eggLocks: EggLocks;
  now(): number;
}

export type NewPets = ReturnType<typeof createNewPets>;

/** Builds the first state of a pet that a page asks for. */
export function createNewPets({ rosters, petFactory, identities, eggLocks, now }: NewPetsDeps) {
  function load(state: PetSaveRecord) {
    const vpet = petFactory.loadPet(state, state.name ?? "");
    const species = vpet && speciesEntryOfPet(vpet);
    if (!vpet || !species) throw conflict("UNKNOWN_SPECIES", "Unknown species");
    return { vpet, species };
  }
  function read(sent: StoredRecord) {
    return sanitizeState({ ...readSaveRecord(sent), name: sent.name || sent.ombrixName });
  }

  return {
    /** Only the choice of roster and egg is taken from the request. */
    egg(accountId: number, sent: StoredRecord): NewPet {
      const choice = read(sent);
      const { vpet: chosen, species } = load(choice);
      const egg = eggLocks.choose(accountId, chosen.rosterSettings, species.name);
      const eggChoice = { eggRosterId: egg.rosterId, eggRouteId: egg.id, eggSpecies: egg.species };
      const { vpet } = load(buildInitialSave(rosters, chosen.rosterId, eggChoice, now()));
      // The egg is due before its first save, from which the page would learn the server's clock.
      vpet._progressionClockOffsetMs = now() - (choice.lastPlayed ?? now());
      return {
        state: { ...vpet.toState(), _tutorialEligible: true },
        authority: newAuthority(identities.begin(species)),
      };
    },

    /** An old local save. It can name any species, so the pet stays marked as a keepsake. */
    imported(sent: StoredRecord): NewPet {
      const { vpet, species } = load(keepsakeOf(read(sent)));
      const authority = newAuthority(identities.begin(species, vpet.evolvedTime));
      return { state: vpet.toState(), authority: { ...authority, imported: true } };
    },
  };
}
