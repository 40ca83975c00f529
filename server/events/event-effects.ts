/*
 * Holds what an event's calls do to an account once the server has decided to make them: spend
 * energy, grant Bits or items, or take a pet out of storage. The caller looks an effect up by the
 * call's name and passes the account and the arguments. Each effect changes the account at once
 * and returns a small result for the caller to keep.
 */
import { cloudPetSummary } from "../../src/core/saving/pet-summary";
import { matchStoredPets } from "../../src/core/saving/stored-pets";
import type { Economies } from "../economy/economies";
import { conflict } from "../errors";
import type { PhoneLinks } from "../links/phone-links";
import type { Pets } from "../pets/pets";

export interface EventEffectDeps {
  pets: Pets;
  economies: Economies;
  links: PhoneLinks;
}

/** Takes arguments that the call's registration has validated, and returns the call's result. */
type Effect = (accountId: number, args: Record<string, unknown>) => object;

/**
 * The active pet does not count as stored. Each entry joins the summary that queries are matched
 * on with the loaded pet, which removal needs.
 */
export function storedPetsOf(pets: Pets, accountId: number) {
  const { activePetId } = pets.selection(accountId);
  return pets
    .listWithoutKeepsakes(accountId)
    .filter(({ id }) => id !== activePetId)
    .map((pet) => ({ ...cloudPetSummary(pet.state), pet }));
}

/** What the event calls with server authority do, by name. */
export function createEventEffects({ pets, economies, links }: EventEffectDeps): ReadonlyMap<string, Effect> {
  const effects: Record<string, Effect> = {
    "economy.spendEnergy"(accountId, { amount }) {
      economies.spendEnergy(accountId, Number(amount));
      return { amount };
    },
    "economy.grantBits"(accountId, { amount }) {
      economies.grant(accountId, { bits: Number(amount) });
      return { amount };
    },
    "inventory.grantItem"(accountId, { sku, quantity = 1 }) {
      const economy = economies.read(accountId);
      const key = String(sku).trim();
      // The trimmed key makes " battery " add to the same entry as "battery".
      const inventory = { ...economy.inventory, [key]: (economy.inventory[key] ?? 0) + Number(quantity) };
      economies.write(accountId, { ...economy, inventory });
      return { sku, quantity };
    },
    "storage.consumeSpecies"(accountId, args) {
      const linked = links.sessions({ accountId, deviceId: "" }, null);
      // Takes the first match that has no link session, so a linked pet is passed over even if it
      // is the sole match, and the call is then refused before anything is removed.
      const match = matchStoredPets(storedPetsOf(pets, accountId), args).find(
        ({ pet }) => !linked.has(pet.id),
      );
      if (!match) throw conflict("STORED_PET_REQUIRED", `There is no ${args.species} in storage`);
      pets.remove(match.pet);
      return { petId: match.pet.id };
    },
  };
  return new Map(Object.entries(effects));
}
