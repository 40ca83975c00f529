/*
 * Pins the battle geometry to exact pixels on a canvas 96 by 96: where combatants stand, how clips
 * fit, where shots fly and meet, and how marquee text scrolls. The functions under test are pure
 * arithmetic on their arguments, so no canvas or renderer is needed. A change to a margin, gap or
 * scroll speed will show up here as shifted numbers.
 */
import { describe, expect, it } from "vitest";
import { layoutFusionComponents } from "./fusion/fusion-intro";
import { fitClipInSquare, getBattleLayout, getProjectileTrack, getRushMeetingPoint } from "./layout";
import { marqueePositions } from "./text";

const SCREEN = { width: 96, height: 96 };
const layoutOf = (size: number, offsets = {}) =>
  getBattleLayout(SCREEN, { playerDrawSize: size, opponentDrawSize: size, ...offsets });

describe("the battle layout", () => {
  // The gap is floor(96 * 0.22) = 21. Size 32 needs 85 of the 92 pixels inside the margins, so it
  // is centred from 5. Size 40 needs 101, so the sprites go to the edges at 2 and 94 - 40 = 54. At
  // 48 they overlap by 4 pixels.
  it.each([
    { size: 32, xs: [5, 58], y: 32 },
    { size: 40, xs: [2, 54], y: 28 },
    { size: 48, xs: [2, 46], y: 24 },
    { size: 32, xs: [5, 48], y: 32, offsets: { opponentOffsetX: -10 } },
  ])("puts two sprites of $size at $xs", ({ size, xs, y, offsets }) => {
    expect(layoutOf(size, offsets)).toEqual({
      PLAYER: { x: xs[0], y, size },
      OPPONENT: { x: xs[1], y, size },
    });
  });

  it("centres a narrow clip and stands a flat one on the ground", () => {
    const square = { x: 5, y: 32, size: 32 };
    expect(fitClipInSquare({ w: 16, h: 32 }, square)).toEqual({ x: 13, y: 32, w: 16, h: 32 });
    expect(fitClipInSquare({ w: 32, h: 16 }, square)).toEqual({ x: 5, y: 48, w: 32, h: 16 });
  });

  it.each([
    { count: 3, w: 64, xs: [2, 16, 30] },
    { count: 2, w: 96, xs: [23, 42] },
  ])("spreads $count fusion components over a panel $w wide", ({ count, w, xs }) => {
    const places = layoutFusionComponents(count, "OPPONENT", { x: 0, y: 0, w, h: 46 }, 1);
    expect(places.map(({ x }) => x)).toEqual(xs);
  });
});

describe("projectile paths", () => {
  // A shot starts at its shooter's centre, 5 + 16 = 21, and ends at the other's front edge, 58. A
  // miss ends half a projectile beyond the canvas, at 96 + 8 = 104.
  it.each([
    ["PLAYER", false, 21, 58],
    ["PLAYER", true, 21, 104],
    ["OPPONENT", false, 74, 37],
    ["OPPONENT", true, 74, -8],
  ] as const)("%s, missing: %s, flies from %d to %d", (side, missesScreen, startX, targetX) => {
    const options = { side, missesScreen, projectileSize: 16, canvasWidth: 96 };
    expect(getProjectileTrack(layoutOf(32), options)).toEqual({ startX, targetX });
  });

  it("finds where two fronts touch", () => {
    const shot = (startX: number, targetX: number, size = 16) => ({ track: { startX, targetX }, size });
    expect(getRushMeetingPoint(shot(20, 60), shot(76, 36))).toEqual({ progress: 0.5, impactX: 48 });
    // The larger shot leaves 76 - 20 - 24 = 32 pixels between the fronts, which close by 80 over
    // the full flight, so they touch at 0.4.
    expect(getRushMeetingPoint(shot(20, 60, 32), shot(76, 36))).toEqual({ progress: 0.4, impactX: 52 });
    // These shots move apart, so progress falls back to 1.
    expect(getRushMeetingPoint(shot(20, 10), shot(76, 90)).progress).toBe(1);
  });
});

describe("a marquee 42 wide at x 3", () => {
  // At 900 ms the shift is 10 pixels. Text 60 wide repeats every 68, so the copies are at 3 - 10 =
  // -7 and 61. After 68 * 90 ms the shift wraps to 0.
  it.each([
    [30, { align: "left" }, [3]],
    [30, { align: "center" }, [9]],
    [30, { align: "right" }, [15]],
    [30, { forceScroll: true }, [-7, 31]],
    [60, { align: "left" }, [-7, 61]],
    [60, { align: "right" }, [-5, -73]],
    [60, { elapsedMs: 68 * 90 }, [3, 71]],
  ] as const)("places text %d wide with %o", (textWidth, options, positions) => {
    expect(marqueePositions(textWidth, { x: 3, width: 42, elapsedMs: 900, ...options })).toEqual(positions);
  });
});
