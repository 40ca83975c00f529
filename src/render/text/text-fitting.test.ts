/*
 * Checks the text helpers that need no canvas: cutting text to a width, converting it for the
 * pixel font, and timing a title's slide.
 */
import { describe, expect, it } from "vitest";
import { pingPongShift, toPixelFontText, truncateToWidth } from "./text-fitting";

const font = { getTextWidth: (text: string) => 4 * text.length };

it("truncates whole characters from the end or the start", () => {
  // At 4 pixels a character, four take 16 and five take 20, so 17 leaves room for four.
  expect(truncateToWidth(font, "ABCDEF", 17)).toBe("ABCD");
  expect(truncateToWidth(font, "ABCDEF", 17, { keepTail: true })).toBe("CDEF");
  expect(truncateToWidth(font, "AB", 8)).toBe("AB");
  expect(truncateToWidth(font, "AB", 0)).toBe("");
});

it("converts names to characters that the pixel font has", () => {
  expect(toPixelFontText("Crème Brûlée ★")).toBe("CREME BRULEE ");
  expect(toPixelFontText("ミミ")).toBe("");
  expect(toPixelFontText(null)).toBe("");
});

describe("pingPongShift", () => {
  // 40 pixels take 5 s, with a 1.3 s pause at each end.
  it.each([
    [0, 0],
    [1300, 0],
    [3800, 20],
    [6300, 40],
    [7600, 40],
    [10_100, 20],
    [12_600, 0],
  ])("after %i ms a long title has slid by %i", (moment, shift) => {
    expect(pingPongShift(40, moment)).toBeCloseTo(shift);
  });

  it("uses a minimum travel time for a small overflow", () => {
    // Four pixels at 8 per second would take 500 ms, so the 1000 ms minimum applies and 500 ms is
    // halfway.
    expect(pingPongShift(4, 1300 + 500)).toBeCloseTo(2);
  });
});
