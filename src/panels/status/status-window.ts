/*
 * Runs the tabbed status window: it picks the open page from the pet's menu page, places it in the
 * viewport and passes on drawing, taps, keys and scrolling. While the page has a cover open, the
 * cover gets the input first and is drawn over the page. Drawing and input share one placement
 * step, which measures the page, clamps the scroll offset kept on the renderer and returns where
 * the content starts. The tabs share that offset, so changing tabs asks the caller to reset it.
 */
import { showRollPresentation } from "../../core/device-lines/daily-roll";
import type { VPet } from "../../core/vpet";
import { STATUS_PAGES, type StatusPageName } from "../../data/status-pages";
import type { CanvasRenderer } from "../../render/canvas-renderer";
import type { DeviceScreen, MenuHitResult } from "../../render/device-screen";
import type { MenuHitId } from "../../render/hits";
import { hitIndex, pressed } from "../../render/menu-actions";
import { drawBox, strokePixelRoundedRect } from "../../render/pixel-shapes";
import { clipped } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { hitsCloseBox } from "../../render/widgets/close-button";
import { drawTitledPanel } from "../../render/widgets/menu-controls";
import { drawScrollbar } from "../../render/widgets/scrolling";
import { clamp } from "../../shared/numbers";
import { insideRect, type LayoutRect } from "../../shared/rects";
import { evolutionPage } from "./evolution-page";
import { SCROLLBAR_COLUMN, statusWindowLayout } from "./layout";
import { overviewPage } from "./overview-page";
import type { FeaturePages, PageView, StatusPage } from "./status-page";
import { vitalsPage } from "./vitals-page";

/**
 * Its height of 0 leaves nothing to scroll until the real page is there.
 */
const LOADING_PAGE: StatusPage = { height: () => 0, draw() {}, speak: () => "Loading" };

/** The pet's details, in a tab each. */
export function createStatusWindow(featurePages: FeaturePages): DeviceScreen {
  // Pages are looked up on each call, so the album replaces its loading page as soon as the
  // feature returns one.
  const pages: Record<StatusPageName, () => StatusPage> = {
    care: () => overviewPage,
    vitals: () => vitalsPage,
    evolution: () => evolutionPage,
    album: () => featurePages.fieldGuide?.() ?? LOADING_PAGE,
  };
  // A menu page outside the list falls back to care.
  const pageOf = ({ menuPage }: VPet) => pages[STATUS_PAGES[menuPage] ?? "care"]();
  const coverOf = (pet: VPet) => pageOf(pet).cover?.();

  return {
    draw(renderer, pet) {
      drawStatusWindow(renderer, pet, pageOf(pet));
      coverOf(pet)?.draw(renderer, pet);
    },

    section: coverOf,

    speak: (pet, renderer) => coverOf(pet)?.speak?.(pet, renderer) ?? pageOf(pet).speak(pet, renderer),

    hit(point, pet, renderer) {
      const cover = coverOf(pet);
      // A miss on the cover ends here, so the tabs and close box beneath it can't be hit.
      if (cover) return cover.hit?.(point, pet, renderer) ?? null;
      const { panel, close, tabs, view } = statusWindowLayout(point);
      const { x, y } = point;
      if (!insideRect(panel, x, y)) return null;
      if (hitsCloseBox(close, point)) return "CLOSE";
      const tab = tabs.findIndex((rect) => insideRect(rect, x, y));
      if (tab >= 0) return `TAB_${tab}`;
      const page = pageOf(pet);
      // Content scrolled out of the viewport must not react, so the point is checked before the
      // page sees it.
      if (!page.hit || !insideRect(view, x, y)) return null;
      return page.hit(point, pet, renderer, placePage(renderer, pet, page));
    },

    // The cover or page answers first; null passes the hit on to the window's own actions, which
    // handle the tabs and shared buttons.
    act: (hit, pet, renderer) => (coverOf(pet) ?? pageOf(pet)).act?.(hit, pet, renderer) ?? act(hit, pet),

    pressKey(key, pet, renderer) {
      const cover = coverOf(pet);
      if (cover) return cover.pressKey?.(key, pet, renderer) ?? false;
      const page = pageOf(pet);
      return page.pressKey?.(key, pet, renderer, placePage(renderer, pet, page)) ?? false;
    },

    scroll(pixels, pet, renderer) {
      const cover = coverOf(pet);
      if (cover) {
        cover.scroll?.(pixels, pet, renderer);
        return true;
      }
      // Placement clamps the old offset before the movement is added. With a range of 45 and an
      // offset of 40, 10 more pixels stop at 45.
      const { maxScroll } = placePage(renderer, pet, pageOf(pet));
      renderer.evolveScrollY = clamp(renderer.evolveScrollY + pixels, 0, maxScroll);
      return maxScroll > 0;
    },

    touchScrollScale: (pet) => pageOf(pet).touchScrollScale ?? 1,

    bounds: (size) => statusWindowLayout(size).panel,
  };
}

