import { describe, expect, it } from "vitest";
import { bannerLayerPosition } from "./banners";

describe("a banner", () => {
  const banner = { width: 130, height: 32 };
  const row = { x: 3, y: 17, w: 90, h: 32 };

  it("starts centred and drifts 8 pixels a second while hovered", () => {
    expect(bannerLayerPosition(banner, row, 0, "x")).toEqual({ x: -17, y: 17 });
    const { x, y } = bannerLayerPosition(banner, row, 2000, "x");
    expect([Math.abs(x + 17), y]).toEqual([16, 17]);
  });

  it("reverses at its edges", () => {
    const places = Array.from(
      { length: 300 },
      (_, step) => bannerLayerPosition(banner, row, 100 * step, "x").x,
    );
    expect([Math.min(...places), Math.max(...places)]).toEqual([-37, 3]);
  });
});
