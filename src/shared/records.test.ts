import { expect, it } from "vitest";
import { isRecord } from "./records";

it.each([
  [{ a: 1 }, true],
  [Object.create(null), true],
  [[1], false],
  [null, false],
  [undefined, false],
  ["text", false],
])("tells a record from %o", (value, expected) => {
  expect(isRecord(value)).toBe(expected);
});
