import { expect, it } from "vitest";
import { distinctTexts, mapOf, nonNegative, trimmedText } from "./stored-values";

it("reads stored values of any kind without failing", () => {
  expect([" a ", 7, null, {}].map(trimmedText)).toEqual(["a", "7", "", ""]);
  expect(["2.5", -3, "x", null].map(nonNegative)).toEqual([2.5, 0, 0, 0]);
  expect(distinctTexts(["b", "a", "b", null, "", 4])).toEqual(["b", "a", "4"]);
  expect(distinctTexts("b")).toEqual([]);
  expect(mapOf({ a: "1" }, nonNegative)).toEqual({ a: 1 });
  expect(mapOf(["1"], nonNegative).constructor).toBeUndefined();
});
