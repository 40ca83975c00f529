/*
 * Checks that key order does not affect the JSON while array order does.
 */
import { expect, it } from "vitest";
import { stableStringify } from "./stable-json";

it("gives the same JSON regardless of key order", () => {
  // Keys with undefined values vanish, so both objects give the same text.
  const text = stableStringify({ b: [1, { d: "ü", c: null }], a: undefined, 10: true, 9: undefined });
  expect(text).toBe('{"10":true,"b":[1,{"c":null,"d":"ü"}]}');
  expect(stableStringify({ 10: true, b: [1, { c: null, d: "ü" }] })).toBe(text);
  expect(stableStringify([2, 1])).not.toBe(stableStringify([1, 2]));
});
