/*
 * Holds the geometry of the storage screen and the rules of its scrolling. Rectangles of slots are
 * in grid coordinates, counted from the first row, and callers add the start and subtract the
 * scroll. `scrollY` is the target that input changes, while `visualScrollY` is the drawn position
 * that follows it, so the easing has to run once per frame until the two meet.
 */
import { headerCloseBox } from "../../render/widgets/close-button";
import { HEADER_HEIGHT } from "../../render/widgets/menu-layouts";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";
import { type StorageState, storageSlotCount } from "./storage-state";

const COLUMNS = 3;
const CELL = { w: 32, h: 40 };
const EXPAND = { gap: 4, h: 12, below: 28 };
const EASING = 0.42;
const SNAP_PIXELS = 0.5;

export type StorageLayout = ReturnType<typeof storageGridLayout>;

export function storageGridLayout({ width, height }: { width: number; height: number }) {
  // Spare width is shared by two gaps and two margins: at width 120, 24 pixels are left and each
  // gap is 6. A screen narrower than the columns gets gap 0.
  const gap = Math.max(0, Math.floor((width - COLUMNS * CELL.w) / 4));
  // The three sheet buttons are 11 high and start 13 apart, which leaves 2 pixels between them.
  const sheetButton = (y: number): LayoutRect => ({ x: 16, y, w: width - 32, h: 11 });
  return {
    width,
    gap,
    startX: Math.floor((width - (COLUMNS * CELL.w + 2 * gap)) / 2) - 1,
    startY: HEADER_HEIGHT + 1,
    gridClip: { x: 0, y: HEADER_HEIGHT, w: width, h: height - HEADER_HEIGHT - 1 },
    close: headerCloseBox(width),
    upgrade: { x: width - 27, y: 2, w: 14, h: 10 },
    confirmation: {
      panel: { x: 4, y: 25, w: width - 8, h: 54 },
      no: { x: 17, y: 59, w: 29, h: 13 },
      yes: { x: 50, y: 59, w: 29, h: 13 },
    },
    actionPanel: { x: 4, y: 14, w: width - 8, h: 73 },
    actionClose: { x: width - 19, y: 28, w: 8, h: 8 },
    actionKinvex: sheetButton(46),
    actionWake: sheetButton(59),
    actionRelease: sheetButton(72),
  };
}

/** A slot or, after the last one, the EXPAND button. `y` counts from the first row. */
export function storageItemRect(state: StorageState, layout: StorageLayout, index: number): LayoutRect {
  const slots = storageSlotCount(state);
  if (index >= slots) {
    // Placed under the last row, even a partly filled one: 7 slots need 3 rows, so y is 3 * 40 + 4
    // = 124.
    return { x: 8, y: Math.ceil(slots / COLUMNS) * CELL.h + EXPAND.gap, w: layout.width - 16, h: EXPAND.h };
  }
  const x = layout.startX + (index % COLUMNS) * (CELL.w + layout.gap);
  return { x, y: Math.floor(index / COLUMNS) * CELL.h, ...CELL };
}

export function storageContentHeight(state: StorageState, layout: StorageLayout): number {
  // Adds room below the EXPAND button: for 7 slots, 124 + 12 + 28 = 164.
  return storageItemRect(state, layout, storageSlotCount(state)).y + EXPAND.h + EXPAND.below;
}

export function storageMaxScroll(state: StorageState, layout: StorageLayout): number {
  // Zero when the content fits, so a short grid does not scroll.
  return Math.max(0, storageContentHeight(state, layout) - layout.gridClip.h);
}

export function canScrollStorage({ isListed, loading, confirm, shop }: StorageState): boolean {
  return isListed && !loading && !confirm && !shop;
}

/** Returns whether the grid moved. `immediate` skips the easing, for drags. */
export function scrollStorage(state: StorageState, layout: StorageLayout, delta: number, immediate = false) {
  if (!canScrollStorage(state)) return false;
  const before = state.scrollY;
  state.scrollY = clamp(before + delta, 0, storageMaxScroll(state, layout));
  // Without this a drag would trail behind the finger, as the drawn position eases towards the
  // target.
  if (immediate) state.visualScrollY = state.scrollY;
  return state.scrollY !== before;
}

export function selectStorageItem(state: StorageState, layout: StorageLayout, index: number): void {
  state.selectedIndex = clamp(index, 0, storageSlotCount(state));
  const { y, h } = storageItemRect(state, layout, state.selectedIndex);
  // Scrolls just far enough to show the item whole. With a clip 100 high and an item from 120 to
  // 160, a scroll of 0 becomes 60, and one of 200 becomes 120. Anything between stays as it is.
  const visible = clamp(state.scrollY, y + h - layout.gridClip.h, y);
  state.scrollY = clamp(visible, 0, storageMaxScroll(state, layout));
}

/** Moves the drawn scroll one frame towards its target. */
export function easeStorageScroll(state: StorageState): void {
  // A distance of 10 moves the grid by 4.2 and leaves 5.8. Such steps shrink without quite
  // arriving, so the last half pixel is jumped.
  const distance = state.scrollY - state.visualScrollY;
  state.visualScrollY =
    Math.abs(distance) <= SNAP_PIXELS ? state.scrollY : state.visualScrollY + distance * EASING;
}
