/*
 * Computes the rectangles of the status window from the screen size alone, so drawing, hit tests
 * and scrolling agree when they pass the same size. The panel comes first; the content box, tab
 * row and viewport are derived from it in turn.
 */
import { STATUS_PAGES } from "../../data/status-pages";
import { type CanvasSize, screenSize } from "../../render/view-modes";
import { closeBoxOf } from "../../render/widgets/close-button";
import type { LayoutRect } from "../../shared/rects";

const TAB_COUNT = STATUS_PAGES.length;
const TITLE_HEIGHT = 13;
const TAB_HEIGHT = 16;
const MAX_TAB_WIDTH = 20;
const TAB_GAP = 1;
/** Width reserved on the right of a page that scrolls. */
export const SCROLLBAR_COLUMN = 4;

/** `view` is the viewport of the current page. */
export function statusWindowLayout(size: Partial<CanvasSize>) {
  const { width, height } = screenSize(size);
  const w = Math.floor(width * 0.96);
  const h = Math.floor(height * 0.92);
  const panel = { x: Math.floor((width - w) / 2), y: Math.floor((height - h) / 2), w, h };
  const top = panel.y + TITLE_HEIGHT + TAB_HEIGHT;
  const content = { x: panel.x + 2, y: top, w: panel.w - 4, h: panel.h - (top - panel.y) - 2 };
  const tabWidth = Math.min(MAX_TAB_WIDTH, Math.floor((content.w - (TAB_COUNT - 1) * TAB_GAP) / TAB_COUNT));
  const step = tabWidth + TAB_GAP;
  // The last step's gap is added back because no tab follows it. At 96 by 96 with four tabs, the
  // content is 88 wide and the first tab starts at 4 + floor((88 - 84 + 1) / 2) = 6.
  const firstTab = content.x + Math.floor((content.w - TAB_COUNT * step + TAB_GAP) / 2);
  const tabs = Array.from(
    { length: TAB_COUNT },
    (_, index): LayoutRect => ({
      x: firstTab + index * step,
      y: panel.y + TITLE_HEIGHT,
      w: tabWidth,
      h: TAB_HEIGHT,
    }),
  );
  const view = { x: content.x + 1, y: content.y + 1, w: content.w - 2, h: content.h - 2 };
  return { panel, close: closeBoxOf(panel), content, tabs, view };
}
