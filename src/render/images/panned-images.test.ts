/*
 * Samples `panBackgroundRect` over a minute of simulated time and at sizes with no room to pan.
 */
import { describe, expect, it } from "vitest";
import { panBackgroundRect } from "./panned-images";

const BOX = { x: 0, y: 14, w: 96, h: 82 };

describe("a panned image", () => {
  const at = (now: number, size = { width: 200, height: 120 }) =>
    panBackgroundRect(size, BOX, { seed: "map", now });

  it("covers its box at every moment and never jumps", () => {
    let last = at(0);
    for (let now = 50; now < 60_000; now += 50) {
      // The box ends at 0 + 96 and 14 + 82, hence both limits of 96.
      const place = at(now);
      expect(place.x <= 0 && place.x + place.w >= 96 && place.y <= 14 && place.y + place.h >= 96).toBe(true);
      // The horizontal sway is 104 × 0.12, about 12.5 pixels, which moves under 0.4 pixels in 50
      // ms.
      expect(Math.max(Math.abs(place.x - last.x), Math.abs(place.y - last.y))).toBeLessThanOrEqual(1);
      last = place;
    }
  });

  it("stays still without overflow, and is scaled up when too small", () => {
    expect(at(5000, { width: 96, height: 82 })).toEqual({ ...BOX });
    // Scaled by 2, this image is exactly 96 × 82.
    expect(at(5000, { width: 48, height: 41 })).toEqual({ ...BOX });
  });
});
