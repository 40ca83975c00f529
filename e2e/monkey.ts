import { setTimeout } from "node:timers/promises";
import { expect, type Route } from "@playwright/test";
import { randomFromKey } from "../src/shared/random";
import { type Player, SPOTS, type Spot } from "./player";

/** Battles, stories and animations run this much faster, so that a short run gets through them. */
const SPEED = 5;
const MENU_SLIDE_MS = 80;
const FRAME_CHECK_STEPS = 5;
const FRAME_TIMEOUT_MS = 30_000;
const SCREEN_SIZE = 96;
const HOME_TIMEOUT_MS = 90_000;
const KEYS = [
  ...["Enter", "Enter", "Enter", "Enter", " ", "Escape", "Backspace", "Tab", "a", "1", "i", "End"],
  ...["ArrowUp", "ArrowUp", "ArrowDown", "ArrowDown", "ArrowLeft", "ArrowRight", "ArrowRight"],
];
/** The dock covers the game like a dialog. It is home for a player without a pet. */
const DOCK_ID = "vpet-dock-screen";
const CONTROLS = "button, summary, select, input";
/** What the browser and the game rightly log when a request is refused or cannot be sent. */
const EXPECTED_ERRORS = /^Failed to load resource|cannot be reached|Failed to fetch|Unable to preload/;

/** Only "down" is known to the browser; otherwise it believes that it is online. */
const BAD_CONNECTIONS = ["down", "slow", "requests lost", "responses lost"] as const;
type Connection = "up" | (typeof BAD_CONNECTIONS)[number];
const SLOW_RESPONSE_MS = 600;

/** Runs in the page. */
function speedUp(speed: number): void {
  const now = performance.now.bind(performance);
  performance.now = () => now() * speed;
  // Presses are compared with that clock.
  const timeStamp = Object.getOwnPropertyDescriptor(Event.prototype, "timeStamp")?.get;
  Object.defineProperty(Event.prototype, "timeStamp", {
    get(this: Event) {
      return timeStamp?.call(this) * speed;
    },
  });
}

/** Runs in the page. Resolves when it next asks for an animation frame. */
function nextFrameRequest(): Promise<void> {
  const request = window.requestAnimationFrame;
  return new Promise((resolve) => {
    window.requestAnimationFrame = (callback) => {
      window.requestAnimationFrame = request;
      resolve();
      return request(callback);
    };
  });
}

/** Runs in the page. */
function visitOtherTab(): void {
  for (const value of [true, false]) {
    Object.defineProperty(document, "hidden", { value, configurable: true });
    document.dispatchEvent(new Event("visibilitychange"));
  }
}

/** Runs in the page. Returns the name and the middle of each control that a pointer can reach. */
function reachableControls(selector: string) {
  return [...document.querySelectorAll<HTMLElement>(selector)].flatMap((control) => {
    const box = control.getBoundingClientRect();
    const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
    const name = control.ariaLabel || control.textContent?.trim().slice(0, 30) || control.id;
    return box.width > 1 && control.contains(document.elementFromPoint(x, y)) ? [{ name, x, y }] : [];
  });
}

export interface MonkeyOptions {
  seed: string;
  username: string;
  /** Things that happen to the player, such as an invitation. Each returns a line for the log. */
  extraMoves: (() => Promise<string>)[];
}

