/*
 * Counts the stored pets that can serve as hosts and spends one of them on the active pet. The
 * count is written to the pet before its host options are refreshed. Spending runs in a fixed
 * order: save, request the transfer, load the returned pet. A failed listing is only logged, while
 * a failed transfer reaches the caller.
 */
import { storedPetName } from "../../core/saving/stored-pets";
import { isStoredHostSpecies, refreshHostOptions, STORED_HOST } from "../../core/stories/hosts";
import type { Pet } from "../../data/pet";
import type { Logger } from "../../shared/logger";
import { nonNegative } from "../../shared/stored-values";
import type { CloudClient } from "../client/cloud-client";
import type { ListedPet, PetResponse } from "../client/responses";

export interface StoredHostDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "consumeStoredHost" | "getActivePet">;
  state: { readonly pet: Pet | null };
  getPetId(): number | null;
  listPets(): Promise<readonly ListedPet[]>;
  ensureSaved(): Promise<void>;
  loadServerPet(response: PetResponse, options: { force: boolean }): Promise<unknown>;
  logger: Logger;
}

/** Finds and uses the hosts in the account's storage. */
export function createStoredHosts({
  cloudClient,
  state,
  getPetId,
  listPets,
  ensureSaved,
  loadServerPet,
  logger,
}: StoredHostDeps) {
  async function requestTransfer(petId: number, storedPetId: number): Promise<PetResponse | undefined> {
    const expectedRevision = nonNegative(state.pet?._serverSimulationRevision);
    try {
      const host = { storedPetId, hostType: STORED_HOST, expectedRevision };
      return (await cloudClient.consumeStoredHost(petId, host)).activePet;
    } catch (error) {
      // The transfer may have happened although its response, or that of an earlier attempt, was lost.
      const active = await cloudClient.getActivePet({ observe: true }).catch(() => null);
      // The same pet id with a stored host means the transfer took effect, so it counts as
      // success. A failed lookup gives null, and the first error is thrown.
      if (active?.id === petId && active.state?.alienLineage?.host === STORED_HOST) return active;
      throw error;
    }
  }

  return {
    async refreshHostAvailability(): Promise<void> {
      // Stays empty for a guest or after a failed listing, which makes the count zero.
      let pets: readonly ListedPet[] = [];
      try {
        if (cloudClient.isAuthenticated()) pets = await listPets();
      } catch (error) {
        logger.warn("Pyrrel host availability refresh failed:", error);
      }
      if (!state.pet) return;
      // With three pets of a host species, one of them active, the count is 2.
      state.pet.alienStoredPyrrelCount = pets.filter(
        (pet) => !pet.isActive && isStoredHostSpecies(storedPetName(pet)),
      ).length;
      refreshHostOptions(state.pet);
    },

    /** The stored pet is gone afterwards, and the active one is reloaded with its host. */
    async consume(storedPetId: number): Promise<void> {
      const petId = getPetId();
      if (petId === null) throw new Error("No active Ombrix");
      // The forced load below brings in the server's pet, so local progress has to be saved first.
      await ensureSaved();
      const activePet = await requestTransfer(petId, storedPetId);
      if (!activePet) throw new Error("The host transfer was not confirmed");
      await loadServerPet(activePet, { force: true });
    },
  };
}
