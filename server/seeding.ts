import { buildRosterCatalog } from "../src/core/catalogue/roster-catalogue";
import { speciesEntryOfPet } from "../src/core/evolution/clock";
import { buildInitialSave } from "../src/core/saving/initial-save";
import { canonicalRosters } from "../src/data/built-in/canonical-rosters";
import type { EconomyRecord } from "../src/data/economy";
import type { PetSaveRecord } from "../src/data/save-record";
import { createAlbums } from "./accounts/album";
import { createAvatars } from "./accounts/avatars";
import type { Database } from "./data/database";
import { createEconomies } from "./economy/economies";
import { createIdentities } from "./pets/identities";
import { createPetFactory } from "./pets/pet-factory";
import { createPets, newAuthority, type PetAuthority, type PetResponse } from "./pets/pets";

/**
 * Saved fields of a test pet. `name` and `rosterId` choose the species (by default the egg of "bazok-v1"), which
 * decides its stage and power. `evolvedTime` shortens the wait for its evolution.
 */
export interface PetSeed extends PetSaveRecord {
  authority?: Partial<PetAuthority>;
}

/** Writes test data straight to the database. For tests only: no route may lead here. */
export function createSeeder(
  database: Database,
  now: () => number,
  maxWaitSeconds = Number.POSITIVE_INFINITY,
) {
  const { rosters } = buildRosterCatalog({ canonicalRosters, legacyRosters: [] });
  const economies = createEconomies(database, now);
  const pets = createPets(database, economies, now);
  const petFactory = createPetFactory({ rosters, now, random: Math.random });
  const identities = createIdentities({ now, maxWaitSeconds });

  return {
    /** Adds a pet and makes it the active one. */
    pet(accountId: number, { authority, ...fields }: PetSeed = {}): PetResponse {
      const egg = buildInitialSave(rosters, fields.rosterId ?? "bazok-v1", fields, now());
      const name = fields.name ?? egg.name ?? "";
      const vpet = petFactory.build(egg, name);
      const species = vpet && speciesEntryOfPet(vpet);
      if (!species) throw new Error(`Roster "${egg.rosterId}" has no species "${name}"`);
      vpet.fromState({ ...egg, stage: vpet.stage, timeToEvolve: vpet.timeToEvolve, ...fields });
      const identity = identities.begin(species, vpet.evolvedTime);
      const pet = pets.add(accountId, vpet.toState(), economies.read(accountId), {
        ...newAuthority(identity),
        ...authority,
      });
      pets.select(accountId, pet.id);
      return pet;
    },

    /** Overwrites fields of a stored pet, the server's own included. */
    changePet(accountId: number, petId: number, { authority, ...fields }: PetSeed): PetResponse {
      const pet = pets.load(accountId, petId);
      return pets.write(pet, { ...pet.state, ...fields }, economies.read(accountId), authority);
    },

    /** Gives the account the default avatar, so that the game does not ask for one. */
    avatar: (accountId: number) =>
      createAvatars(database, createAlbums(database), now).change(accountId, {}, null),

    /** Overwrites fields of the economy, such as `bits`, `energy` and `inventory`. */
    economy(accountId: number, fields: Partial<EconomyRecord>): EconomyRecord {
      return economies.write(accountId, { ...economies.read(accountId), ...fields });
    },
  };
}

export type Seeder = ReturnType<typeof createSeeder>;
