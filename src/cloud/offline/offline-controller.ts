import { isChangingSpecies } from "../../core/evolution/attempts";
import { isTrainingGame, isTrainingStarting } from "../../core/training/screens";
import type { PetSaveRecord } from "../../data/save-record";
import { CodedError, errorCode, isSignedOutError } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import { pause } from "../../shared/pause";
import type { GameServices } from "../game-services";
import type { SessionState } from "../pet-page";
import { applySaveResponse } from "../saving/save-response";
import { LEASE_EXPIRED, MIGRATION_REQUIRED } from "./lease";
import type { LeaseStatus, OfflineLeaseClient } from "./lease-client";
import type { OfflineStories } from "./offline-stories";

/** An evolution that has begun is over long before. */
const MAX_EVOLUTION_WAIT_MS = 20_000;
/** So is a training or battle, even if the player leaves it alone. */
const MAX_GAME_WAIT_MS = 90_000;
const RETRY_MS = 250;

export interface OfflinePlayPage {
  /** Rejects unless the pet's images and sounds are stored on the device. */
  verifyOfflinePack(state: PetSaveRecord): Promise<unknown>;
  /** Asks whether progress from an older version may be deleted. */
  confirmDiscard(message: string): Promise<boolean>;
  showExpiredNotice(): unknown;
  /** The session has expired. Offline Play goes on until the player has signed in again. */
  requireSignIn(): unknown;
  reportSetAside(reason: unknown): unknown;
  /** Shows the pet that has just been made active. Null if there is none. */
  showPet(pet: object | null): Promise<unknown>;
}

export interface OfflineControllerDeps {
  offline: OfflineLeaseClient;
  stories: Pick<OfflineStories, "flushNarrativeOutbox" | "setAsideAll">;
  services: Pick<
    GameServices,
    | "session"
    | "setSyncStatus"
    | "petStorage"
    | "saveGame"
    | "hydrateCloudSave"
    | "deviceControl"
    | "evolution"
    | "withPetStopped"
  >;
  state: SessionState & { offlineLeaseExpired: boolean };
  page: OfflinePlayPage;
  logger: Logger;
}

