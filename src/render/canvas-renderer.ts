import type { RosterRecord } from "../data/rosters";
import type { PetScreen } from "../data/screens";
import { singleFlight } from "../shared/flight";
import { type FrameConfig, rosterFrameConfig, rosterRequiresFrame } from "./device-frame";
import type { MenuHitId } from "./hits";
import {
  type Assets,
  createAssets,
  decodePicture,
  type Picture,
  type SpriteFallbacks,
} from "./pictures/assets";
import { BackgroundThemeChoice } from "./scene/background-themes";
import { IconLooks } from "./scene/icon-contrast";
import { contextOf, createSurface, resizeCanvas, type Surface } from "./surfaces";
import { type BitmapFont, createBattleFont, createTinyFont } from "./text/fonts";
import {
  type CanvasSize,
  FRAME_CANVAS_SIZE,
  normalizeViewMode,
  screenSize,
  screenSizeForViewMode,
  type ViewMode,
} from "./view-modes";

export interface RendererOptions {
  /** Called when something that the last frame lacked has come: a picture or the letters. */
  contentCame?: () => void;
  /** Wall clock in milliseconds; texts scroll by it. */
  now?: () => number;
}

/** A font that could not be had is asked for again after this time. */
const FONT_RETRY_MS = 20_000;

/** What every drawer draws into and draws with: the buffer, the letters, the pictures and what the pointer rests on. */
export class CanvasRenderer {
  readonly gameCtx: CanvasRenderingContext2D;
  readonly bufferCanvas: HTMLCanvasElement;
  /** Of the buffer: 96 × 96 pixels that the page shows enlarged. */
  readonly ctx: CanvasRenderingContext2D;
  readonly overlayCtx: CanvasRenderingContext2D;
  readonly assets: Assets;
  readonly font: BitmapFont;
  readonly battleFont: BitmapFont;
  readonly now: () => number;

  viewMode: ViewMode = "frame";
  baseCanvasSize: CanvasSize = screenSize();
  activeRosterSettings: RosterRecord | null = null;
  selectedFrameConfig: FrameConfig = rosterFrameConfig();

  readonly backgroundThemes = new BackgroundThemeChoice();
  /** The scene that was drawn last. */
  scene: Picture | null = null;
  sceneUrl = "";

  /** The place of the care bar under the pointer; -1 for none. */
  hoverIndex = -1;
  /** The control under the pointer. */
  hoverMenuHint: MenuHitId | null = null;
  /** Side of a place of the care bar, as it was last drawn. */
  iconLayoutSize = 18;
  readonly iconLooks = new IconLooks();
  /** How far the long pages of the status window are scrolled. */
  evolveScrollY = 0;

  /** The menu that is open or sliding, and how far it is in: 0 to 1. */
  activeMenuScreen: PetScreen | null = null;
  menuSlide = 0;
  lastDrawAtMs: number | null = null;

  albumUnlocks: ReadonlySet<string> = new Set();
  albumUnlocksByRoster: Readonly<Record<string, readonly string[]>> = {};
  fieldGuideRosters: readonly RosterRecord[] = [];
  fieldGuideOwnedRosterIds: ReadonlySet<string> = new Set();
  fieldGuideRosterId = "all";
  /** Variant that the player chose, by place of the guide. */
  fieldGuideVariantSelections: Readonly<Record<string, number>> = {};
  fieldGuideProfile: { key: string; name: string } | null = null;
  fieldGuideProfileRosterIndex = 0;
  /** The grid's scroll while a profile is open. */
  fieldGuideGridScrollY = 0;

  #requiredFrame: FrameConfig | null = null;
  #overlayShows: string | null = null;
  #scratch: Surface | null = null;
  #fontsFailedAt = Number.NEGATIVE_INFINITY;
  readonly #contentCame: () => void;

  constructor(
    readonly gameCanvas: HTMLCanvasElement,
    readonly overlayCanvas: HTMLCanvasElement,
    { contentCame = () => {}, now = Date.now }: RendererOptions = {},
  ) {
    const { width, height } = this.baseCanvasSize;
    const buffer = createSurface(width, height);
    this.bufferCanvas = buffer.canvas;
    this.ctx = buffer.context;
    this.gameCtx = contextOf(gameCanvas);
    this.overlayCtx = contextOf(overlayCanvas);
    this.now = now;
    this.#contentCame = contentCame;
    this.assets = createAssets({
      decodePicture,
      fetch: (...request) => fetch(...request),
      logger: console,
      pictureCame: contentCame,
    });
    this.font = createTinyFont();
    this.battleFont = createBattleFont(this.font);
    this.applyViewModeCanvasSize();
  }

  /** The picture of a logical path ("assets/Poop.png") when it is there; else null, and it is asked for once. */
  picture(path: string): Picture | null {
    return this.assets.pictureAt(this.assets.getAssetPath(path));
  }

  get hasFonts(): boolean {
    return this.font.loaded && this.battleFont.loaded;
  }

