/** A rectangle in pixels of the drawing buffer. */
export interface LayoutRect {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** Excludes the right and bottom edges, so adjacent rectangles never share a point. */
export function insideRect(rect: LayoutRect, x: number, y: number): boolean {
  return x >= rect.x && x < rect.x + rect.w && y >= rect.y && y < rect.y + rect.h;
}

/** Includes the right and bottom edges. */
export function insideRectClosed(rect: LayoutRect, x: number, y: number): boolean {
  return x >= rect.x && x <= rect.x + rect.w && y >= rect.y && y <= rect.y + rect.h;
}
