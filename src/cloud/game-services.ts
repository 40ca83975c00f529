/*
 * Builds the services that load, save, evolve and switch a player's pet, and returns them as one
 * object. One set of dependencies, extended with the session, the unsent-save store and the sync
 * status, is handed to most of them, so they act on the same state. Evolution, saving, loading and
 * recovery need each other, so the order of creation matters, and some links are functions that
 * look up their target only when called. Nothing is attached to the window for the Android shell
 * until install is called.
 */
import { type ActiveStateDeps, createActiveStateController } from "../core/saving/active-state";
import type { RosterLookup } from "../core/saving/loaded-state";
import { createLocalSaveStore } from "../core/saving/local-save";
import type { PetEnvironment } from "../data/pet";
import type { Logger } from "../shared/logger";
import type { KeyValueStore } from "../shared/storage";
import type { CloudClient } from "./client/cloud-client";
import { createPageLifecycle } from "./connection/page-lifecycle";
import { createReconnectSync } from "./connection/reconnect-sync";
import { createSignOut } from "./connection/sign-out";
import { createDeviceControl } from "./devices/device-control";
import { createHeartbeat } from "./devices/heartbeat";
import { createServerEvolutionController } from "./evolution/evolution-controller";
import { createGameplaySettingsSync } from "./evolution/gameplay-settings";
import { createStorageKinvexController } from "./fusion/storage-fusion";
import type { OfflinePlay } from "./offline/offline-play";
import type { PetPage, SessionState } from "./pet-page";
import { createHandOver } from "./pets/hand-over";
import { createHydration } from "./pets/hydration";
import { createPetLoader } from "./pets/load-game";
import { createNewPets } from "./pets/new-pets";
import { createPetBuilder } from "./pets/pet-builder";
import { createPetStorage } from "./pets/pet-storage";
import { createRecovery } from "./pets/recovery";
import { createPetTransitions } from "./pets/transitions";
import { createPetSession } from "./saving/pet-session";
import { createCloudSaveClient, type SaveWorker } from "./saving/save-client";
import { createSavePath } from "./saving/save-path";
import { createSyncStatus } from "./saving/sync-status";
import { createUnsentSaveStore } from "./saving/unsent-save";
import type { Scheduler } from "./scheduler";
import { createServerTraining } from "./training/server-training";

/** The window, with the globals that the Android shell reads. */
export type GameWindow = EventTarget &
  ActiveStateDeps["globalTarget"] & {
    __zelvoLastGameHeartbeatAt?: number;
    __zelvoGetLiveState?: () => object | null;
  };

export interface GameServicesDeps {
  cloudClient: CloudClient;
  state: SessionState;
  page: PetPage;
  catalogue: RosterLookup;
  offline: OfflinePlay;
  storage: KeyValueStore;
  document: Pick<Document, "getElementById" | "hidden" | "addEventListener" | "removeEventListener">;
  window: GameWindow;
  /**
   * May return null, which means that there is no worker to save through. The save client is also
   * given sendDirectly.
   */
  startWorker(): SaveWorker | null;
  scheduler: Scheduler;
  environment: PetEnvironment;
  isOnline(): boolean;
  logger: Logger;
}

export type GameServices = ReturnType<typeof createGameServices>;

/** Wires together the services that keep the pet in sync with the server. */
export function createGameServices(deps: GameServicesDeps) {
  const { cloudClient, catalogue, storage, window, logger } = deps;
  const { now } = deps.environment;
  const setSyncStatus = createSyncStatus(deps.document);
  const localSave = createLocalSaveStore({ storage, logger });
  // isAuthenticated is handed over as a bare function here, so it must work without being called
  // on cloudClient.
  const activeState = createActiveStateController({
    saveManager: localSave,
    catalogue,
    isSignedIn: cloudClient.isAuthenticated,
    globalTarget: window,
  });
  const session = createPetSession({ ...deps, activeState });
  const saver = createCloudSaveClient({
    ...deps,
    sendDirectly: (petId, state, change) => cloudClient.savePetState(petId, state, change),
  });

  const unsent = createUnsentSaveStore(deps);

  // Circular by nature: a save can trigger a reload, and a load can trigger a save.
  const shared = { ...deps, session, unsent, setSyncStatus, now };
  // savePath and loader do not exist yet at this point. The arrow functions read them at call
  // time, whereas passing them directly would throw a ReferenceError. For the same reason the
  // controller must not call them while it is being created.
  const evolution = createServerEvolutionController({
    ...shared,
    savePath: { ensureSaved: () => savePath.ensureSaved(), isSaving: () => savePath.isSaving() },
    loadServerPet: (response, options) => loader.loadServerPet(response, options),
  });
  const savePath = createSavePath({
    ...shared,
    saver,
    events: window,
    evolution,
    // Recovery is created further down because it needs the loader, which in turn needs this save
    // path. The wrapper breaks that circle.
    recoverStaleCloudState: () => recoverStaleCloudState(),
  });
  const training = createServerTraining({ ...shared, savePath });
  const settings = createGameplaySettingsSync(deps);
  const buildPet = createPetBuilder({ ...deps, training });
  // From here on evolution and savePath exist and can be passed directly. Moving this call above
  // either of them would fail.
  const loader = createPetLoader({
    ...shared,
    buildPet,
    findRoster: catalogue.findRoster,
    localSave,
    settings,
    evolution,
    savePath,
    training,
  });
  const recoverStaleCloudState = createRecovery({ ...shared, loader, savePath });

  const transitions = createPetTransitions({ ...shared, buildPet, evolution, savePath });
  // New pets, pet storage and fusion all get this one instance, so its withPetStopped is the same
  // for them and for callers from outside.
  const handOver = createHandOver({ ...shared, savePath });
  const createCloudPetFromState = createNewPets({ ...shared, handOver });
  const reconnectSync = createReconnectSync({ ...shared, loader, evolution, savePath });
  const lifecycle = createPageLifecycle({ ...shared, savePath, reconnectSync });
  const heartbeat = createHeartbeat(shared);
  const deviceControl = createDeviceControl({ ...shared, loader });

  // Later keys win: a transition with the same name as a loader method would replace it without
  // warning, and so would a key written after the spreads. Methods such as saveGame are taken off
  // their objects, so they must not rely on this.
  return {
    session,
    activeState,
    localSave,
    setSyncStatus,
    settings,
    evolution,
    training,
    heartbeat,
    deviceControl,
    lifecycle,
    saveGame: savePath.saveGame,
    ensureSaved: savePath.ensureSaved,
    isSaving: savePath.isSaving,
    ...loader,
    ...transitions,
    createCloudPetFromState,
    withPetStopped: handOver.withPetStopped,
    petStorage: createPetStorage({
      ...shared,
      handOver,
      loader,
      switchActivePet: deviceControl.switchActivePet,
    }),
    storageFusion: createStorageKinvexController({
      ...shared,
      handOver,
      getActivePetId: session.getCurrentPetId,
      evolveWithoutSaving: transitions.evolveWithoutSaving,
      reloadCurrentPet: loader.reloadCurrentPet,
    }),
    hydrateCloudSave: createHydration({ ...shared, localSave, createCloudPetFromState }),
    signOut: createSignOut({ ...shared, savePath, evolution, lifecycle }),

    /** Listens for device-control events and exposes the live state to the Android shell. */
    install(): void {
      // Separate from creation, so building the services does not yet start listening. The shell's
      // function calls the heartbeat's buildLiveState each time, so it returns what is current
      // then.
      deviceControl.install();
      window.__zelvoGetLiveState = heartbeat.buildLiveState;
    },
  };
}