function act(hit: MenuHitId, pet: VPet): MenuHitResult | null {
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
}

function openProfile(hit: string): MenuHitResult {
  // Splits before decoding, so an escaped colon inside a name stays part of it.
  const [, rosterId = "", name = ""] = hit.split(":").map(decodeURIComponent);
  return { handled: true, shouldSave: false, sound: "Cursor", fieldGuideProfile: { rosterId, name } };
}

/** A page's viewport and scroll range. */
interface PlacedPage extends PageView {
  height: number;
  maxScroll: number;
}

/** Also clamps the scroll offset, in case the page shrank. A page that fits gets the scrollbar's column too. */
function placePage(renderer: CanvasRenderer, pet: VPet, page: StatusPage): PlacedPage {
  const { view } = statusWindowLayout(renderer.bufferCanvas);
  const narrow = { ...view, w: view.w - SCROLLBAR_COLUMN };
  // Measured at the narrow width in either case, so showing the scrollbar can't change the height
  // that called for it. A height of 100 in a viewport of 55 gives a range of 45.
  const height = page.height(renderer, pet, narrow);
  const maxScroll = Math.max(0, height - view.h);
  const cover = page.cover?.();
  // Under an open cover the shared offset is left alone, and the page below stays at the offset
  // the cover holds for it.
  if (!cover) renderer.evolveScrollY = clamp(renderer.evolveScrollY, 0, maxScroll);
  const top = view.y - Math.floor(cover?.pageScrollY ?? renderer.evolveScrollY);
  return { ...(maxScroll > 0 ? narrow : view), top, height, maxScroll };
}

function drawStatusWindow(renderer: CanvasRenderer, pet: VPet, page: StatusPage): void {
  const { ctx } = renderer;
  const { panel, content, tabs, view } = statusWindowLayout(renderer.bufferCanvas);
  drawTitledPanel(renderer, panel, "STATUS");
  strokePixelRoundedRect(ctx, content.x, content.y, content.w, content.h, 2, THEME.border);
  tabs.forEach((tab, index) => {
    drawTab(renderer, tab, index, index === pet.menuPage);
  });

  const placed = placePage(renderer, pet, page);
  // The scrollbar leaves the first pixel of its column free, and the frames of the guide's tiles reach into it.
  clipped(ctx, { ...view, w: Math.min(view.w, placed.w + 1) }, () => page.draw(renderer, pet, placed));
  // The offset is read back from the placed top, so the bar matches the page even under a cover.
  drawScrollbar(renderer, {
    x: view.x + view.w - SCROLLBAR_COLUMN + 1,
    y: view.y + 1,
    height: view.h - 2,
    scrollY: view.y - placed.top,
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
  // For a tab at y 17 with height 16, an open one spans 17 to 35 and a closed one 19 to 33. The
  // open tab's clip ends at 34, so it paints over the content's border row at 33, and the box's
  // own bottom edge is cut off.
  const [y, h] = isOpen ? [tab.y, tab.h + 2] : [tab.y + 2, tab.h - 2];
  clipped(ctx, { x, y, w, h: isOpen ? tab.h + 1 : h }, () => {
    const fill = isOpen ? THEME.bg : isHovered ? "#dff7ff" : "#eceff1";
    drawBox(ctx, { x, y, w, h: h + 2 }, 2, fill, isHovered ? THEME.accent : THEME.border);
  });
  const icon = renderer.image(`assets/common/tab_${STATUS_PAGES[index]}.png`);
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
  // Restores full opacity; otherwise whatever is drawn after a dimmed icon would be faint too.
  ctx.globalAlpha = 1;
}
