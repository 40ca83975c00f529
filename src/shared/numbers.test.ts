/*
 * Checks the number helpers at their edges: crossed bounds of a list, values of the wrong type,
 * and halves. The coercion table runs each value through three helpers at once, which shows where
 * they part ways, as with `true`.
 */
import { describe, expect, it } from "vitest";
import { clamp, finiteOr, numberOrZero, roundHalfUp, toInteger, wrapIndex } from "./numbers";

describe("numbers", () => {
  it("clamps a value to its bounds", () => {
    expect([clamp(-1, 0, 4), clamp(2, 0, 4), clamp(9, 0, 4)]).toEqual([0, 2, 4]);
  });

  it("wraps an index in both directions, and handles an empty list", () => {
    // For -7 the remainder is -1, and adding the length gives 2; a plain `%` would leave the index
    // negative.
    expect([wrapIndex(-1, 3), wrapIndex(3, 3), wrapIndex(-7, 3), wrapIndex(1, 0)]).toEqual([2, 0, 2, 0]);
  });

  it.each([
    { value: 2.75, orZero: 2.75, orFallback: 2.75, whole: 2 },
    { value: " -3.5 ", orZero: -3.5, orFallback: -3.5, whole: -3 },
    { value: 0, orZero: 0, orFallback: 0, whole: 0 },
    { value: -0.5, orZero: -0.5, orFallback: -0.5, whole: 0 },
    { value: true, orZero: 1, orFallback: 9, whole: 1 },
    { value: undefined, orZero: 0, orFallback: 9, whole: 0 },
    { value: null, orZero: 0, orFallback: 9, whole: 0 },
    { value: "", orZero: 0, orFallback: 9, whole: 0 },
    { value: "12 Bits", orZero: 0, orFallback: 9, whole: 0 },
    { value: Number.NaN, orZero: 0, orFallback: 9, whole: 0 },
    { value: Number.POSITIVE_INFINITY, orZero: 0, orFallback: 9, whole: 0 },
    { value: [5], orZero: 0, orFallback: 9, whole: 0 },
  ])("coerces $value", ({ value, orZero, orFallback, whole }) => {
    expect(numberOrZero(value)).toBe(orZero);
    expect(finiteOr(value, 9)).toBe(orFallback);
    // `toBe` tells −0 from 0, so the −0.5 row also proves that truncation leaves no negative zero.
    expect(toInteger(value)).toBe(whole);
  });

  // 0.49999999999999994 must give 0, although adding 0.5 and flooring would give 1. With one
  // decimal, 12.25 becomes 122.5, then 123, then 12.3.
  it.each([
    [2.5, 0, 3],
    [-2.5, 0, -2],
    [-0.4, 0, 0],
    [0.49999999999999994, 0, 0],
    [12.25, 1, 12.3],
    [0.8 * 0.85, 2, 0.68],
  ])("rounds %d to %d decimals", (value, decimals, rounded) => {
    expect(roundHalfUp(value, decimals)).toBe(rounded);
  });
});
