/*
 * Assembles a page without a browser from in-memory storage, bare event targets and callbacks that
 * record what they are told. One `now` function feeds the environment, the cloud client, the lease
 * client and the offline store built here. The services are installed before `gamePage` returns,
 * but no pet is loaded: a test does that itself, then drives the page with `step` and reads the
 * recorded notices, album and log.
 */
import { findRosterEntry } from "../core/catalogue/find-species";
import { testEnvironment } from "../core/testing";
import type { VPet } from "../core/vpet";
import type { EvolutionMode } from "../data/pet-fields";
import type { RosterRecord } from "../data/rosters";
import { createUuid } from "../shared/ids";
import type { KeyValueStore } from "../shared/storage";
import { memoryArea } from "../shared/testing";
import type { CloudClientDeps } from "./client/cloud-client";
import { createGameServices } from "./game-services";
import { createOfflineLeaseClient } from "./offline/lease-client";
import type { OfflinePlay } from "./offline/offline-play";
import { createOfflineStore, type OfflineStore } from "./offline/offline-store";
import type { PetPage, SessionState } from "./pet-page";
import { pageScheduler, type Scheduler } from "./scheduler";
import { memoryStorage, testClient } from "./testing";

export interface GamePageOptions extends Partial<Pick<CloudClientDeps, "fetch" | "userAgent">> {
  rosters: readonly RosterRecord[];
  now(): number;
  random?(): number;
  storage?: KeyValueStore;
  /** Stands in for the lease client, which fills in what it lacks. The test may change it later. */
  offline?: Partial<OfflinePlay>;
  offlineStore?: OfflineStore;
  scheduler?: Scheduler;
}

/** A headless page for tests: runs the real services and records what the player would be shown. */
export function gamePage(options: GamePageOptions) {
  const {
    rosters,
    now,
    random,
    storage = memoryStorage(),
    offline,
    offlineStore,
    scheduler = pageScheduler,
    ...network
  } = options;
  // `random` is spread in only when given, so leaving it out keeps the test environment's own.
  const environment = { ...testEnvironment(), now, createId: createUuid, ...(random && { random }) };
  // Held in an object that is read on each call, so a test can set `isOnline` to false midway and
  // the services see it.
  const connection = { isOnline: true };
  const isOnline = () => connection.isOnline;
  const cloudClient = testClient({ storage, now, isOnline, ...network });
  const state: SessionState = {
    pet: null,
    isPlayedElsewhere: false,
    isReconnecting: false,
    isSwitchingPet: false,
    evolvedAt: 0,
  };
  // Any element id yields this one object, which is how `syncStatus` can read the text a service
  // wrote.
  const indicator = { textContent: "", dataset: {} } as HTMLElement;
  // Built on a real `EventTarget`, so a test can change `hidden` and dispatch events as a browser
  // would.
  const document = Object.assign(new EventTarget(), {
    hidden: false,
    hasFocus: () => true,
    getElementById: () => indicator,
  });
  const window = new EventTarget();
  /** Player-visible notices, oldest first. */
  const notices: string[] = [];
  const album = new Set<string>();
  // Returns a callback, so the notice is recorded when a service calls it and not while the page
  // is being set up.
  const tell = (event: string) => () => void notices.push(event);
  let mode: EvolutionMode = "automatic";
  const page: PetPage = {
    openRoster: async () => {},
    loadSheet: async () => null,
    onPetCreated: () => {},
    onPetLoaded: () => {},
    refreshView: () => {},
    applyEconomy: () => {},
    syncPetEnergyToEconomy: () => {},
    refreshAccount: () => {},
    recordAlbumUnlock: (species) => album.add(species),
    evolutionMode: {
      get: () => mode,
      set: (chosen) => {
        mode = chosen;
      },
    },
    reportUnloadable: ({ name }) => notices.push(`cannot show ${name}`),
    reportOnlineOnly: (change) => notices.push(`${change} needs the server`),
    requireSignIn: tell("sign in"),
    chooseSecondEgg: async () => false,
    openStorage: tell("storage"),
    openLowEnergyPopup: tell("low energy"),
  };
  // Created once, outside `openArea`. A new area for each call would lose every record as soon as
  // it was written.
  const area = memoryArea();
  const leaseClient = createOfflineLeaseClient({
    cloudClient,
    offlineStore: offlineStore ?? createOfflineStore({ openArea: () => area, now }),
    isOnline,
    now,
    logger: environment.logger,
  });
  // The lease client's members are written into the test's own `offline` object, and the test's
  // are spread last so that they win. The services hold that same object, which is why a later
  // change by the test takes effect.
  const services = createGameServices({
    cloudClient,
    state,
    page,
    catalogue: { findRoster: (id) => rosters.find((roster) => roster.id === id), findRosterEntry },
    offline: offline ? Object.assign(offline, { ...leaseClient, ...offline }) : leaseClient,
    storage,
    document,
    window,
    startWorker: () => null,
    scheduler,
    environment,
    isOnline,
    logger: environment.logger,
  });
  services.install();

  return {
    ...services,
    cloudClient,
    leaseClient,
    state,
    page,
    storage,
    connection,
    document,
    window,
    notices,
    album,
    logged: environment.logged,
    /** The text of the sync indicator. */
    syncStatus: () => indicator.textContent,

    /** Runs one tick the way the frame loop does. */
    async step(seconds: number): Promise<void> {
      // The `seconds` argument goes only to `update`. It does not move the clock, so a test that
      // needs time to pass must also advance its `now`.
      if (state.pet) state.pet.lastPlayed = now();
      const result = state.pet?.update(seconds);
      await services.evolution.process();
      if (!result) return;
      // The kind of result is told by which property is present, whatever its value. Evolution
      // processing has already run by now, even for a tick without a result.
      if ("needsSave" in result) await services.saveGame(result.forceSave);
      else if ("rebirth" in result) await services.rebirthPartner();
      else {
        // The pet is read from the state again, since the awaited processing may have replaced it.
        const target = result.evolutionTarget ?? state.pet?.checkEvolutionRequirements();
        await services.evolveTo(target ?? "");
      }
    },
  };
}

/** Throws if the page has no pet, so that a test cannot pass by doing nothing. */
export function petOf({ state: { pet } }: { state: { pet: VPet | null } }): VPet {
  if (!pet) throw new Error("The page has no pet.");
  return pet;
}
