import { createAccountEnergy } from "../../account/economy/account-energy";
import { createEconomyState } from "../../account/economy/economy-state";
import { createInventory } from "../../account/economy/inventory";
import { loadPlayerProfile } from "../../account/player-profile";
import { createOfflineStore } from "../../cloud/offline/offline-store";
import { gamePage } from "../../cloud/page-testing";
import type { Scheduler } from "../../cloud/scheduler";
import { memoryStorage } from "../../cloud/testing";
import { battleEnergyCost } from "../../core/battles/form-select";
import type { VPet } from "../../core/vpet";
import type { RosterRecord } from "../../data/rosters";
import type { KeyValueStore, ListableArea } from "../../shared/storage";
import { memoryArea } from "../../shared/testing";
import { battles } from "../features/battles";
import { offlinePlay } from "../features/offline-play";
import { pet as petFeature } from "../features/pet";
import { storage as storageFeature } from "../features/storage";
import { stories } from "../features/stories";
import { createFeatureHost } from "../game/feature-host";
import type { Game } from "../game/game";
import { createFrameClock } from "../loop/frame-clock";
import { createFrameLoop } from "../loop/frame-loop";
import { createPageState, type PageState } from "../state";

/** A server with a manual clock. Features read `Date.now`, so a test has to point that at the same clock. */
export interface ManualServer {
  now(): number;
  pass(seconds: number): void;
  request(path: string, init?: RequestInit): Response | Promise<Response>;
}

export interface HeadlessGameOptions {
  server: ManualServer;
  rosters: readonly RosterRecord[];
  storage?: KeyValueStore;
  /** Where Offline Play keeps its saves if there is no IndexedDB. */
  offlineArea?: ListableArea;
  userAgent?: string;
  /** The device's own clock, if it differs from the server's. */
  now?(): number;
  hasLease?: boolean;
  random?(): number;
  /** Sees every request, and may answer in place of the server. */
  intercept?(
    request: { path: string; body: string; init: RequestInit },
    send: () => Promise<Response>,
  ): Promise<Response>;
}

export type HeadlessGame = ReturnType<typeof headlessGame>;

declare function setImmediate(run: () => void): void;

/** Longer gaps between two frames count as time away. */
const MAX_FRAME_SECONDS = 100;

let requestsInFlight = 0;

/** Waits until no request is in flight and none follows. */
export async function settled(): Promise<void> {
  for (let quiet = 0; quiet < 3; quiet = requestsInFlight === 0 ? quiet + 1 : 0) {
    await new Promise<void>((resolve) => setImmediate(resolve));
  }
}

/** Timers on the manual clock. Real ones would fire at random moments of the simulated time. */
function manualScheduler(now: () => number): Scheduler & { runDue(): void } {
  const timers = new Set<{ at: number; run(): void }>();
  return {
    whenIdle: queueMicrotask,
    after(ms, run) {
      const timer = { at: now() + ms, run };
      timers.add(timer);
      return () => timers.delete(timer);
    },
    runDue() {
      for (const timer of [...timers]) if (timer.at <= now() && timers.delete(timer)) timer.run();
    },
  };
}

