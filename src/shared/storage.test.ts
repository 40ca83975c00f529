/*
 * Exercises the key-value store over an in-memory area, then over areas that throw. Whatever goes
 * wrong underneath, callers must see null or false instead of an exception.
 */
import { describe, expect, it } from "vitest";
import { createKeyValueStore } from "./storage";
import { memoryArea } from "./testing";

describe("key-value store", () => {
  it("stores, reads and removes strings and JSON", () => {
    const area = memoryArea();
    const store = createKeyValueStore(() => area);
    expect(store.set("name", "Bazok")).toBe(true);
    expect(store.setJson("frame", { id: 3 })).toBe(true);
    expect([store.get("name"), store.getJson("frame")]).toEqual(["Bazok", { id: 3 }]);
    expect(store.remove("name")).toBe(true);
    // For an absent key, `getJson` parses the text "null", so it gives null just as `get` does.
    expect([store.get("name"), store.getJson("name")]).toEqual([null, null]);
  });

  it("returns null for invalid JSON and leaves it in place", () => {
    const area = memoryArea();
    const store = createKeyValueStore(() => area);
    store.set("frame", '{"id":');
    expect(store.getJson("frame")).toBeNull();
    expect(store.get("frame")).toBe('{"id":');
  });

  it("reports failure when storage is blocked or full", () => {
    // The area is opened anew inside each operation, so creating the store succeeds and the error
    // surfaces, caught, in each call.
    const blocked = createKeyValueStore(() => {
      throw new Error("access denied");
    });
    expect([blocked.get("a"), blocked.getJson("a")]).toEqual([null, null]);
    expect([blocked.set("a", "1"), blocked.setJson("a", { b: 1 }), blocked.remove("a")]).toEqual([
      false,
      false,
      false,
    ]);

    const area = memoryArea();
    // The later `setItem` replaces the one spread from `area`, so only writing fails.
    const full = createKeyValueStore(() => ({
      ...area,
      setItem: () => {
        throw new Error("quota exceeded");
      },
    }));
    expect(full.set("a", "1")).toBe(false);
  });

  it("rejects a value that cannot be serialized", () => {
    const area = memoryArea();
    const store = createKeyValueStore(() => area);
    const circular: Record<string, unknown> = {};
    circular.self = circular;
    // `JSON.stringify` throws on the cycle before `set` is called, so nothing is written under the
    // key.
    expect(store.setJson("a", circular)).toBe(false);
    expect(store.get("a")).toBeNull();
  });
});
