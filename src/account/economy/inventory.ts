/*
 * Spends an item from the player's inventory on the active pet and reports whether it was used.
 * Signed-in players go through the cloud client, whose response updates the economy and may bring
 * a new pet state; guests get the same kind of result worked out locally and stored. Both paths
 * meet in one function that turns errors into feedback and false. The revive action builds on it
 * and adds a loading flag on the pet.
 */
import type { CloudClient } from "../../cloud/client/cloud-client";
import type { GameServices } from "../../cloud/game-services";
import { applyInventoryItem } from "../../core/economy/item-effects";
import { FAILURE_FEEDBACK_MS } from "../../core/presentation/screens";
import type { VPet } from "../../core/vpet";
import { SKU } from "../../data/economy";
import type { PetSound } from "../../data/screens";
import { isRetryableFailure } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { EconomyState } from "./economy-state";

export interface InventoryDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "useItem">;
  state: { readonly pet: VPet | null };
  economy: Pick<EconomyState, "economy" | "applyEconomy" | "setEconomyState" | "storeGuestEconomy">;
  services: Pick<GameServices, "ensureSaved" | "saveGame" | "loadServerPet"> & {
    session: Pick<GameServices["session"], "getCurrentPetId">;
  };
  playSound(sound: PetSound): void;
  now(): number;
  logger: Logger;
}

/** Uses the account's items on the active pet. */
export function createInventory({
  cloudClient,
  state,
  economy,
  services,
  playSound,
  now,
  logger,
}: InventoryDeps) {
  async function useOnServer(sku: string): Promise<boolean> {
    // Read before the first await, so that it can be compared with the current pet once the
    // response is in.
    const petId = services.session.getCurrentPetId();
    // The server applies the item to its own copy of the pet.
    await services.ensureSaved();
    // The revisions are read after the save, so they include what that save changed. Without a pet
    // or a known revision, 0 is sent.
    const response = await cloudClient.useItem(sku, petId, {
      stateRevision: state.pet?._serverStateRevision ?? 0,
      simulationRevision: state.pet?._serverSimulationRevision ?? 0,
    });
    economy.applyEconomy(response);
    // The player may have changed partner meanwhile.
    if (response.pet?.state && services.session.getCurrentPetId() === petId) {
      await services.loadServerPet(response.pet);
    }
    return true;
  }

  function useAsGuest(pet: VPet, sku: string): boolean {
    // A falsy result means that the item had no use, and nothing has been written yet at that
    // point.
    const used = applyInventoryItem(sku, { economy: economy.economy(), state: pet.toState() }, now());
    if (!used) return false;
    pet.fromState(used.state);
    economy.setEconomyState(used.economy);
    economy.storeGuestEconomy();
    void services.saveGame(true);
    return true;
  }

  /** Never rejects. Resolves to whether the item was used. */
  async function useInventoryItem(sku: string): Promise<boolean> {
    if (!state.pet) return false;
    try {
      // The await is needed here: without it a rejected request would skip the catch below.
      return cloudClient.isAuthenticated() ? await useOnServer(sku) : useAsGuest(state.pet, sku);
    } catch (error) {
      logger.warn("Economy item use failed:", error);
      state.pet?.showMenuFeedback("ITEM_ERROR", FAILURE_FEEDBACK_MS);
      // The item may have been used although the response was lost. A save brings what the server has.
      if (isRetryableFailure(error)) void services.saveGame(true);
      return false;
    }
  }

  return {
    useInventoryItem,

    async useReviveBackup(): Promise<boolean> {
      // Holding on to this pet clears the flag on the same object that got it, even if another pet
      // is loaded meanwhile.
      const { pet } = state;
      if (!pet?.isDead || pet.isRebirthing || pet.reviveBackupLoading || pet.reviveBackupCount < 1)
        return false;
      // Blocks a second press while the first is under way, so one revive can't spend two backups.
      pet.reviveBackupLoading = true;
      playSound("Decision");
      const isRevived = await useInventoryItem(SKU.REVIVE_BACKUP);
      pet.reviveBackupLoading = false;
      return isRevived;
    },
  };
}