/** Connects the lease to the running game: the switch, the pause on expiry, and what follows a sync. */
export function createOfflineController({
  offline,
  stories,
  services,
  state,
  page,
  logger,
}: OfflineControllerDeps) {
  const { session, setSyncStatus } = services;
  let isPausedByExpiry = false;

  function expire(): void {
    if (!state.offlineLeaseExpired) page.showExpiredNotice();
    state.offlineLeaseExpired = true;
    if (!state.pet || state.pet.isPaused) return;
    state.pet.isPaused = true;
    isPausedByExpiry = true;
  }

  function endExpiry(): void {
    if (isPausedByExpiry && state.pet) state.pet.isPaused = false;
    state.offlineLeaseExpired = false;
    isPausedByExpiry = false;
  }

  function onStatusChange(status: LeaseStatus, reason: unknown): void {
    if (status === "offline-leased" || status === "online") endExpiry();
    if (status === "offline-leased") {
      // A heartbeat from before the lease may have said otherwise, and later ones are ignored.
      state.isPlayedElsewhere = false;
      setSyncStatus("local", "Offline");
    } else if (status === "reconciling") setSyncStatus("saving", "Syncing");
    else if (isSignedOutError(reason)) {
      setSyncStatus("error", "Login required");
      page.requireSignIn();
    } else if (status === "conflict") setSyncStatus("error", "Sync conflict");
    else if (status === "offline-unavailable") setSyncStatus("error", "Online required");
    if (errorCode(reason) === LEASE_EXPIRED) expire();
  }

  /** Starts over from the server's copy, as a new page would. */
  async function reloadFromServer(): Promise<void> {
    setSyncStatus("saving", "Reloading cloud");
    const { pet } = state;
    // Otherwise the refused progress would be merged into the server's copy.
    state.pet = null;
    endExpiry();
    try {
      const start = await services.hydrateCloudSave();
      if (start.source === "unreachable") throw start.error;
      await page.showPet(start.pet);
      setSyncStatus("synced", "Synced");
    } catch (error) {
      // The next heartbeat that gets through loads the server's copy.
      Object.assign(state, { pet, isPlayedElsewhere: true });
      setSyncStatus("error", "Cloud reload required");
      logger.warn("Offline lease recovery could not reload the authoritative Ombrix:", error);
    }
  }

  offline.listen({
    onStatusChange,
    // Like the response to any save, so that a scene or a training in progress carries on.
    onBatchSynced(sent, { pet: stored, careReceipt, progressionReceipt }) {
      if (!state.pet || session.getCurrentPetId() !== stored?.id) return;
      session.markSynced(sent);
      applySaveResponse(state.pet, sent, { ...stored, careReceipt, progressionReceipt }, true);
    },
    onSynced: stories.flushNarrativeOutbox,
    async onLeaseInvalidated(petId) {
      await stories.setAsideAll(petId);
      await reloadFromServer();
    },
    onProgressSetAside: page.reportSetAside,
  });

  function activeRecord(): { id: number; state: PetSaveRecord } {
    const snapshot = session.buildSaveSnapshot();
    if (!snapshot?.cloudPetId) throw new Error("An active cloud Ombrix is required");
    return { id: snapshot.cloudPetId, state: snapshot.state };
  }

  const isEvolving = () =>
    services.evolution.hasCommittedTransition() || (state.pet !== null && isChangingSpecies(state.pet));

  function isInGame(): boolean {
    const { pet } = state;
    return pet !== null && (pet.screen === "BATTLE" || isTrainingGame(pet.screen) || isTrainingStarting(pet));
  }

  async function waitWhile(isBusy: () => boolean, maxMs: number, activity: string): Promise<void> {
    for (let waited = 0; isBusy(); waited += RETRY_MS) {
      if (waited >= maxMs) throw new Error(`This Ombrix is ${activity}. Try again afterwards.`);
      await pause(RETRY_MS);
    }
  }

  /** A leased pet cannot evolve, so an evolution that has begun ends first, and none begins until the lease is held. */
  async function takeLease(): Promise<void> {
    await waitWhile(isEvolving, MAX_EVOLUTION_WAIT_MS, "evolving");
    await services.withPetStopped(async () => {
      await services.petStorage.saveActivePet().catch((error) => {
        // Under the lease, this page's record replaces the server's, so it must not be older. Any other refusal may only
        // mean that this phone had a lease and has lost it from its storage.
        if (errorCode(error) === "DEVICE_CONTROL_CONFLICT") throw error;
      });
      await offline.enable(activeRecord());
    });
  }

  /**
   * Trainings and battles that the page judges count only under the lease, so one that has begun ends first. The pet
   * stops only once a sync has got through, because that can take long on a bad connection.
   */
  async function endLease(): Promise<void> {
    const isBusy = () => state.isSwitchingPet || isInGame();
    do {
      await waitWhile(isBusy, MAX_GAME_WAIT_MS, "training or in battle");
      // The player may have exchanged the pet meanwhile, which ends its lease.
      if (!offline.lease) return;
      await offline.queueSnapshot(activeRecord().state);
      await offline.flush();
    } while (isBusy());
    await services.withPetStopped(() => offline.release(activeRecord().state));
  }

  async function enable(): Promise<void> {
    await page.verifyOfflinePack(activeRecord().state);
    if (state.isPlayedElsewhere) await services.deviceControl.resyncControlledPet();
    // The page's record of a pet that it only mirrors is out of date.
    if (state.isPlayedElsewhere) throw new Error("This Ombrix is being played on another device");
    try {
      await takeLease();
    } catch (error) {
      const isBlocked = error instanceof CodedError && error.code === MIGRATION_REQUIRED;
      if (!isBlocked || !(await page.confirmDiscard(error.message))) throw error;
      await offline.discardQuarantinedProgress();
      await takeLease();
    }
  }

  return {
    async toggleOfflinePlay(): Promise<void> {
      await (offline.lease ? endLease() : enable());
      await services.saveGame(true);
    },

    /** Syncs if there is a connection. A failure shows in the sync status, and returns false. */
    async reconcile(): Promise<boolean> {
      try {
        await offline.flush();
        return true;
      } catch (error) {
        logger.warn("Offline progress reconciliation failed:", error);
        return false;
      }
    },
  };
}
