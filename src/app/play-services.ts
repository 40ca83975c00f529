/*
 * Builds the parts that load, save and change the creature around one session, one local store and
 * one set of shared dependencies, and returns those that the page works with. Some parts need each
 * other, so the order of construction matters. The save path comes first and reaches the evolution
 * controller and the recovery function through callbacks, the controller reaches the loader in the
 * same way, and later parts receive finished objects. Those callbacks may run only after the
 * constants they name have been set.
 */
import type { EconomyAnswer, PetAnswer } from "../cloud/client/answers";
import type { CloudClient } from "../cloud/client/cloud-client";
import { createPageLifecycle } from "../cloud/connection/page-lifecycle";
import { createReconnectSync } from "../cloud/connection/reconnect-sync";
import { createEvolutionController } from "../cloud/evolution/evolution-controller";
import { createGameplaySettingsSync } from "../cloud/evolution/gameplay-settings";
import { noOfflinePlay } from "../cloud/offline/offline-play";
import { createHydration } from "../cloud/pets/hydration";
import { createPetLoader } from "../cloud/pets/load-game";
import { createNewPets } from "../cloud/pets/new-pets";
import { createPetBuilder } from "../cloud/pets/pet-builder";
import type { PetPage } from "../cloud/pets/play-state";
import { createRecovery } from "../cloud/pets/recovery";
import { createSuccessions, type SuccessionDeps } from "../cloud/pets/successions";
import { createPetSession } from "../cloud/saving/pet-session";
import { createCloudSaveClient, startSaveWorker } from "../cloud/saving/save-client";
import { createSavePath } from "../cloud/saving/save-path";
import { createSyncStatus } from "../cloud/saving/sync-status";
import { pageScheduler } from "../cloud/scheduler";
import { createActiveStateController } from "../core/active-state";
import { findRoster } from "../core/catalogue/current-catalogue";
import { findRosterEntry } from "../core/catalogue/find-species";
import { createLocalSaveStore } from "../core/saving/local-save";
import type { EvolutionMode } from "../data/pet-fields";
import type { PetSaveRecord } from "../data/save-record";
import type { CanvasRenderer } from "../render/canvas-renderer";
import type { KeyValueStore } from "../shared/storage";
import type { PageState } from "./state";

/**
 * The three picked members are not used here by name. They travel with the spread of `deps` to the
 * parts built below.
 */
export interface PlayServicesDeps
  extends Pick<SuccessionDeps, "recordAlbumUnlock" | "chooseSecondEgg" | "reportOnlineOnly"> {
  client: CloudClient;
  storage: KeyValueStore;
  state: PageState;
  renderer: CanvasRenderer;
  page: PetPage;
  applyEconomy(answer: EconomyAnswer): unknown;
  persistPetEnergy(): void;
  /** Brings purse, frames and surroundings in line with the server's copy of a creature. */
  refreshAccount(answer: PetAnswer): Promise<unknown>;
  /**
   * `get` is handed to the pet builder without its object, so an implementation must not rely on
   * `this`.
   */
  evolutionMode: { get(): EvolutionMode; set(mode: EvolutionMode): void };
  onSignInRequired(): void;
}

export type PlayServices = ReturnType<typeof createPlayServices>;

/** The Android shell reads the active creature here. */
const shellWindow: Window & { __quenorActiveState?: PetSaveRecord | null } = window;

/** Puts together what loads, saves and changes the creature, here and on the server. */
export function createPlayServices(deps: PlayServicesDeps) {
  // The page state goes by `play` from here on, and the parts below receive it under that name.
  const { client, storage, state: play, renderer, page } = deps;
  // `isOnline` is a function so that each call reads the browser's current flag. A plain boolean
  // would keep the value from startup.
  const [logger, now, isOnline] = [console, Date.now, () => navigator.onLine];
  const offline = noOfflinePlay;
  const catalogue = { findRoster, findRosterEntry };
  const setSyncStatus = createSyncStatus(document);
  const localSave = createLocalSaveStore({ storage, logger });
  // `isAuthenticated` is passed uncalled, so a sign-in or sign-out after startup is noticed. It is
  // also detached from `client` and must work without `this`.
  const activeState = createActiveStateController({
    saveManager: localSave,
    catalogue,
    isAuthenticated: client.isAuthenticated,
    globalTarget: shellWindow,
  });
  const session = createPetSession({ ...deps, play, activeState });
  const saver = createCloudSaveClient({
    startWorker: startSaveWorker,
    // The route without a worker, where the save goes through the page's own client.
    sendDirectly: (petId, state, change) => client.savePetState(petId, state, change),
    scheduler: pageScheduler,
  });
  // The named entries come after the spread, so they win over entries of the same name in `deps`.
  // Everything built from `common` works on the same session, local store and clock.
  const common = {
    ...deps,
    play,
    session,
    offline,
    catalogue,
    localSave,
    setSyncStatus,
    isOnline,
    now,
    logger,
  };

  // Must not call the `evolution` members or `recoverStaleState` while it is being built. Both
  // constants are declared further down, and reading them too early throws a ReferenceError.
  const savePath = createSavePath({
    ...common,
    saver,
    // These two need the save path themselves.
    evolution: {
      hasCommittedTransition: () => evolution.hasCommittedTransition(),
      // A getter fetches the controller's current authorization at each access. An ordinary
      // property would be evaluated while this object is being created, before `evolution` exists.
      get authorization() {
        return evolution.authorization;
      },
      clearAuthorization: (id) => evolution.clearAuthorization(id),
    },
    recoverStaleState: () => recoverStaleState(),
    events: window,
    scheduler: pageScheduler,
  });
  const evolution = createEvolutionController({
    ...common,
    savePath,
    // The loader takes the finished controller as a dependency, so it can only be created
    // afterwards. The arrow puts off the lookup until a creature is actually played.
    playPet: (answer, options) => loader.playPet(answer, options),
  });
  const settings = createGameplaySettingsSync({ client, localMode: deps.evolutionMode, logger });
  const buildPet = createPetBuilder({
    client,
    page,
    evolutionMode: deps.evolutionMode.get,
    // The renderer's own asset store resolves the path and loads the sheet, so the builder needs
    // no knowledge of where assets lie.
    loadSheet: (asset) => renderer.assets.loadAsset(renderer.assets.getAssetPath(`assets/${asset}`)),
  });
  const loader = createPetLoader({ ...common, buildPet, findRoster, settings, evolution, savePath });
  const recoverStaleState = createRecovery({ ...common, loader, savePath });
  // Shared by hydration and `adoptEgg`, so both create creatures on the server in the same way.
  const createCloudPet = createNewPets(common);
  const reconnectSync = createReconnectSync({
    ...common,
    savePath,
    loader,
    evolution,
  });

  return {
    session,
    savePath,
    evolution,
    loader,
    offline,
    setSyncStatus,
    successions: createSuccessions({ ...common, buildPet, evolution, savePath }),
    hydrate: createHydration({ ...common, createCloudPet }),
    lifecycle: createPageLifecycle({
      ...common,
      savePath,
      reconnectSync,
      document,
      window,
      scheduler: pageScheduler,
    }),

    /** Makes an egg the creature that is played: on the server, or for a guest on this device. */
    async adoptEgg(egg: PetSaveRecord): Promise<void> {
      // The sign-in is checked at each call, not when the services are built. The server's part is
      // awaited, so a failed creation rejects the returned promise.
      if (client.isAuthenticated()) await createCloudPet(egg);
      else session.keepState(egg);
    },
  };
}
