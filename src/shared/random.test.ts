/*
 * Fixes the exact output of the hash and both generators, since any change to their arithmetic
 * would alter every sequence derived from an existing key or seed.
 */
import { describe, expect, it } from "vitest";
import { fnv1a, mulberry32, parkMiller, parkMillerSeed, randomFromKey } from "./random";

describe("seeded random", () => {
  it("hashes strings by their UTF-16 code units", () => {
    expect(fnv1a("abc")).toBe(0x1a47e90b);
    expect(fnv1a("foo")).toBe(0xa9f37ed7);
    // The low byte of U+0161 is 0x61, the code of "a", so a hash of low bytes alone would collide
    // here.
    expect(fnv1a("\u0161")).not.toBe(fnv1a("a"));
  });

  it("gives the known first draw of a seed", () => {
    expect(mulberry32(0)()).toBe(0.26642920868471265);
    expect(mulberry32(12345)()).toBe(0.9797282677609473);
    // The seed is cut to 32 bits, so adding 2 ** 32 changes nothing.
    expect(mulberry32(12345 + 2 ** 32)()).toBe(mulberry32(12345)());
  });

  it("seeds a generator from key parts joined by colons", () => {
    const care = randomFromKey("pet-1", "action", 7);
    const same = mulberry32(fnv1a("pet-1:action:7"));
    expect([care(), care()]).toEqual([same(), same()]);
  });

  it("matches the reference Park-Miller sequence", () => {
    const random = parkMiller(1);
    expect([random(), random(), random()]).toEqual([
      0.000007825903601782307, 0.13153778773875702, 0.7556053220812281,
    ]);
  });

  // State 0 would stay 0 forever, so a multiple of the modulus becomes 1.
  it.each([
    [0, 1],
    [-5, 5],
    [2147483647, 1],
    [1735000000000, 1980696871],
    [0.5, 1],
    ["no seed", 1],
  ])("normalizes the Park-Miller seed %s to %d", (seed, start) => {
    expect(parkMillerSeed(seed)).toBe(start);
  });
});
