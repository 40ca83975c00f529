import { wholePart } from "./numbers";

/** Draws a number from 0 up to, but not including, 1. */
export type Random = () => number;

const PARK_MILLER_MULTIPLIER = 16807;
const PARK_MILLER_MODULUS = 2 ** 31 - 1;

/** The unsigned 32-bit FNV-1a hash over UTF-16 code units, each taken in whole. */
export function fnv1a(text: string): number {
  let hash = 0x811c9dc5;
  for (let index = 0; index < text.length; index += 1) {
    hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193);
  }
  return hash >>> 0;
}

/** A whole number from `least` to `most`, each as likely. */
export function drawWhole(random: Random, least: number, most: number): number {
  return least + Math.floor(random() * (most - least + 1));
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

/** One number that always belongs to this seed. */
export function seededUnit(seed: number): number {
  return mulberry32(seed)();
}

/** The source that page and server both derive from the same names, such as creature, action and sequence. */
export function randomFromKey(...parts: readonly (string | number)[]): Random {
  return mulberry32(fnv1a(parts.join(":")));
}

/** Brings any value into the generator's seeds, 1 to 2147483646. */
export function parkMillerSeed(value: unknown): number {
  return Math.abs(wholePart(value)) % PARK_MILLER_MODULUS || 1;
}

/** The 16807 generator, whose products stay exact in a double. */
export function parkMiller(seed: unknown): Random {
  let state = parkMillerSeed(seed);
  return () => {
    state = (state * PARK_MILLER_MULTIPLIER) % PARK_MILLER_MODULUS;
    return (state - 1) / (PARK_MILLER_MODULUS - 1);
  };
}
