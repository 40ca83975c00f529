/*
 * Checks the shape and uniqueness of generated ids on both paths.
 */
import { afterEach, expect, it, vi } from "vitest";
import { createUuid } from "./ids";

const VERSION_4 = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

afterEach(() => vi.unstubAllGlobals());

it("creates version 4 UUIDs with and without randomUUID", () => {
  expect(createUuid()).toMatch(VERSION_4);

  // Leaving out `randomUUID` forces the path that builds ids from random bytes; `getRandomValues`
  // stays bound because it needs its `crypto` receiver.
  vi.stubGlobal("crypto", { getRandomValues: crypto.getRandomValues.bind(crypto) });
  const ids = Array.from({ length: 50 }, createUuid);
  for (const id of ids) expect(id).toMatch(VERSION_4);
  expect(new Set(ids).size).toBe(50);
});
