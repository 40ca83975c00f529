import { expect, type Page } from "@playwright/test";
import type { LayoutRect } from "../src/shared/rects";

/** A position on the device's screen, in canvas pixels. */
export type Spot = readonly [x: number, y: number];

export function middleOf({ x, y, w, h }: LayoutRect | undefined = { x: 0, y: 0, w: 0, h: 0 }): Spot {
  return [Math.floor(x + w / 2), Math.floor(y + h / 2)];
}

const icon = (index: number): Spot => [8 + 16 * (index % 5) + 8, index < 5 ? 8 : 88];

/** Positions of the most used controls. */
export const SPOTS = {
  status: icon(0),
  food: icon(1),
  training: icon(2),
  battle: icon(3),
  clean: icon(5),
  sleep: icon(6),
  heal: icon(7),
  storage: icon(8),
  pet: [48, 48],
  meat: [48, 40],
  /** Outside every menu. */
  outside: [1, 20],
  firstRow: [48, 39],
  firstSlot: [15, 35],
  hatch: [60, 88],
} satisfies Record<string, Spot>;

export const PASSWORD = "a long walk home";

/** A username that no earlier run has used. */
export function newName(name: string): string {
  return `${name}-${Date.now() % 1e9}`;
}

/** Runs in the page, and answers as if another device had shown each frame notice. */
function declineFrameNotices(): void {
  const send = window.fetch;
  window.fetch = async (url, init) =>
    String(url).endsWith("/presentations/claim-bundle") ? Response.json({ claimed: false }) : send(url, init);
}

/** Runs in the page, and marks the daily reward as already offered in this tab. */
export function skipDailyReward(): void {
  // Sandboxed frames and blank pages have no storage.
  if (window.origin !== "null") sessionStorage.setItem("quenor_daily_reward_prompted_never", "1");
}

/** Runs in the page, and answers as if the player had skipped the tutorial. */
function declineTutorial(): void {
  const send = window.fetch;
  window.fetch = async (url, init) =>
    String(url).endsWith("/tutorial/progress")
      ? Response.json({ progress: { status: "skipped" } })
      : send(url, init);
}

/** Runs in the page, and lets Playwright wait until a dialog takes presses: it ignores them for a moment. */
function holdBackClicks(): void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(
    `dialog[data-unread="cost"] *, dialog[data-unread="choice"] [data-risk="choice"],
    dialog[data-unread] [data-risk="loss"] { pointer-events: none }`,
  );
  document.adoptedStyleSheets.push(sheet);
}

/** A little more than the distance at which two taps count as on one spot. */
const NEIGHBOUR_PIXELS = 40;

/** Plays the game by touch or mouse, and reads its state from the canvas's data attributes. */
export class Player {
  readonly canvas;
  /** The canvas while it takes presses: it ignores them for a moment after a question opens. */
  private readonly readyCanvas;
  readonly errors: string[] = [];
  private lastTap: readonly [x: number, y: number] = [0, 0];

  constructor(
    readonly page: Page,
    readonly hasTouch: boolean,
    { seesFrameNotices = false, seesDailyReward = false, seesTutorial = false, isHasty = false } = {},
  ) {
    // The first egg already earns a frame, whose notice would cover the game in every test.
    if (!seesFrameNotices) page.addInitScript(declineFrameNotices).catch(() => {});
    if (!seesDailyReward) page.addInitScript(skipDailyReward).catch(() => {});
    if (!seesTutorial) page.addInitScript(declineTutorial).catch(() => {});
    if (!isHasty) page.addInitScript(holdBackClicks).catch(() => {});
    this.canvas = page.locator("#gameCanvas");
    this.readyCanvas = page.locator("#gameCanvas:not([data-unread])");
    page.on("pageerror", (error) => this.errors.push(error.message));
    page.on("console", (message) => message.type() === "error" && this.errors.push(message.text()));
  }

  /** Where in the window a position on the device's screen is. */
  async placeOf([x, y]: Spot): Promise<[x: number, y: number]> {
    const box = await this.canvas.boundingBox();
    const size = await this.canvas.evaluate((canvas: HTMLCanvasElement) => [canvas.width, canvas.height]);
    if (!box || !size[0] || !size[1]) throw new Error("The game canvas is not visible.");
    return [box.x + ((x + 0.5) * box.width) / size[0], box.y + ((y + 0.5) * box.height) / size[1]];
  }

