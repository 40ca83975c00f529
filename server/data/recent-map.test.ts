/*
 * Checks with a hand-set clock that the map forgets values by age and by total size.
 */
import { expect, it } from "vitest";
import { createRecentMap } from "./recent-map";

it("forgets what was not set for a while, and the oldest beyond the total size", () => {
  let time = 0;
  const map = createRecentMap<string, string>({
    now: () => time,
    lifetimeMs: 10,
    maxSize: 6,
    sizeOf: ({ length }) => length,
  });
  map.set("a", "aa");
  time = 5;
  map.set("b", "bb");
  map.set("a", "aaa");
  expect(map.keys()).toEqual(["a", "b"]);
  // The total reaches 7, so "b" goes: setting "a" again has made "b" the oldest.
  map.set("c", "cc");
  expect(map.keys()).toEqual(["c", "a"]);
  map.delete("c");
  map.set("d", "ddd");
  expect(map.keys()).toEqual(["d", "a"]);
  // Both values were set at 5, so their age is exactly the lifetime, which already counts as too
  // old.
  time = 15;
  expect([map.get("a"), map.keys()]).toEqual([undefined, []]);
  map.set("e", "eeeeee");
  expect(map.keys()).toEqual(["e"]);
  // The clock is set back.
  time = 0;
  expect(map.get("e")).toBeUndefined();
});
