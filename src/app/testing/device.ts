import { memoryStorage } from "../../cloud/testing";
import type { RosterRecord } from "../../data/rosters";
import { memoryArea } from "../../shared/testing";
import { type HeadlessGame, headlessGame, type ManualServer, settled } from "./headless-game";

/** What happens to requests: `failing` ones never arrive, and a `lossy` connection loses the responses. */
export type Connection = "online" | "offline" | "failing" | "lossy" | "slow";

export interface DeviceOptions {
  server: ManualServer;
  rosters: readonly RosterRecord[];
  userAgent?: string;
  /** How far this device's clock is ahead. */
  aheadMs?: number;
  random?(): number;
}

export type Device = ReturnType<typeof createDevice>;

declare function setImmediate(run: () => void): void;

/** Heartbeats are due this often, and other devices take over soon after they stop. */
const FRAME_SECONDS = 10;
const SLOW_SECONDS = 15;

const never = () => new Promise<never>(() => {});

/** A computer or phone on which the game is opened and closed. What it stores outlives the page. */
export function createDevice({ server, aheadMs = 0, ...options }: DeviceOptions) {
  const [storage, offlineArea] = [memoryStorage(), memoryArea()];
  let connection: Connection = "online";
  let tab: { game: HeadlessGame; isClosing: boolean } | null = null;
  let asleepSince: number | null = null;
  const delayed = new Set<{ at: number; run(): void }>();

  function openTab() {
    const opened = { isClosing: false };
    const game = headlessGame({
      ...options,
      server,
      now: () => server.now() + aheadMs,
      storage,
      offlineArea,
      async intercept({ init }, send) {
        // A closing page's requests are cancelled, except for those that may outlive it.
        if (opened.isClosing && !init.keepalive) return never();
        if (connection === "offline" || connection === "failing") throw new TypeError("Failed to fetch");
        const answeredBy = connection;
        const response = await send();
        if (opened.isClosing) return never();
        if (answeredBy === "lossy") throw new TypeError("Failed to fetch");
        if (answeredBy === "slow") {
          await new Promise<void>((run) => delayed.add({ at: server.now() + SLOW_SECONDS * 1000, run }));
        }
        return opened.isClosing ? never() : response;
      },
    });
    game.connection.isOnline = connection !== "offline";
    return Object.assign(opened, { game });
  }

  function game(): HeadlessGame {
    if (!tab) throw new Error("The game is closed");
    return tab.game;
  }

  return {
    game,
    setClock(nextAheadMs: number): void {
      aheadMs = nextAheadMs;
    },
    isOpen: () => tab !== null,
    isAsleep: () => asleepSince !== null,
    isVisible: () => tab !== null && asleepSince === null && !tab.game.document.hidden,
    connection: () => connection,

    async signIn(username: string, password: string): Promise<void> {
      await openTab().game.cloudClient.login(username, password);
    },

    /** Returns false if the game cannot start, as without a connection. */
    async open(): Promise<boolean> {
      tab = openTab();
      const isStarted = await tab.game.start();
      if (!isStarted) tab = null;
      await settled();
      return isStarted;
    },

    async close(): Promise<void> {
      const closed = tab;
      if (!closed) return;
      tab = null;
      // The event's own callbacks still run; nothing later does.
      const isGone = new Promise<void>((resolve) => setImmediate(resolve));
      closed.isClosing = true;
      closed.game.window.dispatchEvent(new Event("pagehide"));
      closed.game.setHidden(true);
      await isGone;
      await settled();
    },

    async connect(next: Connection): Promise<void> {
      const wasOnline = connection !== "offline";
      const isOnline = next !== "offline";
      connection = next;
      if (tab) tab.game.connection.isOnline = isOnline;
      if (wasOnline !== isOnline) tab?.game.window.dispatchEvent(new Event(isOnline ? "online" : "offline"));
      await settled();
    },

    async hide(): Promise<void> {
      game().setHidden(true);
      await settled();
    },
    async show(): Promise<void> {
      game().setHidden(false);
      await settled();
    },

    /** Suspends the computer with the game as it is. */
    sleep(): void {
      asleepSince = server.now();
    },
    /** On some computers the frame clock stands still during sleep. */
    async wake({ hasFrameClockRun = true } = {}): Promise<void> {
      if (!hasFrameClockRun) tab?.game.skipFrameClock((server.now() - (asleepSince ?? server.now())) / 1000);
      asleepSince = null;
      tab?.game.frame();
      await settled();
    },

    /** Runs what is due on this device now. */
    run(): void {
      if (asleepSince !== null) return;
      for (const response of [...delayed]) {
        if (response.at <= server.now() && delayed.delete(response)) response.run();
      }
      tab?.game.frame();
    },
  };
}

/** Lets time pass on all devices. Without a visible game there are no frames, so it passes at once. */
export async function pass(server: ManualServer, devices: readonly Device[], seconds: number): Promise<void> {
  for (let left = seconds; left > 0; ) {
    const isWatched = devices.some((device) => device.isVisible());
    const isLeaving = left === seconds;
    const length = Math.min(left, isWatched || isLeaving ? FRAME_SECONDS : left);
    left -= length;
    server.pass(length);
    for (const device of devices) device.run();
    await settled();
  }
}
