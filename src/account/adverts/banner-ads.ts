/*
 * Decides which banner each placement shows and when a new one is loaded, while the slots handle
 * the frames. Dialogs, resizing, focus, visibility, body classes and settled slots all lead to
 * sync, which compares the wanted format with the loaded one and so can run at any time.
 * Navigation is kept as a pending flag until the game banner may be replaced.
 */
import "./adverts.css";
import type { CloudClient } from "../../cloud/client/cloud-client";
import {
  BANNER_FORMATS,
  type BannerAdConfig,
  type BannerFormat,
  type BannerPlacement,
  SLOT_ORIGIN_PATTERN,
} from "../../data/adverts";
import { errorMessage } from "../../shared/errors";
import type { Logger } from "../../shared/logger";
import { type BannerSlot, createBannerSlot } from "./banner-slot";

const DEFAULT_BREAKPOINT = 760;
const RESIZE_SETTLE_MS = 120;
const NAVIGATION_REFRESH_MS = 15_000;
const AD_FREE_PAGES = ["local-hobrenn-preview", "quenor-pip-window"];
const RAIL_IDS = { game: "game-banner-ad", reward: "daily-reward-banner-ad", spin: "prize-wheel-banner-ad" };

/** The open dialog that has room for a banner. */
export interface DialogBanner {
  placement: Exclude<BannerPlacement, "game">;
  host: HTMLElement;
}

export interface BannerAdDeps {
  cloudClient: Pick<CloudClient, "isAuthenticated" | "recordAdImpression">;
  config: BannerAdConfig;
  /** The bottom rail has appeared, gone or changed its height. */
  onLayoutChange(): void;
  now(): number;
  logger: Logger;
}

export type BannerAdManager = ReturnType<typeof createBannerAdManager>;

