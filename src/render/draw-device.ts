import { lightsEffect } from "../core/clock/lights";
import type { VPet } from "../core/vpet";
import { clamp } from "../shared/numbers";
import { decodeAssetPath, withoutLeadingSlashes } from "../shared/urls";
import type { CanvasRenderer } from "./canvas-renderer";
import type { DeviceScreen, DeviceScreens, ScreenPoint } from "./device-screen";
import type { MenuHitId } from "./hits";
import { drawLightsEffect } from "./scene/lights-effect";
import { chooseSceneBackground } from "./scene/scene-background";
import { keepsActiveMenuScreen, MENU_SCREENS, menuSlidesFromBottom, screenShowsIconBar } from "./screen-sets";
import { reviveBackupBar } from "./touch/pet-taps";
import type { WheelScale } from "./touch/wheel-step";
import { drawIcons, iconSlotRect } from "./widgets/care-bar";

/** A popup drawn over the current screen. */
export interface DevicePopup extends DeviceScreen {
  isOpen(pet: VPet): boolean;
  /** Used instead of `hit` while the pointer only moves. */
  hover?(point: ScreenPoint, pet: VPet): MenuHitId | null;
  /** Overrides how far the wheel scrolls. */
  wheel?: WheelScale;
  /** Receives every key while the popup is open. */
  key?(key: string, pet: VPet, renderer: CanvasRenderer): void;
}

/** Everything a device can show. */
export interface DeviceContent {
  screens: DeviceScreens;
  /** Bottom to top. */
  popups: readonly DevicePopup[];
}

export interface FrameOptions {
  /** The care bar slot selected by keyboard; -1 for none. */
  menuIndex?: number;
  /** Pass false to draw more into the buffer before presenting it. */
  present?: boolean;
}

const SLIDES_PER_SECOND = 5;
const FIRST_STEP_SECONDS = 1 / 60;
const MIN_STEP_SECONDS = 1 / 240;
const MAX_STEP_SECONDS = 0.1;

/** Draws the pet's device: the scene, the care bar, the screen, a sliding menu, the fade and the popups. */
export function drawOmbrix(
  renderer: CanvasRenderer,
  pet: VPet,
  { screens, popups }: DeviceContent,
  { menuIndex = -1, present = true }: FrameOptions = {},
): void {
  if (!renderer.hasFonts) void renderer.loadFonts();
  renderer.clear();
  const { ctx } = renderer;
  const { width, height } = ctx.canvas;
  const scene = drawScene(renderer, pet);
  const effect = lightsEffect(pet);
  setDataAttribute(renderer, "sceneLightEffect", effect);
  if (!pet.isEvolving && screenShowsIconBar(pet.screen)) {
    drawLightsEffect(ctx, width, height, effect);
    if (!coversCareBar(renderer, pet, screens) && !popups.some((popup) => popup.isOpen(pet))) {
      drawIcons(renderer, pet, menuIndex, scene && `${scene}|${effect}|${width}`);
    }
  }

  const isMenu = MENU_SCREENS.has(pet.screen);
  stepMenuSlide(renderer, pet.screen, performance.now());
  screens[isMenu ? "GAME" : pet.screen]?.draw(renderer, pet);
  const menu = renderer.activeMenuScreen;
  if (menu && renderer.menuSlide > 0) {
    ctx.save();
    if (menuSlidesFromBottom(menu)) ctx.translate(0, menuOffset(renderer.menuSlide, height));
    screens[menu]?.draw(renderer, pet);
    ctx.restore();
  }

  if (pet.transitionAlpha > 0) {
    ctx.fillStyle = `rgba(0, 0, 0, ${pet.transitionAlpha})`;
    ctx.fillRect(0, 0, width, height);
  }
  // An evolution takes no input and ends with a new pet, so a popup would only hide it.
  for (const popup of popups) {
    if (!pet.isEvolving && popup.isOpen(pet)) popup.draw(renderer, pet);
  }
  if (present) renderer.presentBuffer();
  renderer.drawOverlay();
}

/** Hide the care bar behind a tall menu or the backup bar, where only the icons' edges would show. */
function coversCareBar(renderer: CanvasRenderer, pet: VPet, screens: DeviceScreens): boolean {
  if (!MENU_SCREENS.has(pet.screen) || renderer.menuSlide < 1) return reviveBackupBar(pet) !== null;
  const top = screens[pet.screen]?.bounds?.(renderer.bufferCanvas, pet).y ?? 0;
  const icon = iconSlotRect(0, renderer.bufferCanvas, renderer.iconLayoutSize);
  return top < icon.y + icon.h;
}

/** Returns the background's URL, or null while it loads and the previous one is drawn instead. */
function drawScene(renderer: CanvasRenderer, pet: VPet): string | null {
  const { ctx, assets } = renderer;
  const path = chooseSceneBackground(pet, renderer.backgroundThemes.selected.backgrounds);
  const url = path ? assets.getAssetPath(`assets/${path}`) : "";
  const image = url ? assets.imageAt(url) : null;
  const isLoading = assets.isLoading(url);
  if (!isLoading) renderer.scene = image;
  if (renderer.scene) ctx.drawImage(renderer.scene, 0, 0, ctx.canvas.width, ctx.canvas.height);
  if (url !== renderer.sceneUrl) {
    renderer.sceneUrl = url;
    setDataAttribute(renderer, "gameplayBackground", withoutLeadingSlashes(decodeAssetPath(url)));
  }
  return isLoading ? null : url;
}

/** Read by the page and the home-screen widget. Skips the write if the value is unchanged. */
function setDataAttribute({ gameCanvas }: CanvasRenderer, name: string, value: string): void {
  if (gameCanvas.dataset[name] !== value) gameCanvas.dataset[name] = value;
}

/** Advances the slide: in for an open menu, out for a closed one. */
export function stepMenuSlide(
  renderer: Pick<CanvasRenderer, "activeMenuScreen" | "menuSlide" | "lastDrawAtMs">,
  screen: VPet["screen"],
  monotonicNow: number,
): void {
  if (!keepsActiveMenuScreen(screen, renderer.activeMenuScreen)) {
    renderer.menuSlide = 0;
    renderer.activeMenuScreen = null;
  }
  const { lastDrawAtMs } = renderer;
  const seconds =
    lastDrawAtMs === null
      ? FIRST_STEP_SECONDS
      : clamp((monotonicNow - lastDrawAtMs) / 1000, MIN_STEP_SECONDS, MAX_STEP_SECONDS);
  renderer.lastDrawAtMs = monotonicNow;
  const isMenu = MENU_SCREENS.has(screen);
  if (isMenu) renderer.activeMenuScreen = screen;
  const step = (isMenu ? 1 : -1) * SLIDES_PER_SECOND * seconds;
  renderer.menuSlide = clamp(renderer.menuSlide + step, 0, 1);
}

/** Returns the menu's downward offset, with a cubic ease-out. */
export function menuOffset(slide: number, height: number): number {
  return Math.floor(height * (1 - slide) ** 3);
}
