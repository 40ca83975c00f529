import type { RosterRecord } from "../data/rosters";
import type { PetScreen } from "../data/screens";
import { singleFlight } from "../shared/flight";
import { type FrameConfig, rosterFrameConfig, rosterRequiresFrame } from "./device-frame";
import { createFrameRecorder, type FrameRecorder } from "./frame-recorder";
import type { MenuHitId } from "./hits";
import {
  type Assets,
  createAssets,
  decodeImage,
  type LoadedImage,
  type SpriteFallbacks,
} from "./images/assets";
import { BackgroundThemeChoice } from "./scene/background-themes";
import { IconStyleCache } from "./scene/icon-contrast";
import { contextOf, createSurface, resizeCanvas, type Surface } from "./surfaces";
import { type BitmapFont, createBattleFont, createTinyFont } from "./text/fonts";
import type { Risk } from "./touch/unread";
import {
  type CanvasSize,
  FRAME_CANVAS_SIZE,
  normalizeViewMode,
  screenSize,
  screenSizeForViewMode,
  type ViewMode,
} from "./view-modes";

export interface RendererOptions {
  /** Called when an image or font that an earlier frame lacked has loaded. */
  onContentLoaded?: () => void;
  /** Wall clock in milliseconds; drives scrolling text. */
  now?: () => number;
}

const FONT_RETRY_MS = 20_000;

/** The shared drawing context: back buffer, fonts, images and hover state. */
export class CanvasRenderer {
  readonly gameCtx: CanvasRenderingContext2D;
  readonly bufferCanvas: HTMLCanvasElement;
  /** The back buffer's context: 96 × 96 pixels, scaled up by the page. */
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
  /** The last background drawn, reused while the next one loads. */
  scene: LoadedImage | null = null;
  sceneUrl = "";

  /** The hovered care bar slot; -1 for none. */
  hoverIndex = -1;
  /** The hovered control. */
  hoverMenuHint: MenuHitId | null = null;
  /** What it is still too early to answer; see `createUnreadGuard`. */
  unread: Risk | null = null;
  /** The size of a care bar slot in the last frame. */
  iconLayoutSize = 18;
  readonly iconStyles = new IconStyleCache();
  /** Scroll offset of the status window. */
  evolveScrollY = 0;

  /** The open or sliding menu. `menuSlide` runs from 0 (hidden) to 1 (in place). */
  activeMenuScreen: PetScreen | null = null;
  menuSlide = 0;
  lastDrawAtMs: number | null = null;

  albumUnlocksByRoster: Readonly<Record<string, readonly string[]>> = {};

  #requiredFrame: FrameConfig | null = null;
  #overlayShows: string | null = null;
  #scratch: Surface | null = null;
  #fontsFailedAt = Number.NEGATIVE_INFINITY;
  readonly #recorder: FrameRecorder;
  readonly #onContentLoaded: () => void;

  constructor(
    readonly gameCanvas: HTMLCanvasElement,
    readonly overlayCanvas: HTMLCanvasElement,
    { onContentLoaded = () => {}, now = Date.now }: RendererOptions = {},
  ) {
    const { width, height } = this.baseCanvasSize;
    const buffer = createSurface(width, height);
    this.bufferCanvas = buffer.canvas;
    this.#recorder = createFrameRecorder(buffer.context);
    this.ctx = this.#recorder.context;
    this.gameCtx = contextOf(gameCanvas);
    this.overlayCtx = contextOf(overlayCanvas);
    this.now = now;
    this.#onContentLoaded = onContentLoaded;
    this.assets = createAssets({
      decodeImage,
      fetch: (...request) => fetch(...request),
      logger: console,
      onImageLoaded: onContentLoaded,
    });
    this.font = createTinyFont();
    this.battleFont = createBattleFont(this.font);
    this.applyViewModeCanvasSize();
  }

  /**
   * Returns the image at a logical path ("assets/Poop.png"), or null until it loads. The first miss starts a
   * request.
   */
  image(path: string): LoadedImage | null {
    return this.assets.imageAt(this.assets.getAssetPath(path));
  }

  get hasFonts(): boolean {
    return this.font.loaded && this.battleFont.loaded;
  }

  /** Loads any missing fonts. After a failure, does nothing for `FONT_RETRY_MS`. */
  readonly loadFonts = singleFlight(async (): Promise<void> => {
    const missing = [this.font, this.battleFont].filter((font) => !font.loaded);
    if (missing.length === 0 || performance.now() - this.#fontsFailedAt < FONT_RETRY_MS) return;
    await Promise.all(missing.map((font) => this.#loadFont(font)));
    this.#onContentLoaded();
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

  /** A roster that requires its own frame forces frame mode. */
  setViewMode(mode: unknown): ViewMode {
    this.viewMode = this.#requiredFrame ? "frame" : normalizeViewMode(mode);
    this.applyViewModeCanvasSize();
    return this.viewMode;
  }

  /** Returns whether anything changed. If not, the old object is kept, so caches can compare by identity. */
  setAlbumUnlocksByRoster(unlocks: Readonly<Record<string, readonly string[]>>): boolean {
    const current = this.albumUnlocksByRoster;
    const isSame =
      isSameSet(new Set(Object.keys(unlocks)), new Set(Object.keys(current))) &&
      Object.entries(unlocks).every(([id, list]) => isSameSet(new Set(list), new Set(current[id])));
    if (isSame) return false;
    this.albumUnlocksByRoster = structuredClone(unlocks);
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

  /** Resizes the buffer and the game canvas to the view, keeping the last frame visible. */
  applyViewModeCanvasSize(): CanvasSize {
    const size = this.getViewCanvasSize();
    const { width, height } = size;
    this.#recorder.flush();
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

  /** Draws and presents one frame. Returns false, having touched no pixels, if it repeats the previous one. */
  paint(draw: () => void): boolean {
    const isPainted = this.#recorder.frame(() => {
      this.clear();
      draw();
    });
    if (isPainted) this.presentBuffer();
    return isPainted;
  }

  /** Returns the buffer with everything drawn so far. Use this instead of `bufferCanvas` to read pixels. */
  bufferPixels(): HTMLCanvasElement {
    this.#recorder.flush();
    return this.bufferCanvas;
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
    if (visible) {
      parent?.removeAttribute("data-canvas-presentation");
    } else {
      parent?.setAttribute("data-canvas-presentation", "hidden");
      // Only a painted frame shows the canvas again.
      this.#recorder.flush();
    }
  }

  /** Draws the device frame. Does nothing unless the frame or the view mode changed. */
  drawOverlay(): void {
    const path = this.viewMode === "frame" ? this.getActiveFrameConfig().asset : "";
    if (path === this.#overlayShows) return;
    const url = path && this.assets.getPublicAssetPath(path);
    const device = url ? this.assets.imageAt(url) : null;
    if (this.assets.isLoading(url)) return;
    const { width, height } = FRAME_CANVAS_SIZE;
    resizeCanvas(this.overlayCtx, width, height);
    this.overlayCtx.clearRect(0, 0, width, height);
    if (device) this.overlayCtx.drawImage(device, 0, 0, width, height);
    this.#overlayShows = path;
  }

  /** Requests the images that failed to load again, each when it is next drawn. */
  retryFailedImages(): void {
    this.assets.forgetFailures();
    this.#overlayShows = null;
  }

  /** Returns a cleared canvas for compositing. It is shared, so use it before the next call. */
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