/** Plays at random. The seed fixes the dice, but not the game's timing, so a failure is best traced through `log`. */
export async function createMonkey(player: Player, { seed, username, extraMoves }: MonkeyOptions) {
  const { page } = player;
  const log: string[] = [];
  const badResponses: string[] = [];
  let connection: Connection = "up";
  const random = randomFromKey(seed);

  const below = (limit: number) => Math.floor(random() * limit);
  const pick = <Item>(items: readonly Item[]) => items[below(items.length)]!;
  const anySpot = (): Spot => [below(SCREEN_SIZE), below(SCREEN_SIZE)];
  const press = (x: number, y: number) =>
    player.hasTouch ? page.touchscreen.tap(x, y) : page.mouse.click(x, y);

  const look = () =>
    page.evaluate((covers) => {
      const canvas = document.querySelector<HTMLCanvasElement>("#gameCanvas");
      const { x = 0, y = 0, width = 0 } = canvas?.getBoundingClientRect() ?? {};
      const dialog = [...document.querySelectorAll(covers)].at(-1)?.id;
      const isSignedOut = document.getElementById("auth-username")?.checkVisibility();
      return { x, y, width, dialog, isSignedOut, data: { ...canvas?.dataset } };
    }, `dialog[open], #${DOCK_ID}:not([hidden])`);
  let view = await look();
  const onPage = ([x, y]: Spot) =>
    [
      view.x + ((x + 0.5) * view.width) / SCREEN_SIZE,
      view.y + ((y + 0.5) * view.width) / SCREEN_SIZE,
    ] as const;

  async function tap(spot: Spot): Promise<string> {
    await press(...onPage(spot));
    return `tap ${spot}`;
  }

  async function key(name: string): Promise<string> {
    // Enter on a focused link or menu entry could leave the game.
    if (!view.dialog) await page.evaluate(() => document.getElementById("gameCanvas")?.focus());
    await page.keyboard.press(name);
    return `key ${name}`;
  }

  async function drag(): Promise<string> {
    const [from, to] = [anySpot(), anySpot()];
    await page.mouse.move(...onPage(from));
    await page.mouse.down();
    await page.mouse.move(...onPage(to), { steps: 3 });
    await page.mouse.up();
    return `drag ${from} to ${to}`;
  }

  async function wheel(): Promise<string> {
    const distance = pick([-300, -100, 100, 300]);
    await page.mouse.move(...onPage(anySpot()));
    await page.mouse.wheel(0, distance);
    return `wheel ${distance}`;
  }

  async function pressControl(): Promise<string> {
    const controls = await page.evaluate(reachableControls, CONTROLS);
    if (controls.length === 0) return key("Escape");
    const { name, x, y } = pick(controls);
    await press(x, y);
    return `press "${name}"`;
  }

  async function useMenu(): Promise<string> {
    const [button] = await page.evaluate(reachableControls, "#topbar-player-menu-button");
    if (button) await press(button.x, button.y);
    const entries = await page.evaluate(reachableControls, "[role=menuitem]:not(.danger)");
    if (entries.length === 0) return "no menu";
    const { name, x, y } = pick(entries);
    await press(x, y);
    return `menu "${name}"`;
  }

  /** Single presses seldom get this deep into the menus. */
  async function headForBattle(): Promise<string> {
    await tap(SPOTS.battle);
    for (const name of ["ArrowUp", "Enter", "Enter", "Enter", "Enter", "Enter"]) {
      await setTimeout(MENU_SLIDE_MS);
      await key(name);
    }
    return "head for a battle";
  }

  async function connect(next: Connection): Promise<string> {
    connection = next;
    await page.context().setOffline(next === "down");
    return `connection ${next}`;
  }

  /** Also signs in again after a logout. */
  async function reload(): Promise<string> {
    await connect("up");
    await page.goto("/");
    const signIn = page.locator("#auth-username:visible");
    const game = page.locator("#gameCanvas[data-screen], dialog[open]");
    await signIn.or(game).first().waitFor({ timeout: HOME_TIMEOUT_MS });
    if (await signIn.isVisible()) await player.signIn(username);
    await game.first().waitFor({ timeout: HOME_TIMEOUT_MS });
    return "reload";
  }

  async function relay(route: Route): Promise<void> {
    if (connection === "up") return route.fallback();
    const current = connection;
    const isSent = current === "slow" || current === "responses lost";
    const response = isSent && (await route.fetch().catch(() => null));
    if (!response || current !== "slow") return route.abort();
    await setTimeout(SLOW_RESPONSE_MS);
    await route.fulfill({ response });
  }

  const moves: [weight: number, move: () => Promise<string>][] = [
    [50, () => (view.dialog ? pressControl() : tap(anySpot()))],
    [20, () => (view.dialog ? key("Escape") : tap(pick(Object.values(SPOTS))))],
    [8, () => tap(pick([SPOTS.battle, SPOTS.training]))],
    [80, () => key(pick(KEYS))],
    [8, drag],
    [6, wheel],
    [5, pressControl],
    [5, useMenu],
    [3, () => connect(pick(BAD_CONNECTIONS))],
    [3, headForBattle],
    [2, () => page.evaluate(visitOtherTab).then(() => "visit another tab")],
    [1, reload],
    ...extraMoves.map((move): [number, typeof move] => [3, move]),
  ];
  const bag = moves.flatMap(([weight, move]) => Array<typeof move>(weight).fill(move));

  /** A game whose frame loop has stopped still draws after each input, so it looks alive. */
  async function expectFrames(): Promise<void> {
    const isRunning = page.evaluate(nextFrameRequest).then(() => true);
    if (!(await Promise.race([isRunning, setTimeout(FRAME_TIMEOUT_MS, false, { ref: false })])))
      throw new Error("The frame loop has stopped");
  }

  async function play(move: () => Promise<string>): Promise<void> {
    try {
      view = await look();
      if (view.data["screen"] && log.length % FRAME_CHECK_STEPS === 0) await expectFrames();
      log.push(`${view.dialog ?? view.data["screen"]}: ${await (view.isSignedOut ? reload() : move())}`);
    } catch (error) {
      // Logging out reloads the page in the middle of a later move.
      if (!String(error).includes("context was destroyed")) throw error;
    }
  }

  function isHome(): boolean {
    const { screen, isEvolving } = view.data;
    if (view.dialog) return view.dialog === DOCK_ID;
    return screen === "GAME" ? isEvolving === "false" : screen === "CANVAS_STORAGE";
  }

  await page.addInitScript(speedUp, SPEED);
  await page.route("**/api/**", relay);
  // `popup.close()` may skip the "pagehide" event, on which the device returns from the small window.
  page.on("popup", (popup) => popup.evaluate(() => window.close()).catch(() => {}));
  page.on("response", (response) => {
    const isMissingFile = response.status() === 404 && !response.url().includes("/api/");
    if (isMissingFile || response.status() >= 500)
      badResponses.push(`${response.status()} ${response.url()}`);
  });

  return {
    log,
    reload,
    faults: () => [...badResponses, ...player.errors.filter((error) => !EXPECTED_ERRORS.test(error))],

    async run(steps: number): Promise<void> {
      for (let step = 0; step < steps; step += 1) {
        await play(connection !== "up" && below(8) === 0 ? () => connect("up") : pick(bag));
      }
    },

    /** Leaves whatever is showing, without a reload. Scenes, games and choices have to be played to their end. */
    async goHome(): Promise<void> {
      await connect("up");
      await expect(async () => {
        await play(() => key("Escape"));
        view = await look();
        if (isHome()) return;
        const tapAnywhere = view.dialog ? pressControl : () => tap(anySpot());
        await play(pick([() => key("Escape"), () => key("Enter"), tapAnywhere]));
        throw new Error(`Cannot leave ${view.dialog ?? view.data["screen"]}`);
      }).toPass({ intervals: [100], timeout: HOME_TIMEOUT_MS });
    },
  };
}
