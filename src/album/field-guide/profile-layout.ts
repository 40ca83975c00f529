/*
 * Computes the rectangles of the profile screen in whole pixels, from the panel inwards to the
 * scrolling viewport and the roster arrows. Drawing and hit testing must use the same functions,
 * or clicks would miss what is shown.
 */
import { type CanvasSize, screenSize } from "../../render/view-modes";
import { clamp } from "../../shared/numbers";
import type { LayoutRect } from "../../shared/rects";

const ARROW = { w: 10, h: 14 };

export function profileLayout(size: Partial<CanvasSize>) {
  const { width, height } = screenSize(size);
  // A screen of 160 by 144 gives a panel of 90 by 86 at x 35 and y 30.
  const [w, h] = [clamp(width - 6, 72, 90), clamp(height - 10, 68, 86)];
  const panel = { x: Math.floor((width - w) / 2), y: Math.floor((height - h) / 2) + 1, w, h };
  const close = { x: panel.x + w - 11, y: panel.y + 3, w: 8, h: 8 };
  const content = { x: panel.x + 2, y: panel.y + 14, w: w - 4, h: h - 16 };
  const viewport = { x: content.x + 1, y: content.y + 1, w: content.w - 6, h: content.h - 2 };
  return { panel, close, content, viewport };
}

/** The place of a band that starts `y` pixels into the scrolled content. */
export function bandRect(viewport: LayoutRect, scrollY: number, y: number, h: number): LayoutRect {
  return { x: viewport.x + 1, y: viewport.y - scrollY + y, w: viewport.w - 2, h };
}

export function profileRosterArrowsLayout({ x, y, w, h }: LayoutRect) {
  // In a row 19 high, the arrow of 14 starts 2 pixels below the row's top.
  const top = y + Math.floor((h - ARROW.h) / 2);
  return {
    prev: { x: x + 1, y: top, ...ARROW },
    next: { x: x + w - ARROW.w - 1, y: top, ...ARROW },
    content: { x: x + ARROW.w + 2, y, w: w - 2 * ARROW.w - 4, h },
  };
}
