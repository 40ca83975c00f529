/*
 * Works out the rectangles of the memory-card popups from the canvas size alone, without drawing
 * or keeping state. Most of them are rows placed at a distance from the top of a panel, so the
 * same numbers serve for drawing and for finding what was pressed.
 */
import { shopFrame } from "../../panels/shops/shop-widgets";
import { SCROLLBAR_COLUMN, statusWindowLayout } from "../../panels/status/layout";
import type { CanvasSize } from "../../render/view-modes";
import type { LayoutRect } from "../../shared/rects";

/**
 * Shared with the drawing of the rows. Both must use the same step, or the erase button would not
 * follow the last row.
 */
export const MEMORY_DETAIL_ROW_HEIGHT = 18;
const BUTTON_HEIGHT = 13;
const SPRITE_SIZE = 48;

/** A row across the panel, `top` pixels down. */
function row({ x, y, w }: LayoutRect, top: number, h: number, margin = 4): LayoutRect {
  // A panel at x 5 and 100 wide, with a margin of 4, gives a row at x 9 and 92 wide.
  return { x: x + margin, y: y + top, w: w - 2 * margin, h };
}

export function deathPopupLayout({ width, height }: CanvasSize) {
  const panel = { x: 5, y: 12, w: width - 10, h: Math.min(72, height - 18) };
  return {
    ...shopFrame(panel, 10),
    record: row(panel, 16, 20),
    save: row(panel, 40, BUTTON_HEIGHT),
    rebirth: row(panel, 56, BUTTON_HEIGHT),
  };
}

/** `shop` lies below the panel, which grows to hold it when a new card is on offer. */
export function confirmPopupLayout({ width, height }: CanvasSize, offersCard = false) {
  // Centred as if it were 48 high in both cases, so the extra 16 pixels are added at the bottom
  // and the question does not move.
  const panel = { x: 7, y: Math.floor((height - 48) / 2), w: width - 14, h: offersCard ? 64 : 48 };
  // The 11 pixels are two margins of 4 and a gap of 3. On a canvas 100 wide the panel has 86, so
  // each button gets 37.
  const cancel = { ...row(panel, 31, BUTTON_HEIGHT), w: Math.floor((panel.w - 11) / 2) };
  return {
    panel,
    title: row(panel, 5, 8),
    message: row(panel, 17, 8),
    cancel,
    accept: { ...cancel, x: cancel.x + cancel.w + 3 },
    shop: row(panel, 47, BUTTON_HEIGHT),
  };
}

export function memoryShopLayout({ width }: CanvasSize) {
  const panel = { x: 5, y: 18, w: Math.max(76, width - 10), h: 60 };
  return { ...shopFrame(panel, 16), bits: row(panel, 24, 14, 5), usd: row(panel, 42, 14, 5) };
}

/** The panel covers the status window. Everything in `viewport` scrolls. */
export function memoryDetailsLayout(size: CanvasSize, rowCount: number, scrollY = 0) {
  const { panel } = statusWindowLayout(size);
  const viewport = { x: panel.x + 2, y: panel.y + 13, w: panel.w - 4 - SCROLLBAR_COLUMN, h: panel.h - 15 };
  // Scrolling moves the content up by whole pixels, while the viewport stays in place.
  const content = { ...viewport, y: viewport.y - Math.floor(scrollY) };
  const statsTop = SPRITE_SIZE + 17;
  // With 15 rows the stats start at 65 and the button at 65 + 270 + 1 = 336, which makes the
  // content 351 high.
  const eraseTop = statsTop + rowCount * MEMORY_DETAIL_ROW_HEIGHT + 1;
  const contentHeight = eraseTop + BUTTON_HEIGHT + 2;
  return {
    ...shopFrame(panel, 9),
    viewport,
    icon: { x: content.x + 1, y: content.y + 1 },
    sprite: row(content, 0, SPRITE_SIZE, Math.floor((content.w - SPRITE_SIZE) / 2)),
    name: row(content, SPRITE_SIZE + 3, 8, 2),
    divider: row(content, SPRITE_SIZE + 13, 1, 2),
    stats: row(content, statsTop, MEMORY_DETAIL_ROW_HEIGHT, 2),
    erase: row(content, eraseTop, BUTTON_HEIGHT, 2),
    contentHeight,
    maxScroll: Math.max(0, contentHeight - viewport.h),
  };
}
