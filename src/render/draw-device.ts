import { lightsEffect } from "../core/clock/lights";
import type { VPet } from "../core/vpet";
import { decodeAssetPath, withoutLeadingSlashes } from "../shared/addresses";
import { clamp } from "../shared/numbers";
import type { CanvasRenderer } from "./canvas-renderer";
import type { DeviceScreen, DeviceScreens } from "./device-screen";
import { drawLightsEffect } from "./scene/lights-effect";
import { chooseSceneBackground } from "./scene/scene-background";
import { keepsActiveMenuScreen, MENU_SCREENS, menuSlidesFromBottom, screenShowsIconBar } from "./screen-sets";
import { reviveBackupBar } from "./touch/creature-taps";
import { drawIcons, iconSlot } from "./widgets/care-bar";

/** A popup over the screens; its owner knows when it is open. */
export interface DevicePopup extends DeviceScreen {
  isOpen(pet: VPet): boolean;
  /** Hears every key while the popup is open. */
  key?(key: string, pet: VPet, renderer: CanvasRenderer): void;
}

/** Everything a device can show. */
export interface DeviceContent {
  screens: DeviceScreens;
  /** Lowest first. */
  popups: readonly DevicePopup[];
}

export interface FrameOptions {
  /** Place of the care bar that the keys have selected; -1 for none. */
  menuIndex?: number;
  /** False when more is to be drawn into the buffer before it goes to the page. */
  present?: boolean;
}

const SLIDES_PER_SECOND = 5;
const FIRST_STEP_SECONDS = 1 / 60;
const SHORTEST_STEP_SECONDS = 1 / 240;
const LONGEST_STEP_SECONDS = 0.1;

/** Draws the creature's device: the scene, the care bar, the screen, a sliding menu, the fade and the popups. */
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
  tellPage(renderer, "sceneLightEffect", effect);
  if (!pet.isEvolving && screenShowsIconBar(pet.screen)) {
    drawLightsEffect(ctx, width, height, effect);
    if (!coversCareBar(renderer, pet, screens)) {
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
  for (const popup of popups) {
    if (popup.isOpen(pet)) popup.draw(renderer, pet);
  }
  if (present) renderer.presentBuffer();
  renderer.drawOverlay();
}

/** A high menu that has come to rest would leave the icons' edges in sight, as a dead creature's backups do. */
function coversCareBar(renderer: CanvasRenderer, pet: VPet, screens: DeviceScreens): boolean {
  if (!MENU_SCREENS.has(pet.screen) || renderer.menuSlide < 1) return reviveBackupBar(pet) !== null;
  const top = screens[pet.screen]?.bounds?.(renderer.bufferCanvas, pet).y ?? 0;
  const icon = iconSlot(0, renderer.bufferCanvas, renderer.iconLayoutSize);
  return top < icon.y + icon.h;
}

/** Answers the scene's address; null while it is loading, when the last one stands in for it. */
function drawScene(renderer: CanvasRenderer, pet: VPet): string | null {
  const { ctx, assets } = renderer;
  const path = chooseSceneBackground(pet, renderer.backgroundThemes.selected.backgrounds);
  const url = path ? assets.getAssetPath(`assets/${path}`) : "";
  const picture = url ? assets.pictureAt(url) : null;
  const isOnItsWay = assets.isOnItsWay(url);
  if (!isOnItsWay) renderer.scene = picture;
  if (renderer.scene) ctx.drawImage(renderer.scene, 0, 0, ctx.canvas.width, ctx.canvas.height);
  if (url !== renderer.sceneUrl) {
    renderer.sceneUrl = url;
    tellPage(renderer, "gameplayBackground", withoutLeadingSlashes(decodeAssetPath(url)));
  }
  return isOnItsWay ? null : url;
}

/** The page and the home-screen widget read these; an unchanged attribute is left alone. */
function tellPage({ gameCanvas }: CanvasRenderer, name: string, value: string): void {
  if (gameCanvas.dataset[name] !== value) gameCanvas.dataset[name] = value;
}

/** Moves the open menu further in, or the one that was left further out. */
export function stepMenuSlide(
  renderer: Pick<CanvasRenderer, "activeMenuScreen" | "menuSlide" | "lastDrawAtMs">,
  screen: VPet["screen"],
  nowMs: number,
): void {
  if (!keepsActiveMenuScreen(screen, renderer.activeMenuScreen)) {
    renderer.menuSlide = 0;
    renderer.activeMenuScreen = null;
  }
  const { lastDrawAtMs } = renderer;
  const seconds =
    lastDrawAtMs === null
      ? FIRST_STEP_SECONDS
      : clamp((nowMs - lastDrawAtMs) / 1000, SHORTEST_STEP_SECONDS, LONGEST_STEP_SECONDS);
  renderer.lastDrawAtMs = nowMs;
  const isMenu = MENU_SCREENS.has(screen);
  if (isMenu) renderer.activeMenuScreen = screen;
  const step = (isMenu ? 1 : -1) * SLIDES_PER_SECOND * seconds;
  renderer.menuSlide = clamp(renderer.menuSlide + step, 0, 1);
}

/** How far below its place a menu is drawn; it comes in fast and settles. */
export function menuOffset(slide: number, height: number): number {
  return Math.floor(height * (1 - slide) ** 3);
}
