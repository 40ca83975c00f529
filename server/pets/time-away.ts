import { AWAY_AFTER_MS, liveTimeAway } from "../../src/core/care/time-away";
import type { VPet } from "../../src/core/vpet";
import type { EvolutionMode } from "../../src/data/pet-fields";
import type { Logger } from "../../src/shared/logger";
import type { Economies } from "../economy/economies";
import type { LeaseLock } from "../leases/lease-lock";
import type { PetUpdates } from "./pet-updates";
import { type LoadedPet, type PetResponse, type Pets, toPetResponse } from "./pets";

export interface CatchUpDeps {
  pets: Pets;
  petUpdates: Pick<PetUpdates, "open">;
  economies: Economies;
  leaseLock: Pick<LeaseLock, "leasedUntil">;
  evolutionModeOf(accountId: number): EvolutionMode;
  now(): number;
  logger: Logger;
}

export type CatchUp = ReturnType<typeof createCatchUp>;

export type PreviewTimeAway = ReturnType<typeof createTimeAwayPreview>;

/** A pet stands still on the server until its lease has ended. */
function awaySince(pet: LoadedPet, leaseLock: CatchUpDeps["leaseLock"]): number {
  return Math.max(pet.savedAt, leaseLock.leasedUntil(pet));
}

/** Runs a copy of a pet through the time since its last save. Gives null if it is being played or stands still. */
export function createTimeAwayPreview(deps: CatchUpDeps) {
  const { petUpdates, leaseLock, now, logger } = deps;

  /** The pet with what decides about an evolution that falls due meanwhile. */
  function open(pet: LoadedPet): VPet {
    const vpet = petUpdates.open(pet);
    vpet.requiresServerEvolutionAuthorization = true;
    vpet.setEvolutionMode(deps.evolutionModeOf(pet.accountId));
    // This is the server's clock.
    vpet._progressionClockOffsetMs = 0;
    return vpet;
  }

  return function previewTimeAway(pet: LoadedPet) {
    const since = awaySince(pet, leaseLock);
    if (pet.authority.paused || now() - since < AWAY_AFTER_MS) return null;
    try {
      const vpet = open(pet);
      return liveTimeAway(vpet, since, now()) ? vpet : null;
    } catch (error) {
      // A failure must not keep the player from their pet.
      logger.error(`The catch-up of pet ${pet.id} failed:`, error);
      return null;
    }
  };
}

/** Runs a pet through the time since its last save and stores the result. */
export function createCatchUp(deps: CatchUpDeps) {
  const { pets, economies, leaseLock, now } = deps;
  const previewTimeAway = createTimeAwayPreview(deps);

  return function catchUp(pet: LoadedPet): PetResponse {
    if (now() - awaySince(pet, leaseLock) < AWAY_AFTER_MS) return toPetResponse(pet);
    const state = previewTimeAway(pet)?.toState();
    if (state) return pets.write(pet, state, economies.readSleep(pet.accountId, state).settle());
    return toPetResponse(pets.skipTimeAway(pet));
  };
}
