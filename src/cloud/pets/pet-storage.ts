import { applyLivePresentation } from "../../core/saving/live-presentation";
import { latestOnly } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import type { CloudClient } from "../client/cloud-client";
import type { ListedPet, PetResponse } from "../client/responses";
import { type AccountSelection, type DeviceControlEvent, readNewSelection } from "../device-events";
import type { PetPage, SessionState } from "../pet-page";
import type { PetSession } from "../saving/pet-session";
import type { SetSyncStatus } from "../saving/sync-status";
import type { HandOver } from "./hand-over";
import type { PetLoader } from "./load-game";

export interface PetStorageDeps {
  cloudClient: Pick<
    CloudClient,
    | "activePetRevision"
    | "listPets"
    | "activatePet"
    | "storePet"
    | "deletePet"
    | "reclaimMobilePet"
    | "unlinkMobilePet"
    | "getPetLiveState"
  >;
  state: SessionState;
  session: Pick<PetSession, "getCurrentPetId" | "end">;
  handOver: HandOver;
  loader: Pick<PetLoader, "loadServerPet">;
  switchActivePet(selection: AccountSelection, control: DeviceControlEvent): Promise<unknown>;
  page: Pick<PetPage, "openStorage">;
  setSyncStatus: SetSyncStatus;
  logger: Logger;
}

/** Runs `load` behind a transition, since loading a pet also changes the frame and the backdrop. */
export type Cover = (load: () => Promise<void>) => Promise<void>;

export type PetStorage = ReturnType<typeof createPetStorage>;

/** Lists, wakes, stores and releases the account's pets. Every view of the storage uses these operations. */
export function createPetStorage(deps: PetStorageDeps) {
  const { cloudClient, state, session, handOver, logger } = deps;
  const beginListing = latestOnly();
  const listeners = new Set<() => void>();
  let storedPets: readonly ListedPet[] = [];

  function setStoredPets(pets: readonly ListedPet[]): void {
    storedPets = pets.filter(({ isActive }) => !isActive);
    for (const listener of listeners) listener();
  }

  /** Also follows a change of the active pet that another device has made. */
  async function list(): Promise<readonly ListedPet[]> {
    const isLatest = beginListing();
    const revisionBefore = cloudClient.activePetRevision;
    const response = await cloudClient.listPets();
    const { pets = [] } = response;
    if (isLatest()) setStoredPets(pets);
    const known = { petId: session.getCurrentPetId(), revision: cloudClient.activePetRevision };
    const selection = readNewSelection(response, known);
    // Without a pet, skip a selection that was already known: this page has failed to take it over.
    if (selection && !state.isSwitchingPet && (state.pet || selection.activePetRevision > revisionBefore)) {
      await deps.switchActivePet(selection, { status: "active-pet-changed" });
    }
    return pets;
  }

  function switchTo(
    petId: number,
    request: (petId: number) => Promise<PetResponse>,
    cover: Cover = (load) => load(),
  ): Promise<void> {
    return handOver.withPetOutOfPlay(petId, async () => {
      const response = await request(petId);
      await handOver.welcome(response);
      await cover(async () => {
        const isLoaded = await deps.loader.loadServerPet(response, { force: true });
        if (!isLoaded) throw new Error("This Ombrix could not be loaded");
      });
    });
  }

  /** Runs a request after which the pet is no longer active. */
  async function putAway(petId: number, request: (petId: number) => Promise<unknown>): Promise<void> {
    if (petId !== session.getCurrentPetId()) {
      await request(petId);
      return;
    }
    await handOver.withPetOutOfPlay(null, () => request(petId).then(session.end));
    state.isPlayedElsewhere = false;
    deps.setSyncStatus("synced", "Storage");
    deps.page.openStorage();
  }

  async function readPresentation(petId: number): Promise<unknown> {
    try {
      const response = await cloudClient.getPetLiveState(petId);
      return response.session?.live ? response.liveState?.livePresentation : null;
    } catch (error) {
      logger.warn("Live mobile presentation unavailable; resuming saved state:", error);
      return null;
    }
  }

  return {
    list,
    /** The pets that were not active in the latest list. The array is replaced, never changed. */
    storedPets: () => storedPets,
    onListed: (listener: () => void) => void listeners.add(listener),
    saveActivePet: handOver.saveActivePet,

    wake: (petId: number, cover?: Cover) => switchTo(petId, cloudClient.activatePet, cover),

    /** Wakes a pet that a phone is playing, in the scene that the phone shows. */
    async view(petId: number, cover?: Cover): Promise<void> {
      const presentation = await readPresentation(petId);
      await switchTo(petId, cloudClient.activatePet, cover);
      if (state.pet) applyLivePresentation(state.pet, presentation);
    },

    /** Takes a pet from another phone to this one. */
    reclaim: (petId: number, cover?: Cover) =>
      switchTo(
        petId,
        async () => {
          const response = await cloudClient.reclaimMobilePet(petId);
          if (!response.state) throw new Error("Could not reclaim the mobile Ombrix");
          return response;
        },
        cover,
      ),

    store: (petId: number) => putAway(petId, cloudClient.storePet),
    release: (petId: number) => putAway(petId, cloudClient.deletePet),
    unlink: (petId: number): Promise<unknown> => cloudClient.unlinkMobilePet(petId),
  };
}
