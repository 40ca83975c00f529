/*
 * Feeds the coercions mixed and wrongly typed values, expecting a usable default each time.
 */
import { expect, it } from "vitest";
import { mapOf, nonNegative, trimmedText, uniqueStrings } from "./stored-values";

it("coerces stored values of any type without throwing", () => {
  expect([" a ", 7, null, {}].map(trimmedText)).toEqual(["a", "7", "", ""]);
  expect(["2.5", -3, "x", null].map(nonNegative)).toEqual([2.5, 0, 0, 0]);
  expect(uniqueStrings(["b", "a", "b", null, "", 4])).toEqual(["b", "a", "4"]);
  expect(uniqueStrings("b")).toEqual([]);
  expect(mapOf({ a: "1" }, nonNegative)).toEqual({ a: 1 });
  // An array is no record, so the map is empty; without a prototype it has no `constructor`
  // either.
  expect(mapOf(["1"], nonNegative).constructor).toBeUndefined();
});