  /** Asks for the letters that are missing, after a failure not before some time has passed. */
  readonly loadFonts = singleFlight(async (): Promise<void> => {
    const missing = [this.font, this.battleFont].filter((font) => !font.loaded);
    if (missing.length === 0 || performance.now() - this.#fontsFailedAt < FONT_RETRY_MS) return;
    await Promise.all(missing.map((font) => this.#loadFont(font)));
    this.#contentCame();
  });

  async #loadFont(font: BitmapFont): Promise<void> {
    try {
      font.parse(await this.assets.loadFresh(font.imagePath));
    } catch (error) {
      console.warn(`Failed to load font: ${font.imagePath}`, error);
      this.#fontsFailedAt = performance.now();
    }
  }

  setRosterSettings(roster: RosterRecord | null, spriteFallbacks?: SpriteFallbacks): void {
    this.activeRosterSettings = roster;
    this.#requiredFrame = rosterRequiresFrame(roster) ? rosterFrameConfig(roster) : null;
    this.assets.setRoster(roster, spriteFallbacks);
    this.baseCanvasSize = screenSize(roster?.settings?.canvas);
    this.setViewMode(this.viewMode);
  }

  /** A roster that comes with its own device is never shown without it. */
  setViewMode(mode: unknown): ViewMode {
    this.viewMode = this.#requiredFrame ? "frame" : normalizeViewMode(mode);
    this.applyViewModeCanvasSize();
    return this.viewMode;
  }

  /** This and the next two answer whether anything changed; otherwise the old object stays, as proof. */
  setAlbumUnlocks(unlocks: Iterable<string>): boolean {
    const next = new Set(unlocks);
    if (isSameSet(next, this.albumUnlocks)) return false;
    this.albumUnlocks = next;
    return true;
  }

  setAlbumUnlocksByRoster(unlocks: Readonly<Record<string, readonly string[]>>): boolean {
    const present = this.albumUnlocksByRoster;
    const isSame =
      isSameSet(new Set(Object.keys(unlocks)), new Set(Object.keys(present))) &&
      Object.entries(unlocks).every(([id, list]) => isSameSet(new Set(list), new Set(present[id])));
    if (isSame) return false;
    this.albumUnlocksByRoster = structuredClone(unlocks);
    return true;
  }

  setFieldGuideOwnedRosterIds(ids: Iterable<string>): boolean {
    const next = new Set(ids);
    if (isSameSet(next, this.fieldGuideOwnedRosterIds)) return false;
    this.fieldGuideOwnedRosterIds = next;
    return true;
  }

  setSelectedFrame(config: FrameConfig | null): FrameConfig {
    this.selectedFrameConfig = config ?? rosterFrameConfig();
    return this.getActiveFrameConfig();
  }

  getActiveFrameConfig(): FrameConfig {
    return this.#requiredFrame ?? this.selectedFrameConfig;
  }

  getViewCanvasSize(): CanvasSize {
    return screenSizeForViewMode(this.viewMode, this.baseCanvasSize);
  }

  /** Gives the buffer and the game canvas the size of the view; the last picture stays to be seen. */
  applyViewModeCanvasSize(): CanvasSize {
    const size = this.getViewCanvasSize();
    const { width, height } = size;
    if (resizeCanvas(this.gameCtx, width, height)) {
      this.gameCtx.fillStyle = "#000000";
      this.gameCtx.fillRect(0, 0, width, height);
      this.gameCtx.drawImage(this.bufferCanvas, 0, 0, width, height);
    }
    resizeCanvas(this.ctx, width, height);
    return size;
  }

  clear(): void {
    const { width, height } = this.bufferCanvas;
    this.ctx.fillStyle = "#000000";
    this.ctx.fillRect(0, 0, width, height);
  }

  /** Copies the buffer to the page. */
  presentBuffer(): void {
    const { width, height } = this.gameCanvas;
    this.gameCtx.clearRect(0, 0, width, height);
    this.gameCtx.drawImage(this.bufferCanvas, 0, 0, width, height);
    this.setCanvasPresentationVisible(true);
  }

  /** The page hides the canvas while it has nothing to show. */
  setCanvasPresentationVisible(visible: boolean): void {
    const parent = this.gameCanvas.parentElement;
    if (visible) parent?.removeAttribute("data-canvas-presentation");
    else parent?.setAttribute("data-canvas-presentation", "hidden");
  }

  /** Shows the device around the screen; draws only when the device or the view has changed. */
  drawOverlay(): void {
    const path = this.viewMode === "frame" ? this.getActiveFrameConfig().asset : "";
    if (path === this.#overlayShows) return;
    const url = path && this.assets.getPublicAssetPath(path);
    const device = url ? this.assets.pictureAt(url) : null;
    if (this.assets.isOnItsWay(url)) return;
    const { width, height } = FRAME_CANVAS_SIZE;
    resizeCanvas(this.overlayCtx, width, height);
    this.overlayCtx.clearRect(0, 0, width, height);
    if (device) this.overlayCtx.drawImage(device, 0, 0, width, height);
    this.#overlayShows = path;
  }

  /** An empty canvas to put one picture together before it goes into the buffer; the next caller gets the same one. */
  scratch(width: number, height: number): Surface {
    this.#scratch ??= createSurface(width, height);
    const { context } = this.#scratch;
    if (!resizeCanvas(context, width, height)) context.clearRect(0, 0, width, height);
    return this.#scratch;
  }
}

function isSameSet(one: ReadonlySet<string>, other: ReadonlySet<string>): boolean {
  return one.size === other.size && [...one].every((member) => other.has(member));
}
