/** A rectangle in pixels of the drawing buffer. */
export interface LayoutRect {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** The right and the bottom edge lie outside, so neighbours never share a point. */
export function insideRect(rect: LayoutRect, x: number, y: number): boolean {
  return x >= rect.x && x < rect.x + rect.w && y >= rect.y && y < rect.y + rect.h;
}

/** The right and the bottom edge lie inside. */
export function insideRectClosed(rect: LayoutRect, x: number, y: number): boolean {
  return x >= rect.x && x <= rect.x + rect.w && y >= rect.y && y <= rect.y + rect.h;
}
