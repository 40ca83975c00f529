import { createEconomyState } from "../../account/economy/economy-state";
import { gamePage } from "../../cloud/page-testing";
import type { Scheduler } from "../../cloud/scheduler";
import { memoryStorage } from "../../cloud/testing";
import type { VPet } from "../../core/vpet";
import type { RosterRecord } from "../../data/rosters";
import type { KeyValueStore } from "../../shared/storage";
import { battles } from "../features/battles";
import { storage as storageFeature } from "../features/storage";
import { stories } from "../features/stories";
import { createFeatureHost } from "../game/feature-host";
import type { Game } from "../game/game";
import type { Frame, FrameStep } from "../loop/frame-loop";
import { createGrowth } from "../loop/life";
import type { PageState } from "../state";

/** A server with a manual clock. Features read `Date.now`, so a test has to point that at the same clock. */
interface ManualServer {
  now(): number;
  pass(seconds: number): void;
  request(path: string, init?: RequestInit): Response | Promise<Response>;
}

export interface HeadlessGameOptions {
  server: ManualServer;
  rosters: readonly RosterRecord[];
  storage?: KeyValueStore;
  hasLease?: boolean;
  /** Sees every request, and may answer in place of the server. */
  intercept?(request: { path: string; body: string }, send: () => Promise<Response>): Promise<Response>;
}

export type HeadlessGame = ReturnType<typeof headlessGame>;

declare function setImmediate(run: () => void): void;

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

/** The page's services and the features that need no canvas, against a real server. */
export function headlessGame(options: HeadlessGameOptions) {
  const { server, rosters, storage = memoryStorage(), hasLease = false } = options;
  const { intercept = (_, send) => send() } = options;
  const { now } = server;
  const scheduler = manualScheduler(now);
  const page = gamePage({
    rosters,
    storage,
    now,
    scheduler,
    fetch: (url, init) =>
      intercept({ path: String(url), body: String(init?.body) }, async () => {
        requestsInFlight += 1;
        const response = await server.request(String(url), init);
        requestsInFlight -= 1;
        return response;
      }),
  });
  const { client, state } = page;
  const logger = { info() {}, warn() {}, error: console.error };
  const economy = createEconomyState({ client, state, storage, hasGuestPet: () => true, now, logger });
  const features = createFeatureHost(logger);
  const game = {
    ...{ client, state, storage, logger, services: page, commands: features.commands, playSound() {} },
    catalogue: { rosters },
    renderer: {},
    account: { economy, frames: { refresh() {} } },
    panels: { close() {}, onClosed() {} },
    isOfflinePlayActive: () => hasLease,
  } as unknown as Game;
  const life: FrameStep = (current, frame) => {
    current.lastPlayed = now();
    frame.result = current.update(frame.seconds);
  };
  const growth = createGrowth({
    ...page,
    state: state as PageState,
    isOfflinePlayActive: game.isOfflinePlayActive,
  });
  features.install([
    { steps: { life, evolution: page.evolution.process, growth } },
    ...[battles, stories, storageFeature].map((create) => create(game)),
  ]);
  page.page.applyEconomy = economy.applyEconomy;
  page.page.refreshAccount = (response) =>
    economy.applyEconomy(response) || economy.applyEnergyFromState(response);
  page.page.recordAlbumUnlock = (name) => {
    if (client.isAuthenticated()) void client.unlockAlbumSpecies(pet().rosterId, name);
  };
  page.page.onPetCreated = (created) => features.emit("onPetCreated", created);
  page.page.onPetLoaded = (loaded, record) => {
    economy.syncVPetFromEconomy();
    return features.emitInTurn("onPetLoaded", loaded, record);
  };

  const pet = () => state.pet as VPet;

  /** Runs one frame of this length and waits for its requests. */
  async function step(seconds = 1): Promise<void> {
    pet().syncGameClock(now());
    server.pass(seconds);
    scheduler.runDue();
    const frame = { seconds } as Frame;
    for (const run of Object.values(features.steps)) await run(pet(), frame);
    await settled();
  }

  return {
    ...page,
    commands: features.commands,
    economy,
    pet,
    step,
    /** The server's copy of the active pet. */
    stored: async () => (await client.getActivePet({ observe: true })).state,
    async load(): Promise<void> {
      if (client.isAuthenticated()) await page.hydrateCloudSave();
      await page.loadGame();
      await economy.loadEconomy();
    },
  };
}
