/*
 * Gives the shop popups a common frame, a scrolling list and small helpers for icons and prices.
 * `shopFrame` and `scrolledList` only compute rectangles and scroll limits, and `drawShopFrame`
 * and `drawShopList` take those results and paint them. `scrollShopList` is the step between two
 * frames: it writes the new offset back to the popup.
 */
import type { CanvasRenderer } from "../../render/canvas-renderer";
import { drawBox, fillPixelRoundedRect, fillScreen } from "../../render/pixel-shapes";
import { clipped } from "../../render/text/text-fitting";
import { THEME } from "../../render/theme";
import { drawCloseButton } from "../../render/widgets/close-button";
import { drawPopupTitle } from "../../render/widgets/popup-widgets";
import { drawScrollbar } from "../../render/widgets/scrolling";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";

export interface ShopView {
  width: number;
  height: number;
  scrollY?: number;
}

/** The height of all rows of a scrolling shop list. */
const LIST_CONTENT_HEIGHT = 80;

export function drawDimBackdrop({ ctx }: CanvasRenderer, opacity = 0.42): void {
  fillScreen(ctx, `rgba(0, 0, 0, ${opacity})`);
}

export function drawPopupPanel(
  { ctx }: CanvasRenderer,
  rect: LayoutRect,
  border: string = THEME.border,
): void {
  const { x, y, w, h } = rect;
  // The shadow goes first, so that the box covers it except for the strip of 2 pixels at the right
  // and bottom.
  fillPixelRoundedRect(ctx, x + 2, y + 2, w, h, 2, "rgba(0, 0, 0, 0.18)");
  drawBox(ctx, rect, 2, THEME.bg, border);
  drawHighlight(ctx, rect);
}

export function drawHighlight(ctx: CanvasRenderingContext2D, { x, y, w }: LayoutRect): void {
  ctx.fillStyle = "#ffffff";
  ctx.fillRect(x + 2, y + 2, w - 4, 1);
}

export function drawInfoBox(
  { ctx }: CanvasRenderer,
  rect: LayoutRect,
  { error = false, fill = "#eef8fc" } = {},
): void {
  drawBox(ctx, rect, 1, fill, error ? THEME.danger : THEME.border);
}

/** The parts that every shop has: its panel, close button and title. */
export function shopFrame(panel: LayoutRect, titleHeight: number) {
  const { x, y, w } = panel;
  // For a panel at x 1 that is 94 wide, the close button spans 85 to 93 and the title 5 to 81,
  // which leaves 4 pixels between them.
  return {
    panel,
    close: { x: x + w - 10, y: y + 3, w: 8, h: 8 },
    title: { x: x + 4, y: y + 3, w: w - 18, h: titleHeight },
  };
}

export function drawShopFrame(
  renderer: CanvasRenderer,
  frame: ReturnType<typeof shopFrame>,
  title: string | readonly string[],
  isCloseHovered: boolean,
): void {
  drawDimBackdrop(renderer);
  drawPopupPanel(renderer, frame.panel);
  drawCloseButton(renderer, frame.close, isCloseHovered);
  drawPopupTitle(renderer, title, frame.title);
}

export function scrolledList(list: LayoutRect, scrollY: number) {
  // A list 49 pixels high can scroll by 80 - 49 = 31. A list taller than its content gets 0, not a
  // negative limit.
  const maxScroll = Math.max(0, LIST_CONTENT_HEIGHT - list.h);
  return { list, maxScroll, scrollY: clamp(Math.trunc(scrollY), 0, maxScroll) };
}

/** Draws the rows clipped to the list, and its scroll bar. */
export function drawShopList(
  renderer: CanvasRenderer,
  { list, scrollY, maxScroll }: ReturnType<typeof scrolledList>,
  drawRows: () => void,
): void {
  clipped(renderer.ctx, list, drawRows);
  drawScrollbar(renderer, {
    x: list.x + list.w - 3,
    y: list.y + 1,
    height: list.h - 2,
    scrollY,
    maxScroll,
    viewportHeight: list.h,
    totalHeight: LIST_CONTENT_HEIGHT,
  });
}

/** Returns whether the list moved. */
export function scrollShopList(popup: { scrollY: number }, pixels: number, maxScroll: number): boolean {
  const before = popup.scrollY;
  // Unlike `scrolledList`, this keeps fractions, so small movements add up. At the limit the value
  // stays the same and the result is false.
  popup.scrollY = clamp(before + pixels, 0, maxScroll);
  return popup.scrollY !== before;
}

export function drawShopIcon(renderer: CanvasRenderer, path: string, { x, y, w, h }: LayoutRect): void {
  const image = renderer.image(path);
  if (image) renderer.ctx.drawImage(image, x, y, w, h);
}

export function formatItemCost(cost: number): string {
  // Only whole thousands are shortened: 2000 gives "2K", but 1500 stays "1500".
  return cost >= 1000 && cost % 1000 === 0 ? `${cost / 1000}K` : String(cost);
}
