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

export type PreviewTimeAway = ReturnType<typeof createTimeAwayPreview>;

/** Runs a copy of a pet through the time since its last save. Gives null if it is being played or stands still. */
export function createTimeAwayPreview({ petUpdates, now, logger }: CatchUpDeps) {
  return function previewTimeAway(pet: LoadedPet) {
    if (pet.authority.paused || now() - pet.savedAt < AWAY_AFTER_MS) return null;
    try {
      const vpet = petUpdates.open(pet);
      return liveTimeAway(vpet, pet.savedAt, now()) ? vpet : null;
    } catch (error) {
      // A failure must not keep the player from their pet.
      logger.error(`The catch-up of pet ${pet.id} failed:`, error);
      return null;
    }
  };
}

/** Runs a pet through the time since its last save and stores the result. */
export function createCatchUp(deps: CatchUpDeps) {
  const { pets, economies, now } = deps;
  const previewTimeAway = createTimeAwayPreview(deps);

  return function catchUp(pet: LoadedPet): PetResponse {
    if (now() - pet.savedAt < AWAY_AFTER_MS) return toPetResponse(pet);
    const state = previewTimeAway(pet)?.toState();
    if (state) return pets.write(pet, state, economies.applyPetEnergy(pet.accountId, state));
    pets.skipTimeAway(pet);
    return toPetResponse(pet);
  };
}
