/*
 * Fuses the active pet with a stored partner on the server and brings the page to the same result.
 * `preview` decides whether the two can fuse and into what; `fuse` relies on it, then evolves the
 * pet out of play with `commit` as the step that reaches the server. If anything fails in between,
 * the server's pet is reloaded and decides whether the fusion counts.
 */
import { hasBattleStart } from "../../battle/pending-starts";
import { isBusy } from "../../core/battles/server-starts";
import { pairFusionTarget } from "../../core/fusion/pair-fusion";
import type { FusedPets } from "../../core/fusion/presentation";
import { isEligibleStoredPet } from "../../core/saving/pet-summary";
import type { PetSaveRecord } from "../../data/save-record";
import { isRetryableFailure } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";
import type { ListedPet, PetResponse } from "../client/responses";
import type { PetPage, SessionState } from "../pet-page";
import type { HandOver } from "../pets/hand-over";

export interface StorageFusionDeps {
  cloudClient: Pick<CloudClient, "completeKinvex">;
  state: Pick<SessionState, "pet" | "isPlayedElsewhere">;
  getActivePetId(): number | null;
  handOver: Pick<HandOver, "withPetOutOfPlay">;
  /**
   * `commit` receives the evolved state and returns the server's pet; a false result means that
   * the evolution did not take place.
   */
  evolveWithoutSaving(
    target: string,
    commit: (state: PetSaveRecord) => Promise<PetResponse>,
  ): Promise<boolean>;
  reloadCurrentPet(petId: number): Promise<unknown>;
  page: Pick<PetPage, "applyEconomy" | "recordAlbumUnlock">;
  logger: Logger;
}

/** Fuses the active pet with a stored one, which is used up. */
export function createStorageKinvexController(deps: StorageFusionDeps) {
  const { cloudClient, state, getActivePetId, logger } = deps;

  /** The species that the fusion would give; null if the two cannot fuse now. */
  function preview(partner: ListedPet): string | null {
    const { pet } = state;
    if (!pet || state.isPlayedElsewhere || isBusy(pet) || hasBattleStart(pet)) return null;
    const isEligible = isEligibleStoredPet(getActivePetId(), partner);
    // A partner listed without a summary is judged by its own fields.
    return isEligible ? pairFusionTarget(pet, partner.summary ?? partner) : null;
  }

  async function commit(
    petId: number,
    fusion: Parameters<CloudClient["completeKinvex"]>[1],
  ): Promise<PetResponse> {
    const response = await cloudClient.completeKinvex(petId, fusion);
    // Checked before the economy is applied, so an unconfirmed fusion does not change it.
    if (!response.activePet?.state) throw new Error("Kinvex was not confirmed");
    deps.page.applyEconomy(response);
    return response.activePet;
  }

  /** Resolves to the three pets for the animation. After a failure the page has the server's pet. */
  async function fuse(partner: ListedPet | undefined): Promise<FusedPets> {
    const { pet: source } = state;
    const petId = getActivePetId();
    const targetName = partner && preview(partner);
    if (!source || petId === null || !targetName) throw new Error("Invalid Kinvex");

    return deps.handOver.withPetOutOfPlay(petId, async () => {
      try {
        // The pet may have changed while it was being taken out of play, which would make the
        // target computed above wrong.
        if (state.pet?.name !== source.name || getActivePetId() !== petId) {
          throw new Error("Active Ombrix changed before Kinvex");
        }
        const request = { storedPetId: partner.id, targetName };
        const hasEvolved = await deps.evolveWithoutSaving(targetName, (evolved) =>
          commit(petId, { ...request, state: evolved }),
        );
        if (!hasEvolved) throw new Error("Kinvex was not confirmed");
      } catch (error) {
        // The server may have fused the two although its response was lost.
        await deps
          .reloadCurrentPet(petId)
          .catch((cause) => logger.warn("Kinvex recovery reload failed:", cause));
        // Both conditions are needed. If the answer was lost and the reload shows the target, the
        // fusion goes on as a success; if the reload still shows the old species, the first error
        // is thrown.
        if (state.pet?.name !== targetName || !isRetryableFailure(error)) throw error;
        deps.page.recordAlbumUnlock(targetName);
      }
      // `source` was captured before the evolution, while `state.pet` is read only now, after the
      // evolution or the reload.
      return { source, partner, result: state.pet };
    });
  }

  return { preview, fuse };
}
