/*
 * Checks that one physical tap counts once, although browsers may report it several times, and
 * that event positions map to canvas pixels. The guard cases run on a hand-moved clock, so the
 * time limits are tested without waiting.
 */
import { describe, expect, it } from "vitest";
import { createTapGuard, isPrimaryPointer, type PageTapEvent, toCanvasPoint } from "./tap-guard";

const touch = (pointerId: number, clientX = 100, isPrimary = true): PageTapEvent => ({
  type: "pointerdown",
  pointerType: "touch",
  pointerId,
  isPrimary,
  button: 0,
  clientX,
  clientY: 100,
});
const mouse = (clientX: number): PageTapEvent => ({ type: "mousedown", button: 0, clientX, clientY: 100 });

describe("createTapGuard", () => {
  function guard() {
    let now = 0;
    const taps = createTapGuard(() => now);
    // Moves the clock before handing back the same guard, so a call chained on it already sees the
    // new time.
    const later = (ms: number) => {
      now += ms;
      return taps;
    };
    return { taps, later };
  }

  it("ignores the compatibility mouse event after a touch", () => {
    const { taps, later } = guard();
    expect([taps.begin(touch(1)), taps.end(touch(1))]).toEqual([true, true]);
    // 300 ms and 10 pixels from the release are within the limits of 800 ms and 32 pixels. The
    // next press is 100 pixels away, and the last comes after 900 ms, so both count.
    expect(later(300).begin(mouse(110))).toBe(false);
    expect(taps.begin(mouse(200))).toBe(true);
    expect(later(600).begin(mouse(110))).toBe(true);
  });

  it("ignores a duplicate touch but accepts a quick second tap", () => {
    const { taps, later } = guard();
    taps.begin(touch(1));
    taps.end(touch(1));
    expect(later(50).begin(touch(1))).toBe(false);
    // Now 120 ms after the release, past the 90 ms limit. The rejected press did not restart that
    // time.
    expect(later(70).begin(touch(1))).toBe(true);
  });

  it("accepts one finger at a time", () => {
    const { taps } = guard();
    taps.begin(touch(1));
    expect(taps.begin(touch(2, 100, false))).toBe(false);
    // The second finger's release must leave the first touch active, or the next line would fail.
    expect(taps.end(touch(2, 100, false))).toBe(false);
    expect(taps.end(touch(1))).toBe(true);
  });

  it("recovers from a lost release", () => {
    const { taps, later } = guard();
    taps.begin(touch(1));
    // A primary touch more than 800 ms after the active one began replaces it.
    expect(later(5000).begin(touch(2))).toBe(true);
    taps.reset();
    expect(taps.begin(touch(3))).toBe(true);
  });
});

it("converts an event to canvas pixels", () => {
  const canvas = {
    width: 96,
    height: 96,
    getBoundingClientRect: () => ({ left: 10, top: 20, width: 480, height: 480 }) as DOMRect,
  };
  const finger = { identifier: 0, clientX: 250, clientY: 260 };
  // (250 - 10) * 96 / 480 = 48, as each canvas pixel covers five page pixels.
  expect(toCanvasPoint(canvas, { type: "touchstart", touches: [finger] })).toEqual({ x: 48, y: 48 });
  expect(toCanvasPoint(canvas, { type: "mousemove", clientX: 11, clientY: 21 })).toEqual({ x: 0.2, y: 0.2 });
  expect(toCanvasPoint(canvas, { type: "blur" })).toBeNull();
});

it.each<[boolean, PageTapEvent]>([
  [true, touch(1)],
  [false, touch(2, 0, false)],
  [false, { type: "pointerdown", pointerType: "mouse", button: 2 }],
])("is the primary pointer: %s", (isPrimary, event) => {
  expect(isPrimaryPointer(event)).toBe(isPrimary);
});