/** The page's services, its frame loop and the features that need no canvas, against a real server. */
export function headlessGame(options: HeadlessGameOptions) {
  const {
    server,
    rosters,
    storage = memoryStorage(),
    offlineArea = memoryArea(),
    hasLease = false,
  } = options;
  const { intercept = (_, send) => send() } = options;
  const { now = server.now } = options;
  const scheduler = manualScheduler(server.now);
  const offlineStore = createOfflineStore({ openArea: () => offlineArea, now });
  const page = gamePage({
    rosters,
    storage,
    offlineStore,
    now,
    scheduler,
    ...(options.userAgent && { userAgent: options.userAgent }),
    ...(options.random && { random: options.random }),
    fetch: (url, init = {}) =>
      intercept({ path: String(url), body: String(init.body), init }, async () => {
        requestsInFlight += 1;
        try {
          return await server.request(String(url), init);
        } finally {
          requestsInFlight -= 1;
        }
      }),
  });
  const { cloudClient, leaseClient: offline, connection } = page;
  const state: PageState = Object.assign(page.state, createPageState());
  const logger = { info() {}, warn() {}, error: console.error };
  const isOfflinePlayActive = () => hasLease || offline.lease !== null;
  const hasGuestPet = () => !cloudClient.isAuthenticated();
  const economy = createEconomyState({
    cloudClient,
    state,
    storage,
    hasGuestPet,
    isOfflinePlayActive,
    now,
    logger,
  });
  const features = createFeatureHost(logger);
  const playSound = () => {};
  const inventory = createInventory({ cloudClient, state, economy, services: page, playSound, now, logger });
  const energy = createAccountEnergy({
    cloudClient,
    state,
    economy,
    offline,
    battleEnergyCost,
    logger,
    saveGame: page.saveGame,
    openLowEnergyPopup() {},
  });

  /** How long the frame clock has stood still while the computer slept. */
  let frozenMs = 0;
  const monotonicNow = () => server.now() - frozenMs;
  let nextFrame: (() => void) | null = null;
  const frames = createFrameClock({
    mainWindow: {
      document: page.document,
      closed: false,
      addEventListener() {},
      requestAnimationFrame(callback: FrameRequestCallback) {
        nextFrame = () => callback(monotonicNow());
        return 1;
      },
      cancelAnimationFrame() {
        nextFrame = null;
      },
    },
    onFrame: () => loop.onFrame(),
    attachInput: () => () => {},
  });
  const loop = createFrameLoop({
    state,
    frames,
    monotonicNow,
    logger,
    steps: features.steps,
    isShowing: () => state.pet !== null,
    isDragging: () => false,
    onFrame: () => features.emit("onFrame"),
    draw() {},
    liveTimeAway: () => page.lifecycle.liveTimeAway(),
    now,
  });

  const game = {
    cloudClient,
    state,
    storage,
    logger,
    services: page,
    features,
    commands: features.commands,
    playSound,
    sounds: { playSound, playEventAudio() {} },
    energy,
    offline,
    offlineStore,
    isOfflinePlayActive,
    isOnline: () => connection.isOnline,
    monotonicNow,
    fetch: async () => Response.json({}),
    catalogue: { rosters },
    renderer: {},
    search: {},
    dialog: { alert: async () => {}, confirm: async () => true },
    account: {
      economy,
      album: { getAuthoritativeUnlocksByRoster: () => ({}), restoreAuthoritativeUnlocks() {} },
      frames: { refresh() {}, restore() {}, account: {}, selectedFrame: () => ({}) },
    },
    panels: { current: () => null, close() {}, onClosed() {} },
    firstScreen: { rosterSelection: { state: () => null } },
    stage: { device: { ownerDocument: { querySelector: () => null } } },
  } as unknown as Game;
  features.install([
    {
      commands: {
        openLowEnergyPopup() {},
        openCareShop() {},
        openSettings() {},
        pressGrave() {},
        battleEnergyCost,
        reviveFromBackup: inventory.useReviveBackup,
      },
    },
    ...[petFeature, battles, stories, storageFeature, offlinePlay].map((create) => create(game)),
  ]);
  page.page.applyEconomy = economy.applyEconomy;
  page.page.syncPetEnergyToEconomy = economy.syncPetEnergyToEconomy;
  page.page.refreshAccount = (response) =>
    economy.applyEconomy(response) || economy.applyEnergyFromState(response);
  page.page.recordAlbumUnlock = (name) => {
    if (cloudClient.isAuthenticated()) cloudClient.unlockAlbumSpecies(pet().rosterId, name).catch(() => {});
  };
  page.page.onPetCreated = (created) => features.emit("onPetCreated", created);
  page.page.onPetLoaded = (loaded, record) => {
    economy.syncVPetFromEconomy();
    return features.emitInTurn("onPetLoaded", loaded, record);
  };

  page.lifecycle.install();

  const pet = () => state.pet as VPet;

  /** Runs the timers that are due, and the next frame if the page is visible. */
  function frame(): void {
    scheduler.runDue();
    if (page.document.hidden) return;
    const run = nextFrame;
    nextFrame = null;
    run?.();
  }

  /** Hides or shows the tab. A hidden one gets no frames. */
  function setHidden(isHidden: boolean): void {
    page.document.hidden = isHidden;
    page.document.dispatchEvent(new Event("visibilitychange"));
  }

  return {
    ...page,
    state,
    commands: features.commands,
    economy,
    energy,
    inventory,
    /** The switch in the settings. */
    toggleOfflinePlay: async () => features.settingsRows.offline?.choose?.(1),
    pet,
    frame,
    setHidden,
    /** The player presses something. */
    touch: loop.onInput,
    /** The frame clock does not count the last so many seconds, as after some computers' sleep. */
    skipFrameClock(seconds: number): void {
      frozenMs += seconds * 1000;
    },

    async load(): Promise<void> {
      if (cloudClient.isAuthenticated()) await page.hydrateCloudSave();
      await page.loadGame();
      await economy.loadEconomy();
      frames.scheduleFrame();
    },

    /** Enters the game as the page's start-up does. Returns false if the server cannot be reached. */
    async start(): Promise<boolean> {
      const hydration = await page.hydrateCloudSave();
      if (hydration.source === "unreachable") return false;
      state.player = await loadPlayerProfile({ cloudClient, user: null, logger });
      if (!hydration.pet) await economy.loadEconomy();
      await features.emitInTurn("beforeFirstScreen", hydration);
      if (hydration.pet) {
        await economy.loadEconomy();
        await page.loadGame();
      }
      frames.scheduleFrame();
      features.emit("onReady");
      return true;
    },

    /** The server's copy of the active pet. */
    stored: async () => (await cloudClient.getActivePet({ observe: true })).state,

    /** Lets this time pass in the fewest frames, and waits for the requests of each. */
    async step(seconds = 1): Promise<void> {
      let left = seconds;
      do {
        const length = Math.min(left, MAX_FRAME_SECONDS);
        left -= length;
        server.pass(length);
        frame();
        await settled();
      } while (left > 0);
    },

    /** Lets this time pass with the tab in the background. */
    async leave(seconds: number): Promise<void> {
      setHidden(true);
      await settled();
      server.pass(seconds);
      setHidden(false);
      await settled();
      frame();
      await settled();
    },
  };
}
