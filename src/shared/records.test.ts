/*
 * Checks the record helpers on the inputs where ordinary objects mislead: null, arrays, inherited
 * keys and nested data.
 */
import { expect, it } from "vitest";
import { bareRecord, copyData, deepFreeze, isRecord } from "./records";

it.each([
  [{ a: 1 }, true],
  [Object.create(null), true],
  [[1], false],
  [null, false],
  [undefined, false],
  ["text", false],
])("checks whether %o is a record", (value, expected) => {
  expect(isRecord(value)).toBe(expected);
});

it("finds only stored keys in a bare record", () => {
  // On an ordinary object, assigning 1 to `__proto__` would store nothing, and `constructor` would
  // be found on the prototype.
  const record = bareRecord([["__proto__", 1]]);
  expect(record["constructor"]).toBeUndefined();
  expect(Object.entries(record)).toEqual([["__proto__", 1]]);
});

it("deep-copies plain data", () => {
  const data = { list: [{ deep: 1 }], empty: null, missing: undefined };
  const copy = copyData(data);
  // `toStrictEqual` also requires the key whose value is undefined, which `toEqual` would let go
  // missing.
  expect(copy).toStrictEqual(data);
  data.list[0]!.deep = 2;
  expect(copy.list[0]?.deep).toBe(1);
});

it("deep-freezes plain data", () => {
  const data = deepFreeze({ list: [{ deep: 1 }] });
  expect(() => data.list.push({ deep: 2 })).toThrow(TypeError);
  expect(Object.isFrozen(data.list[0])).toBe(true);
});
