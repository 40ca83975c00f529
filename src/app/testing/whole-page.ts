import { vi } from "vitest";
import type { testServer } from "../../../server/testing";
import type { AccountUser } from "../../cloud/client/responses";
import { createGame, type Game } from "../game/game";
import { prepareStart } from "../game/start-up";
import { FEATURES } from "../main";
import { createLoadingOverlay } from "../startup/loading-overlay";
import { createPageServices } from "../startup/page-services";

/** The device's screen in its default view. */
const SCREEN_SIZE = 96;
const BUSY_MS = 1000;

export interface WholePageOptions {
  server: ReturnType<typeof testServer>;
  /** Signs in, and gives the account what the test needs. */
  prepare(cloudClient: Game["cloudClient"]): Promise<unknown>;
  /** Sees every API request, and may answer in place of the server. */
  intercept(request: { method: string; path: string }): Promise<Response> | null;
}

/**
 * The whole game with every feature, in a DOM without layout, against a real server. Needs the happy-dom environment.
 * Nothing is drawn, and no frame or timer runs: the test presses the device and moves the clock.
 */
export async function wholePage({ server, prepare, intercept }: WholePageOptions) {
  let clock = 0;
  let requestsInFlight = 0;
  let presses = 0;
  /** What lies at the last tapped spot, topmost first. */
  let tappedSpot: readonly Element[] = [];

  const context: object = new Proxy(
    {},
    {
      get: (_, name) =>
        name === "getImageData" ? () => ({ data: new Uint8ClampedArray(4) }) : () => context,
      set: () => true,
    },
  );
  const canvases = HTMLCanvasElement.prototype;
  vi.spyOn(canvases, "getContext").mockReturnValue(context as never);
  vi.spyOn(canvases, "getBoundingClientRect").mockReturnValue(new DOMRect(0, 0, SCREEN_SIZE, SCREEN_SIZE));
  document.elementFromPoint = () =>
    tappedSpot.find((element) => element.closest("dialog")?.open !== false) ?? null;
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "setInterval", "clearInterval"] });
  vi.spyOn(performance, "now").mockImplementation(() => clock);
  let nextFrame: FrameRequestCallback[] = [];
  window.requestAnimationFrame = (callback) => nextFrame.push(callback);
  vi.stubGlobal("requestAnimationFrame", window.requestAnimationFrame);
  vi.stubGlobal("AudioContext", function AudioContext() {
    return context;
  });
  vi.stubGlobal("createImageBitmap", async () => ({ width: 1, height: 1 }));
  vi.stubGlobal("fetch", async (url: string, init: RequestInit = {}) => {
    if (!url.startsWith("/api/")) return Response.json({});
    const answer = intercept({ method: init.method ?? "GET", path: url });
    if (answer) return answer;
    requestsInFlight += 1;
    const response = await server.request(url, init);
    requestsInFlight -= 1;
    return response;
  });

  /** Waits until no request is in flight and none follows. */
  async function settled(): Promise<void> {
    for (let quiet = 0; quiet < 3; quiet = requestsInFlight === 0 ? quiet + 1 : 0) {
      await new Promise((resolve) => setImmediate(resolve));
    }
  }

  // Tests share their window, so the page must not leave its listeners there.
  const listening = new AbortController();
  for (const target of [window, document]) {
    const listen = target.addEventListener.bind(target);
    vi.spyOn(target, "addEventListener").mockImplementation((type, listener, options) => {
      const { capture, once, passive } = typeof options === "object" ? options : { capture: options };
      listen(type, listener, { capture, once, passive, signal: listening.signal });
    });
  }

  /** A touch of the device's screen at this pixel, made now. */
  function newTap(x: number, y: number): PointerEvent[] {
    presses += 1;
    const finger = { pointerId: presses, pointerType: "touch", isPrimary: true, bubbles: true };
    return ["pointerdown", "pointerup"].map(
      (type) => new PointerEvent(type, { ...finger, clientX: x, clientY: y }),
    );
  }

  async function handle(tap: Event[], spot: readonly Element[] = [game.stage.gameCanvas]): Promise<void> {
    tappedSpot = spot;
    const target = document.elementFromPoint(0, 0);
    for (const event of tap) target?.dispatchEvent(event);
    await settled();
  }

  const page = createPageServices({ overlay: createLoadingOverlay(), onSignInInteractive() {} });
  await prepare(page.cloudClient);
  const game = await createGame(page);
  game.features.install(FEATURES.map((create) => create(game)));
  game.renderer.paint = () => true;
  Object.assign(game.stage.gameCanvas, { width: SCREEN_SIZE, height: SCREEN_SIZE });
  const { user } = await page.cloudClient.me();
  let isStarted = false;
  void prepareStart(game)
    .start(user as AccountUser)
    .then(() => {
      isStarted = true;
    });
  while (!isStarted) {
    await settled();
    await vi.runOnlyPendingTimersAsync();
  }

  return {
    game,
    settled,
    /** Undoes what the page has changed for the tests that follow. */
    close(): void {
      listening.abort();
      document.body.replaceChildren();
      localStorage.clear();
      sessionStorage.clear();
      vi.useRealTimers();
      vi.restoreAllMocks();
      vi.unstubAllGlobals();
    },
    /** Shows a frame, and then lets time pass. */
    pass(ms: number): void {
      const callbacks = nextFrame;
      nextFrame = [];
      for (const callback of callbacks) callback(clock);
      clock += ms;
    },
    /** Taps the device's screen at this pixel. */
    tap: (x: number, y: number) => handle(newTap(x, y)),
    /** Taps a spot of the page where these controls lie over each other, topmost first. */
    tapControls(...controls: Element[]): Promise<void> {
      const click = new MouseEvent("click", { detail: 1, bubbles: true, cancelable: true });
      return handle([...newTap(0, 0), click], controls);
    },
    /** Goes on tapping after these times, while the page is too busy to handle more than the first tap. */
    async tapWhileBusy(x: number, y: number, intervals: readonly number[]): Promise<void> {
      await handle(newTap(x, y));
      const waiting = intervals.map((interval) => {
        clock += interval;
        return newTap(x, y);
      });
      clock += BUSY_MS;
      for (const tap of waiting) await handle(tap);
    },
  };
}
