/*
 * Checks that icon slots and the hit test agree on a 96-pixel screen, and that a wider screen
 * spreads the slots.
 */
import { expect, it } from "vitest";
import { getIconAt, iconSlotRect } from "./care-bar";

function screen(width: number, iconLayoutSize: number) {
  return { bufferCanvas: { width, height: width } as HTMLCanvasElement, iconLayoutSize };
}

// Slot 0 runs from x 8 up to but not including 24, so 23.9 finds it and 24 finds slot 1.
it.each([
  [8, 0, 0],
  [23.9, 15.9, 0],
  [24, 0, 1],
  [87, 15, 4],
  [8, 80, 5],
  [8, 96, -1],
  [7, 0, -1],
  [40, 40, -1],
])("at (%f, %f) finds icon %i", (x, y, index) => {
  expect(getIconAt(screen(96, 16), x, y)).toBe(index);
});

it("spaces the icons out on a larger screen", () => {
  expect(iconSlotRect(0, { width: 128, height: 128 }, 16)).toEqual({ x: 8, y: 4, w: 16, h: 16 });
  expect(iconSlotRect(6, { width: 128, height: 128 }, 16)).toEqual({ x: 32, y: 108, w: 16, h: 16 });
});
