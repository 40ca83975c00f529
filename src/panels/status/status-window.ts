import { showRollPresentation } from "../../core/device-lines/daily-roll";
import type { VPet } from "../../core/vpet";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { DeviceScreen, MenuHitResult } from "../../render/device-screen";
import { hitIndex, pressed } from "../../render/menu-actions";
import { drawBox, strokePixelRoundedRect } from "../../render/pixel-shapes";
import { TAB_ICONS } from "../../render/preload";
import { clipped } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { hitsCloseBox } from "../../render/widgets/close-button";
import { drawTitledPanel } from "../../render/widgets/menu-controls";
import { drawScrollbar } from "../../render/widgets/scrolling";
import { clamp } from "../../shared/numbers";
import { insideRect, type LayoutRect } from "../../shared/rects";
import { albumPage, albumScrollOf } from "./album-page";
import { evolutionPage } from "./evolution-page";
import { SCROLLBAR_COLUMN, statusWindowLayout } from "./layout";
import { overviewPage } from "./overview-page";
import type { PageView, StatusPage } from "./status-page";
import { vitalsPage } from "./vitals-page";

/** Indexed by the pet's `menuPage`. */
const PAGES: readonly StatusPage[] = [overviewPage, vitalsPage, evolutionPage, albumPage];
export const ALBUM_PAGE = PAGES.indexOf(albumPage);

/** The pet's details, in four tabs. */
export const statusWindow: DeviceScreen = {
  draw: drawStatusWindow,

  speak: (pet, renderer) => pageOf(pet).speak(pet, renderer),

  hit(point, pet, renderer) {
    const { panel, close, tabs, view } = statusWindowLayout(point);
    const { x, y } = point;
    if (!insideRect(panel, x, y)) return null;
    if (hitsCloseBox(close, point)) return "CLOSE";
    const tab = tabs.findIndex((rect) => insideRect(rect, x, y));
    if (tab >= 0) return `TAB_${tab}`;
    const page = pageOf(pet);
    if (!page.hit || !insideRect(view, x, y)) return null;
    return page.hit(point, pet, renderer, placePage(renderer, pet, page, view));
  },

  act(hit, pet) {
    if (hit.startsWith("TAB_")) {
      pet.menuPage = hitIndex(hit);
      return { handled: true, shouldSave: false, resetStatusScroll: true };
    }
    if (hit.startsWith("EVOLUTION_PROFILE:")) return openProfile(hit);
    switch (hit) {
      case "CARE_MISTAKES_CLEAR":
        return { handled: true, shouldSave: false, sound: "Cursor", economyAction: hit };
      case "GILOV_WUBO_DAILY":
        return pressed(pet, () => showRollPresentation(pet, "daily", "STATUS"));
      case "GILOV_WUBO_QUEST":
        return pressed(pet, () => showRollPresentation(pet, "quest", "STATUS"));
      case "EVOLUTION_MANUAL_TRIGGER":
        return pressed(pet, () => pet.requestManualEvolution());
      default:
        return null;
    }
  },

  scroll(pixels, pet, renderer) {
    const { view } = statusWindowLayout(renderer.bufferCanvas);
    const { maxScroll } = placePage(renderer, pet, pageOf(pet), view);
    const before = renderer.evolveScrollY;
    renderer.evolveScrollY = clamp(before + pixels, 0, maxScroll);
    return renderer.evolveScrollY !== before;
  },

  touchScrollScale: (pet) => pageOf(pet).touchScrollScale ?? 1,

  bounds: (size) => statusWindowLayout(size).panel,
};

/** Switches to the album tab and scrolls to a species. */
export function openAlbumAt(name: string, pet: VPet, renderer: CanvasRenderer): void {
  const { view } = statusWindowLayout(renderer.bufferCanvas);
  pet.menuPage = ALBUM_PAGE;
  renderer.evolveScrollY = albumScrollOf(pet, name, view.w - SCROLLBAR_COLUMN);
}

function pageOf(pet: VPet): StatusPage {
  return PAGES[pet.menuPage] ?? overviewPage;
}

function openProfile(hit: string): MenuHitResult {
  const [, rosterId = "", name = ""] = hit.split(":").map(decodeURIComponent);
  return { handled: true, shouldSave: false, sound: "Cursor", fieldGuideProfile: { rosterId, name } };
}

/** A page's viewport and scroll range. */
interface PlacedPage extends PageView {
  height: number;
  maxScroll: number;
}

/** Also clamps the scroll offset, in case the page shrank. A page that fits gets the scrollbar's column too. */
function placePage(renderer: CanvasRenderer, pet: VPet, page: StatusPage, view: LayoutRect): PlacedPage {
  const narrow = { ...view, w: view.w - SCROLLBAR_COLUMN };
  const height = page.height(renderer, pet, narrow);
  const maxScroll = Math.max(0, height - view.h);
  renderer.evolveScrollY = clamp(renderer.evolveScrollY, 0, maxScroll);
  const top = view.y - Math.floor(renderer.evolveScrollY);
  return { ...(maxScroll > 0 ? narrow : view), top, height, maxScroll };
}

function drawStatusWindow(renderer: CanvasRenderer, pet: VPet): void {
  const { ctx } = renderer;
  const { panel, content, tabs, view } = statusWindowLayout(renderer.bufferCanvas);
  drawTitledPanel(renderer, panel, "STATUS");
  strokePixelRoundedRect(ctx, content.x, content.y, content.w, content.h, 2, THEME.border);
  tabs.forEach((tab, index) => {
    drawTab(renderer, tab, index, index === pet.menuPage);
  });

  const page = pageOf(pet);
  const placed = placePage(renderer, pet, page, view);
  clipped(ctx, placed, () => page.draw(renderer, pet, placed));
  drawScrollbar(renderer, {
    x: view.x + view.w - SCROLLBAR_COLUMN + 1,
    y: view.y + 1,
    height: view.h - 2,
    scrollY: renderer.evolveScrollY,
    maxScroll: placed.maxScroll,
    viewportHeight: view.h,
    totalHeight: placed.height,
  });
}

const TAB_ICON_SIZE = 16;

/** The open tab merges with its page; the others sit lower. */
function drawTab(renderer: CanvasRenderer, tab: LayoutRect, index: number, isOpen: boolean): void {
  const { ctx, hoverMenuHint } = renderer;
  const isHovered = !isOpen && hoverMenuHint === `TAB_${index}`;
  const { x, w } = tab;
  const [y, h] = isOpen ? [tab.y, tab.h + 2] : [tab.y + 2, tab.h - 2];
  clipped(ctx, { x, y, w, h: isOpen ? tab.h + 1 : h }, () => {
    const fill = isOpen ? THEME.bg : isHovered ? "#dff7ff" : "#eceff1";
    drawBox(ctx, { x, y, w, h: h + 2 }, 2, fill, isHovered ? THEME.accent : THEME.border);
  });
  const icon = renderer.image(`assets/common/${TAB_ICONS[index]}`);
  if (!icon) return;
  ctx.globalAlpha = isOpen || isHovered ? 1 : 0.6;
  clipped(ctx, { x, y, w, h }, () => {
    ctx.drawImage(
      icon,
      x + Math.floor((w - TAB_ICON_SIZE) / 2),
      y + (isOpen ? 1 : 0),
      TAB_ICON_SIZE,
      TAB_ICON_SIZE,
    );
  });
  ctx.globalAlpha = 1;
}
