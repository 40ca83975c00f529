import { liveTimeAway } from "../../src/core/care/time-away";
import type { Logger } from "../../src/shared/logger";
import type { Economies } from "../economy/economies";
import type { PetUpdates } from "./pet-updates";
import { type LoadedPet, type PetResponse, type Pets, toPetResponse } from "./pets";

/** A pet saved more recently than this is still being played. */
const AWAY_AFTER_MS = 120_000;

export interface CatchUpDeps {
  pets: Pets;
  petUpdates: Pick<PetUpdates, "open">;
  economies: Economies;
  now(): number;
  logger: Logger;
}

export type CatchUp = ReturnType<typeof createCatchUp>;

/** Runs a pet through the time since its last save and stores the result. */
export function createCatchUp({ pets, petUpdates, economies, now, logger }: CatchUpDeps) {
  /** Returns null if the pet stands still. A failure must not keep the player from their pet. */
  function live(pet: LoadedPet) {
    if (pet.authority.paused) return null;
    try {
      const vpet = petUpdates.open(pet);
      return liveTimeAway(vpet, pet.savedAt, now()) ? vpet.toState() : null;
    } catch (error) {
      logger.error(`The catch-up of pet ${pet.id} failed:`, error);
      return null;
    }
  }

  return function catchUp(pet: LoadedPet): PetResponse {
    if (now() - pet.savedAt < AWAY_AFTER_MS) return toPetResponse(pet);
    const state = live(pet);
    if (state) return pets.write(pet, state, economies.applyPetEnergy(pet.accountId, state));
    pets.skipTimeAway(pet);
    return toPetResponse(pet);
  };
}
