import { toInteger } from "./numbers";

/** Returns a number in [0, 1). */
export type Random = () => number;

const PARK_MILLER_MULTIPLIER = 16807;
const PARK_MILLER_MODULUS = 2 ** 31 - 1;

/** The unsigned 32-bit FNV-1a hash over whole UTF-16 code units (not bytes). */
export function fnv1a(text: string): number {
  let hash = 0x811c9dc5;
  for (let index = 0; index < text.length; index += 1) {
    hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193);
  }
  return hash >>> 0;
}

/** A uniformly distributed integer from `min` to `max`, inclusive. */
export function randomInt(random: Random, min: number, max: number): number {
  return min + Math.floor(random() * (max - min + 1));
}

export function mulberry32(seed: number): Random {
  let state = seed | 0;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** A generator seeded from a key (such as pet and day), so page and server get the same numbers. */
export function randomFromKey(...parts: readonly (string | number)[]): Random {
  return mulberry32(fnv1a(parts.join(":")));
}

/** Normalizes any value to a valid seed, 1 to 2147483646. */
export function parkMillerSeed(value: unknown): number {
  return Math.abs(toInteger(value)) % PARK_MILLER_MODULUS || 1;
}

/** The Park-Miller generator; its products stay exact in a double. */
export function parkMiller(seed: unknown): Random {
  let state = parkMillerSeed(seed);
  return () => {
    state = (state * PARK_MILLER_MULTIPLIER) % PARK_MILLER_MODULUS;
    return (state - 1) / (PARK_MILLER_MODULUS - 1);
  };
}
