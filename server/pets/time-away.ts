import { AWAY_AFTER_MS, liveTimeAway } from "../../src/core/care/time-away";
import type { VPet } from "../../src/core/vpet";
import type { EvolutionMode } from "../../src/data/pet-fields";
import type { PetSaveRecord } from "../../src/data/save-record";
import type { Logger } from "../../src/shared/logger";
import type { Economies } from "../economy/economies";
import type { LeaseLock } from "../leases/lease-lock";
import type { PetUpdates } from "./pet-updates";
import { type LoadedPet, type PetResponse, type Pets, toPetResponse } from "./pets";

export interface CallForecastDeps {
  petUpdates: Pick<PetUpdates, "open">;
  leaseLock: Pick<LeaseLock, "leasedUntil">;
  evolutionModeOf(accountId: number): EvolutionMode;
  logger: Logger;
}

export interface CatchUpDeps extends CallForecastDeps {
  pets: Pets;
  economies: Economies;
  now(): number;
}

export type CatchUp = ReturnType<typeof createCatchUp>;

/** A pet stands still on the server until its lease has ended. */
function awaySince(pet: LoadedPet, leaseLock: CatchUpDeps["leaseLock"]): number {
  return Math.max(pet.savedAt, leaseLock.leasedUntil(pet));
}

/** Opens a copy of a pet, with what decides about an evolution that falls due while nobody plays. */
function openForTimeAway(pet: LoadedPet, { petUpdates, evolutionModeOf }: CallForecastDeps): VPet {
  const vpet = petUpdates.open(pet);
  vpet.requiresServerEvolutionAuthorization = true;
  vpet.setEvolutionMode(evolutionModeOf(pet.accountId));
  // This is the server's clock.
  vpet._progressionClockOffsetMs = 0;
  return vpet;
}

export interface CareCall {
  /** In epoch milliseconds. */
  at: number;
  petName: string;
  isHungry: boolean;
}

export type ForecastCall = ReturnType<typeof createCallForecast>;

/** Finds the first moment in a future without the player at which the pet is awake and calls. */
export function createCallForecast(deps: CallForecastDeps) {
  return function forecastCall(pet: LoadedPet, from: number, until: number): CareCall | null {
    if (pet.authority.paused) return null;
    let call: CareCall | null = null;
    try {
      const vpet = openForTimeAway(pet, deps);
      liveTimeAway(vpet, awaySince(pet, deps.leaseLock), until, (at) => {
        const isCalling = at >= from && vpet.isCalling && !vpet.isSleeping;
        if (isCalling) call ??= { at, petName: vpet.name, isHungry: vpet.hunger <= 0 };
      });
    } catch (error) {
      deps.logger.error(`The calls of pet ${pet.id} could not be foreseen:`, error);
    }
    return call;
  };
}

/** Runs a pet through the time since its last save and stores the result. */
export function createCatchUp(deps: CatchUpDeps) {
  const { pets, economies, leaseLock, now, logger } = deps;

  /** Gives null if the pet stands still. */
  function liveUntilNow(pet: LoadedPet): PetSaveRecord | null {
    if (pet.authority.paused) return null;
    try {
      const vpet = openForTimeAway(pet, deps);
      return liveTimeAway(vpet, awaySince(pet, leaseLock), now()) ? vpet.toState() : null;
    } catch (error) {
      // A failure must not keep the player from their pet.
      logger.error(`The catch-up of pet ${pet.id} failed:`, error);
      return null;
    }
  }

  return function catchUp(pet: LoadedPet): PetResponse {
    if (now() - awaySince(pet, leaseLock) < AWAY_AFTER_MS) return toPetResponse(pet);
    const state = liveUntilNow(pet);
    if (state) return pets.write(pet, state, economies.readSleep(pet.accountId, state).settle());
    return toPetResponse(pets.skipTimeAway(pet));
  };
}