/** Shows a banner at the bottom of the page and one in an open reward dialog. Nothing shows before the first `setDialog`. */
export function createBannerAdManager({ cloudClient, config, onLayoutChange, now, logger }: BannerAdDeps) {
  const { body } = document;
  const { slotOrigin: origin = "", breakpoint = DEFAULT_BREAKPOINT } = config;
  // A separate origin gets allow-same-origin in the sandbox, so the page's own must not count as
  // one. location.origin is in lower case, hence the conversion. The slots read this when they are
  // created, so it has to come first.
  const isSeparate = SLOT_ORIGIN_PATTERN.test(origin) && origin.toLowerCase() !== location.origin;
  const slots = { game: createSlot("game"), reward: createSlot("reward"), spin: createSlot("spin") };
  let dialog: DialogBanner | null = null;
  let adsRemoved = false;
  let reservedFormat: BannerFormat | null = null;
  let lastKey = "";
  let isNavigationPending = false;
  let navigationTimer: ReturnType<typeof setTimeout> | undefined;
  let resizeTimer: ReturnType<typeof setTimeout> | undefined;
  body.append(slots.game.rail);

  function createSlot(placement: BannerPlacement): BannerSlot {
    const rail = document.createElement("aside");
    Object.assign(rail, { id: RAIL_IDS[placement], className: "banner-ad", hidden: true });
    return createBannerSlot({
      placement,
      rail,
      slotOrigin: isSeparate ? origin.toLowerCase() : "",
      onSettled: sync,
      onImpression(impression) {
        if (!cloudClient.isAuthenticated()) return;
        cloudClient
          .recordAdImpression(impression)
          .catch((error) =>
            logger.warn(`Advertisement impression could not be recorded: ${errorMessage(error)}`),
          );
      },
      now,
    });
  }

  /** What the placement should show now, if anything. */
  function dueUnit(placement: BannerPlacement) {
    const format: BannerFormat = window.innerWidth <= breakpoint ? "mobile" : "desktop";
    const unit = config.placements?.[placement]?.formats[format];
    const isAllowed = !adsRemoved && !AD_FREE_PAGES.some((name) => body.classList.contains(name));
    const isWanted = placement === "game" || placement === dialog?.placement;
    return isAllowed && isWanted && unit?.available ? { format, unit } : null;
  }

  // Loads a unit only if the due format differs from the slot's. An empty slot keeps its format,
  // so repeated syncs do not ask again; reset clears it, so a reopened dialog gets a new unit.
  function syncPlacement(placement: BannerPlacement): void {
    const [slot, due] = [slots[placement], dueUnit(placement)];
    if (!due) slot.reset();
    else if (slot.format !== due.format) {
      // A changed format does not wait for the 15 seconds, and the new game banner also serves a
      // navigation that was pending.
      slot.load(due.format, due.unit);
      if (placement === "game") isNavigationPending = false;
    }
    // An empty game banner keeps its place, so that the page does not jump.
    slot.rail.hidden = !due || (slot.state === "empty" && placement !== "game");
    if (placement === "game") reserveRail(due?.format ?? null, due?.unit.height ?? 0);
    else if (slot.rail.parentElement) slot.rail.parentElement.hidden = slot.rail.hidden;
  }

  function reserveRail(format: BannerFormat | null, height: number): void {
    // Changing the body's classes makes the observer call sync again. This return ends that second
    // pass, so onLayoutChange runs once for each change.
    if (format === reservedFormat) return;
    reservedFormat = format;
    body.classList.toggle("game-banner-ad-reserved", format !== null);
    for (const name of BANNER_FORMATS) body.classList.toggle(`game-banner-ad-${name}`, format === name);
    body.style.setProperty("--game-ad-height", `${height}px`);
    onLayoutChange();
  }

  function refreshForNavigation(): void {
    clearTimeout(navigationTimer);
    const [slot, due] = [slots.game, dueUnit("game")];
    // The flag stays set on these returns. A loading slot calls sync when it settles, and a hidden
    // page when it becomes visible; both lead back here.
    if (!isNavigationPending || !due || document.hidden || slot.state === "loading") return;
    if (slot.state !== "empty" && !isMostlyVisible(slot.rail)) return;
    // Counted from the start of the last unit: if that was 22,000 and it is 25,000 now, 12,000 ms
    // remain. The timer then checks all conditions again.
    const waitMs = slot.lastUnitStartedAt + NAVIGATION_REFRESH_MS - now();
    if (waitMs > 0) navigationTimer = setTimeout(refreshForNavigation, waitMs);
    else {
      isNavigationPending = false;
      slot.load(due.format, due.unit);
    }
  }

  function sync(): void {
    for (const placement of Object.keys(slots) as BannerPlacement[]) syncPlacement(placement);
    refreshForNavigation();
  }

  window.addEventListener("message", (event) => {
    for (const slot of Object.values(slots)) slot.receive(event);
  });
  window.addEventListener("resize", () => {
    clearTimeout(resizeTimer);
    resizeTimer = setTimeout(sync, RESIZE_SETTLE_MS);
  });
  window.addEventListener("focus", sync);
  document.addEventListener("visibilitychange", sync);
  // Notices when a class of AD_FREE_PAGES comes or goes, which hides or brings back the banners.
  new MutationObserver(sync).observe(body, { attributeFilter: ["class"] });

  return {
    gameRail: slots.game.rail,

    setAdsRemoved(isRemoved: boolean): void {
      if (isRemoved === adsRemoved) return;
      adsRemoved = isRemoved;
      body.classList.toggle("ads-removed", isRemoved);
      sync();
    },

    setDialog(next: DialogBanner | null): void {
      dialog = next;
      // The rail moves before sync, which shows or hides its parent along with it. After null it
      // stays in the old host, and sync hides both.
      next?.host.append(slots[next.placement].rail);
      sync();
    },

    /** A key that differs from the last one renews the game banner, at most once every 15 seconds. */
    notifyNavigation(key: string): void {
      if (adsRemoved || key === lastKey) return;
      isNavigationPending = lastKey !== "";
      lastKey = key;
      refreshForNavigation();
    },
  };
}

/**
 * Whether at least half of the area lies within the window. Of 320 by 50 px, 25 rows are enough:
 * 320 * 25 = 8000 of 16,000. An element without an area does not count.
 */
function isMostlyVisible(element: HTMLElement): boolean {
  const { left, right, top, bottom, width, height } = element.getBoundingClientRect();
  // An element beyond the window would give a negative length, and two of those a positive area.
  const visibleWidth = Math.max(0, Math.min(right, window.innerWidth) - Math.max(left, 0));
  const visibleHeight = Math.max(0, Math.min(bottom, window.innerHeight) - Math.max(top, 0));
  return width * height > 0 && visibleWidth * visibleHeight >= (width * height) / 2;
}
