/*
 * Works out where the parts of the settings panel lie for a canvas size, an item count and a
 * scroll offset, and which part a point falls on. Drawing and hit testing share the one layout, so
 * what is painted and what responds stay aligned. The functions here change no state; the scroll
 * offsets they return are for the caller to store.
 */
import type { ScreenPoint } from "../../render/device-screen";
import type { CanvasSize } from "../../render/view-modes";
import { headerCloseBox, hitsCloseBox } from "../../render/widgets/close-button";
import { clamp } from "../../shared/numbers";
import { insideRect, type LayoutRect } from "../../shared/rects";
import { type ConfirmAnswer, hitConfirmation } from "../overlays/confirmation";
import type { CategoryKey, RowKey } from "./categories";

export interface SettingsState {
  /** Null on the category list. */
  activeCategory: CategoryKey | null;
  /**
   * Index into the list now showing, be it the categories or the rows of one category.
   */
  selectedIndex: number;
  scrollY: number;
  /** The row whose question is showing. */
  confirm: RowKey | null;
  /** Why the last change failed. */
  error: string;
  hoverHit: SettingsHit | null;
}

export type SettingsHit =
  { type: "back" | "settings-back" | ConfirmAnswer } | { type: "item"; index: number; direction: 1 | -1 };

export type SettingsLayout = ReturnType<typeof settingsLayout>;

const ROW_HEIGHT = 18;
const ROW_PITCH = 20;

export function settingsLayout({ width, height }: CanvasSize, itemCount: number, scroll: number) {
  const list = { x: 5, y: 29, w: Math.max(1, width - 14), h: Math.max(ROW_HEIGHT, height - 33) };
  // There is no gap after the last row. Nine items take 9 * 20 - 2 = 178 pixels, so a 63-pixel
  // list can scroll by 115. For no items the sum is -2, which is raised to 0.
  const contentHeight = Math.max(0, itemCount * ROW_PITCH - (ROW_PITCH - ROW_HEIGHT));
  const maxScroll = Math.max(0, contentHeight - list.h);
  const scrollY = clamp(scroll, 0, maxScroll);
  return {
    close: headerCloseBox(width),
    categoryBack: { x: 5, y: 15, w: 25, h: 10 },
    categoryTitle: { x: 34, y: 18, w: Math.max(1, width - 39), h: 6 },
    list,
    rows: Array.from(
      { length: itemCount },
      (_, index): LayoutRect => ({
        ...list,
        y: list.y + index * ROW_PITCH - Math.round(scrollY),
        h: ROW_HEIGHT,
      }),
    ),
    confirmation: {
      panel: { x: 8, y: 25, w: width - 16, h: 48 },
      no: { x: 21, y: 58, w: 22, h: 11 },
      yes: { x: 53, y: 58, w: 24, h: 11 },
    },
    contentHeight,
    maxScroll,
    scrollY,
  };
}

/** The nearest scroll offset at which a row is fully visible. */
export function scrollToRow({ list, scrollY }: SettingsLayout, index: number): number {
  const top = index * ROW_PITCH;
  // Row 6 starts at 120, so a 63-pixel list must scroll to at least 120 + 18 - 63 = 75 and at most
  // 120. An offset already in that range is kept. The list is at least one row high, so the lower
  // bound can't pass the upper.
  return clamp(scrollY, top + ROW_HEIGHT - list.h, top);
}

export function hitSettingsOverlay(
  state: SettingsState,
  layout: SettingsLayout,
  point: ScreenPoint,
): SettingsHit | null {
  const { x, y } = point;
  if (hitsCloseBox(layout.close, point)) return { type: "back" };
  // While a question shows, the rows beneath it can't be hit.
  if (state.confirm) {
    const type = hitConfirmation(layout.confirmation, point);
    return type && { type };
  }
  if (state.activeCategory && insideRect(layout.categoryBack, x, y)) return { type: "settings-back" };
  const { list, rows } = layout;
  // The list is tested first because rows scrolled out of view still have rectangles, which may
  // lie under the heading. The gap between two rows hits nothing.
  const index = insideRect(list, x, y) ? rows.findIndex((row) => insideRect(row, x, y)) : -1;
  return index < 0 ? null : { type: "item", index, direction: x < list.x + Math.floor(list.w / 2) ? -1 : 1 };
}
