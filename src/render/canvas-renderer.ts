import type { RosterRecord } from "../data/rosters";
import type { PetScreen } from "../data/screens";
import type { Logger } from "../shared/logger";
import { type Assets, createAssets, decodePicture, type Picture, type SpriteFallbacks } from "./assets";
import { BackgroundThemeChoice } from "./background-themes";
import { type BitmapFont, createBattleFont, createTinyFont } from "./fonts";
import type { MenuHitId } from "./hits";
import { IconLooks } from "./icon-contrast";
import { type FrameConfig, rosterFrameConfig, rosterRequiresFrame } from "./roster-frame";
import { contextOf, createSurface, resetSurface, type Surface } from "./surfaces";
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
  logger?: Logger;
  assets?: Assets;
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

  #overlayShows: string | null = null;
  #scratch: Surface | null = null;
  #fontsAskedAt = Number.NEGATIVE_INFINITY;
  readonly #contentCame: () => void;
  readonly #logger: Logger;

  constructor(
    readonly gameCanvas: HTMLCanvasElement,
    readonly overlayCanvas: HTMLCanvasElement,
    { contentCame = () => {}, now = Date.now, logger = console, assets }: RendererOptions = {},
  ) {
    const { width, height } = this.baseCanvasSize;
    const buffer = createSurface(width, height);
    this.bufferCanvas = buffer.canvas;
    this.ctx = buffer.context;
    this.gameCtx = contextOf(gameCanvas);
    this.overlayCtx = contextOf(overlayCanvas);
    this.now = now;
    this.#contentCame = contentCame;
    this.#logger = logger;
    this.assets =
      assets ??
      createAssets({
        decodePicture,
        fetch: (...request) => fetch(...request),
        logger,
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

  /** Asks for the letters that are missing, after a failure not before some time has passed. */
  async loadFonts(): Promise<void> {
    const missing = [this.font, this.battleFont].filter((font) => !font.loaded);
    if (missing.length === 0 || this.now() - this.#fontsAskedAt < FONT_RETRY_MS) return;
    this.#fontsAskedAt = this.now();
    await Promise.all(
      missing.map(async (font) => {
        try {
          font.parse(await this.assets.loadFresh(font.imagePath));
          this.#contentCame();
        } catch (error) {
          this.#logger.warn(`Failed to load font: ${font.imagePath}`, error);
        }
      }),
    );
  }

  setRosterSettings(roster: RosterRecord | null, spriteFallbacks?: SpriteFallbacks): void {
    this.activeRosterSettings = roster;
    this.assets.setRoster(roster, spriteFallbacks);
    this.baseCanvasSize = screenSize(roster?.settings?.canvas);
    this.setViewMode(this.viewMode);
  }

  /** A roster that comes with its own device is never shown without it. */
  setViewMode(mode: unknown): ViewMode {
    this.viewMode = rosterRequiresFrame(this.activeRosterSettings) ? "frame" : normalizeViewMode(mode);
    this.applyViewModeCanvasSize();
    return this.viewMode;
  }

  setSelectedFrame(config: FrameConfig | null): FrameConfig {
    this.selectedFrameConfig = config ?? rosterFrameConfig();
    return this.getActiveFrameConfig();
  }

  getActiveFrameConfig(): FrameConfig {
    const roster = this.activeRosterSettings;
    return rosterRequiresFrame(roster) ? rosterFrameConfig(roster) : this.selectedFrameConfig;
  }

  getViewCanvasSize(mode: ViewMode = this.viewMode): CanvasSize {
    return screenSizeForViewMode(mode, this.baseCanvasSize);
  }

  /** Gives the buffer and the game canvas the size of the view; the last picture stays to be seen. */
  applyViewModeCanvasSize(): CanvasSize {
    const size = this.getViewCanvasSize();
    const { width, height } = size;
    for (const [canvas, context] of [
      [this.gameCanvas, this.gameCtx],
      [this.bufferCanvas, this.ctx],
    ] as const) {
      if (canvas.width === width && canvas.height === height) continue;
      canvas.width = width;
      canvas.height = height;
      context.imageSmoothingEnabled = false;
      if (canvas !== this.gameCanvas) continue;
      context.fillStyle = "#000000";
      context.fillRect(0, 0, width, height);
      context.drawImage(this.bufferCanvas, 0, 0, width, height);
    }
    return size;
  }

  clear({ opaque = true } = {}): void {
    const { width, height } = this.bufferCanvas;
    this.ctx.clearRect(0, 0, width, height);
    if (!opaque) return;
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
    this.overlayCanvas.width = width;
    this.overlayCanvas.height = height;
    this.overlayCtx.imageSmoothingEnabled = false;
    if (device) this.overlayCtx.drawImage(device, 0, 0, width, height);
    this.#overlayShows = path;
  }

  /** An empty canvas to put one picture together before it goes into the buffer; the next caller gets the same one. */
  scratch(width: number, height: number): Surface {
    this.#scratch ??= createSurface(width, height);
    resetSurface(this.#scratch, width, height);
    return this.#scratch;
  }
}