  async tap(spot: Spot): Promise<void> {
    await this.readyCanvas.waitFor();
    const place = await this.placeOf(spot);
    const distance = Math.hypot(place[0] - this.lastTap[0], place[1] - this.lastTap[1]);
    this.lastTap = place;
    // The game could take a quick tap on a neighbouring control for the second tap of a double tap.
    if (distance > 0 && distance < NEIGHBOUR_PIXELS)
      await this.page.locator("body:not(.just-tapped)").waitFor({ state: "attached" });
    if (this.hasTouch) await this.page.touchscreen.tap(...place);
    else await this.page.mouse.click(...place);
  }

  /** Reads a data attribute of the canvas, such as "hunger". */
  async read(name: string): Promise<string> {
    return this.canvas.evaluate((canvas, key) => canvas.dataset[key] ?? "", name);
  }

  /** Waits for each of these data attributes in turn. */
  async waitForState(values: Record<string, string | RegExp>, timeout = 20_000): Promise<void> {
    for (const [name, value] of Object.entries(values)) {
      const attribute = `data-${name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`;
      await expect(this.canvas).toHaveAttribute(attribute, value, { timeout });
    }
    // The home screen is first drawn behind the loading overlay, where a press can get lost.
    if (values["screen"] === "GAME")
      await expect(this.page.locator("#loading-overlay")).toBeHidden({ timeout });
    await expect(this.readyCanvas).toBeAttached({ timeout });
  }

  /** Presses through the open scenes until the canvas attribute has the value. */
  async pressUntil(name: string, value: string): Promise<void> {
    await expect
      .poll(
        async () => {
          const [current, screen] = [await this.read(name), await this.read("screen")];
          // Unlike Enter, a tap at the top does nothing on the screen that follows the scene.
          if (current !== value && screen === "QUEST_ENCOUNTER") await this.tap([48, 13]);
          return current;
        },
        { intervals: [20], timeout: 60_000 },
      )
      .toBe(value);
  }

  /** Registers and takes the default avatar. */
  async signUp(name: string): Promise<void> {
    await this.register(name);
    await this.takeDefaultAvatar();
  }

  async takeDefaultAvatar(): Promise<void> {
    await this.page.click("#tamer-avatar-default");
    await expect(this.page.locator("#tamer-avatar-modal")).toBeHidden();
  }

  async register(name: string): Promise<void> {
    await this.page.goto("/");
    await this.page.getByRole("tab", { name: "NEW TAMER" }).click();
    await this.page.fill("#auth-username", name);
    for (const field of ["email", "email-confirm"]) {
      await this.page.fill(`#auth-${field}`, `${name}@example.com`);
    }
    for (const field of ["password", "password-confirm"]) {
      await this.page.fill(`#auth-${field}`, PASSWORD);
    }
    await this.page.getByRole("button", { name: "CREATE ID" }).click();
  }

  async signIn(name: string): Promise<void> {
    await this.page.fill("#auth-username", name);
    await this.page.fill("#auth-password", PASSWORD);
    await this.page.getByRole("button", { name: "CONNECT" }).click();
  }

  async signOut(): Promise<void> {
    await this.page.click("#topbar-player-menu-button");
    await this.page.getByRole("menuitem", { name: "Logout" }).click();
  }

  /** Goes from the welcome screen to the storage. */
  async leaveWelcome(): Promise<void> {
    await this.waitForState({ screen: "WELCOME" });
    await expect(async () => {
      if ((await this.read("screen")) === "WELCOME") await this.tap(SPOTS.pet);
      expect(await this.read("screen")).toBe("CANVAS_STORAGE");
    }).toPass();
    await this.waitForState({ canvasPanelLoading: "false" });
  }

  /** Goes from the welcome screen to a new egg. */
  async chooseEgg(): Promise<void> {
    await this.leaveWelcome();
    await this.tap(SPOTS.firstSlot);
    await this.waitForState({ rosterMode: "category" });
    await this.tap([48, 28]);
    await this.waitForState({ rosterMode: "list" });
    await this.tap(SPOTS.firstRow);
    await this.waitForState({ rosterMode: /egg|detail/ });
    await this.tap(SPOTS.hatch);
    await this.waitForState({ screen: "GAME", stage: "0" });
  }
}
