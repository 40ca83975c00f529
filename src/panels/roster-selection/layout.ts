/*
 * Computes the pixel rectangles of the roster selection from the canvas size, for hit testing and
 * scrolling. One function builds the fixed controls; another derives the list's viewport, which
 * ends above the commission button when that is shown. Sizes go through screenSize first, so
 * callers may leave out a dimension.
 */
import type { RosterCategory } from "../../data/rosters";
import { type CanvasSize, screenSize } from "../../render/view-modes";
import type { LayoutRect } from "../../shared/rects";

/**
 * Scroll limits and row hits are both computed from this height, so drawn rows must have it too.
 */
export const LIST_ROW_HEIGHT = 20;
/**
 * The search target ends exactly where the list begins: it starts at 14 and is 29 - 14 = 15 high.
 */
const LIST_TOP = 29;

export type RosterSelectLayout = ReturnType<typeof rosterSelectLayout>;

export function rosterSelectLayout(size: Partial<CanvasSize>) {
  const { width, height } = screenSize(size);
  const inner = { x: 3, w: Math.max(0, width - 6) };
  return {
    // Cards are 20 high and start 23 apart, at 18, 41 and 64, which leaves a gap of 3 between
    // them.
    categoryCard: (index: number): LayoutRect => ({ ...inner, y: 18 + 23 * index, h: 20 }),
    search: { ...inner, y: 16, h: 11 },
    /** The button for commissioning a roster. */
    customRequest: { ...inner, y: height - 24, h: 21 },
    icon: { x: Math.floor((width - 32) / 2), y: 30, w: 32, h: 32 },
    /** The previous and the next egg, below their arrows. */
    neighbours: [
      { step: -1, box: { x: 5, y: 44, w: 16, h: 16 } },
      { step: 1, box: { x: width - 21, y: 44, w: 16, h: 16 } },
    ],
    name: { x: 15, y: 17, w: width - 30, h: 12 },
    parade: { x: 0, y: 63, w: width, h: 18 },
    actions: {
      prev: { x: 3, y: 17, w: 10, h: 12 },
      next: { x: width - 13, y: 17, w: 10, h: 12 },
      back: { x: 3, y: height - 13, w: 30, h: 12 },
      hatch: { x: 35, y: height - 13, w: width - 38, h: 12 },
    },
    /** Hit areas, larger than the drawn controls to suit touch. */
    targets: {
      close: { x: width - 16, y: 0, w: 16, h: 14 },
      search: { x: 0, y: 14, w: width, h: LIST_TOP - 14 },
      prev: { x: 0, y: 14, w: 28, h: 49 },
      next: { x: width - 28, y: 14, w: 28, h: 49 },
      back: { x: 0, y: height - 15, w: 34, h: 15 },
      hatch: { x: 34, y: height - 15, w: width - 34, h: 15 },
      unlockInfoClose: { x: 8, y: 65, w: width - 16, h: 17 },
    },
    unlockDialog: { x: 8, y: 18, w: width - 16, h: 64 },
    unlockDialogClose: { x: Math.floor((width - 30) / 2), y: 69, w: 30, h: 10 },
  };
}

interface ListedCategory {
  category: RosterCategory | null;
  customRosterMarketplaceEnabled: boolean;
}

/** Whether the commission button is shown below the list. */
export function showsCommissionButton({ category, customRosterMarketplaceEnabled }: ListedCategory): boolean {
  return category === "custom" && customRosterMarketplaceEnabled;
}

/** Returns the viewport of the list's rows. */
export function rosterListRect(state: ListedCategory, size: Partial<CanvasSize>): LayoutRect {
  const { width, height } = screenSize(size);
  // At a height of 96 the button starts at 72, so the list ends at 70 and is 41 high; without the
  // button it is 67 high.
  const bottom = showsCommissionButton(state) ? rosterSelectLayout(size).customRequest.y - 2 : height;
  return { x: 0, y: LIST_TOP, w: width, h: Math.max(0, bottom - LIST_TOP) };
}
